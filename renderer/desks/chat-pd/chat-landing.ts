import { textOrNull, trimmedText } from '../../../common/json-fields.ts'
import type { OpenedProject } from '../../../common/projects/open-result.ts'
import { decideProjectLanding, isImported, type LandingRefusal } from '../../longform/reopening/longform-landing.ts'
import { resultRows, runResultSummary, storedScript } from '../../longform/reopening/run-results.ts'
import {
  atThatTimeText,
  fillSourceFirstText,
  missingEditorProjectNote,
  noSourceText,
  openedProjectText,
  resumeButton,
  unfinishedAssemblyText,
  viewOnlyNewerText,
} from '../../office/projects/reopen-texts.ts'
import type { ChatPdSession } from './chat-pd-session.ts'
import { fillSourceButtons } from './piece/fill-source.ts'

/** The chat PD takes up a project of hers again, and tells in her room how it stands. */
export function chatProjectLanding(
  opened: OpenedProject,
): LandingRefusal | { readonly kind: 'land'; readonly session: Partial<ChatPdSession> } {
  const landing = decideProjectLanding(opened)
  if (landing.kind === 'refuse') return landing
  const { manifest, dir } = opened
  const { finished, notice, banner, sourceMissing, reassembleInstead } = landing
  const viewOnly = opened.mode === 'view'
  const waysOn = sourceMissing ? fillSourceButtons : [resumeButton]
  const { cost: paidWrite } = storedScript(manifest)
  const session = {
    dir,
    projectId: opened.projectId,
    openToken: opened.openToken,
    paidWrite,
    viewOnly,
    imported: isImported(opened),
  }
  if (!finished) {
    const text = lines(
      unfinishedAssemblyText,
      notice?.body,
      sourceMissing && `${noSourceText} — ${fillSourceFirstText}`,
      viewOnly && viewOnlyNewerText,
    )
    const msgs = [{ who: 'pd', text, ...(!viewOnly && { buttons: waysOn }) }] as const
    return { kind: 'land', session: { ...session, msgs, phase: 'idle', resumeDir: viewOnly ? null : dir } }
  }
  const result = runResultSummary(finished, opened)
  const { editor, draftName, titles } = result
  const title = trimmedText(manifest.title) || trimmedText(titles[0]) || draftName || '제목 없음'
  const madeAt = finished.endedAt || finished.startedAt || textOrNull(manifest.updatedAt)
  const needsSource = sourceMissing && !viewOnly
  const place = editor === 'premiere' ? '프리미어 프로젝트로' : '캡컷 초안으로'
  const text = lines(
    `${place} 만들어 둔 편이에요 ${atThatTimeText}.`,
    banner,
    reassembleInstead && missingEditorProjectNote(draftName, editor),
    needsSource && `${noSourceText} — ${fillSourceFirstText}`,
    viewOnly && viewOnlyNewerText,
  )
  const openButton = { label: editor === 'premiere' ? '🎬 프리미어에서 열기' : '🎬 캡컷 열기', action: 'open' } as const
  const buttons = [
    ...(reassembleInstead ? [] : [openButton]),
    ...(needsSource ? fillSourceButtons : reassembleInstead && !viewOnly ? [resumeButton] : []),
  ]
  const msgs = [
    { who: 'sys', text: openedProjectText(title, madeAt) },
    { who: 'pd', text, rows: resultRows(result, paidWrite), ...(buttons.length > 0 && { buttons }) },
  ] as const
  const resumeDir = reassembleInstead && !viewOnly ? dir : null
  return { kind: 'land', session: { ...session, msgs, phase: 'done', result, resumeDir } }
}

const lines = (...parts: readonly (string | false | null | undefined)[]) => parts.filter(Boolean).join('\n')
