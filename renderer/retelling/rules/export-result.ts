import type { ExportWork, IssueExportAnswer, IssueScript } from '../../../common/issue/issue-records.ts'
import type { IssueExportStyle } from '../../../common/projects/issue-state.ts'
import { draftTitle } from '../../production/export/draft-title.ts'
import { builtinSfxPrefix } from '../../style-editor/sound-effects.ts'
import type { StyleProfile } from '../../style-editor/style-profile.ts'

/** What is said of an export, before it and after it. */

export function resultTitle(
  { target, installed, installed_path }: IssueExportAnswer,
  script: IssueScript | null,
): string {
  if (target === 'premiere') return '프리미어 프로젝트를 만들었어요'
  if (!installed) return '캡컷 초안(zip)을 만들었어요'
  return script?.title ? `캡컷에 걸어뒀어요 — 「${draftTitle(script.title, installed_path)}」` : '캡컷에 걸어뒀어요'
}

export function resultSubtitle({ duration_sec, sfx_count }: IssueExportAnswer, script: IssueScript | null): string {
  const made = `최종 대본 ${script?.lines.length ?? 0}줄 · ${Math.round(duration_sec)}초로 만들었어요. 열어서 이어 편집하시면 돼요 — 흐리기 같은 손질은 거기서.`
  if (sfx_count === null) return made
  return sfx_count > 0
    ? `${made} 효과음 ${sfx_count}개를 컷마다 번갈아 깔았어요.`
    : `${made} 효과음은 없어요 — 스타일 카드 「🔊 효과음」에서 고르면 컷마다 나요.`
}

export interface ExportWarnings {
  /** Why the draft isn't in CapCut. */
  readonly notice: string | null
  readonly live: string | null
  readonly rest: readonly string[]
}

export function splitExportWarnings(result: IssueExportAnswer | null): ExportWarnings {
  if (!result) return { notice: null, live: null, rest: [] }
  const { target, installed, install_error, warnings } = result
  const notice = (target === 'capcut' && !installed && install_error) || null
  const [live = null, ...rest] = warnings.filter((warning) => warning !== notice)
  return { notice, live, rest }
}

/** What an export of a reopened project would pay for again; null when there is nothing to ask. */
export function newWorkText(work: ExportWork | null): string | null {
  if (!work) return null
  const parts = [
    ...(work.newLines > 0 ? [`목소리 ${work.newLines}줄`] : []),
    ...(work.scenePickNeeded ? ['장면 고르기'] : []),
  ]
  return parts.length > 0 ? parts.join(' · ') : null
}

interface Voice {
  readonly provider: string
  readonly id: string
  readonly speed: number
}

/** The style as the project remembers it. */
export function exportStyleOf(style: StyleProfile, voice: Voice | null): IssueExportStyle {
  return {
    ttsProvider: voice?.provider ?? null,
    ttsVoice: voice?.id ?? null,
    ttsSpeed: voice?.speed ?? null,
    sfx: style.sfxFiles.map((file, index) => ({
      ref: file.startsWith(builtinSfxPrefix) ? { builtin: file.slice(builtinSfxPrefix.length) } : { file },
      gainDb: style.sfxGainDb[index] ?? 0,
    })),
    hasLogo: Boolean(style.logoPath),
  }
}

/** Each gain stays with its file. */
export function withoutSounds(style: StyleProfile, gone: readonly string[]): StyleProfile {
  const kept = style.sfxFiles
    .map((file, index) => ({ file, gainDb: style.sfxGainDb[index] ?? 0 }))
    .filter(({ file }) => !gone.includes(file))
  return { ...style, sfxFiles: kept.map(({ file }) => file), sfxGainDb: kept.map(({ gainDb }) => gainDb) }
}

export function openLabel({ target, installed }: IssueExportAnswer): string {
  if (target === 'premiere') return '프리미어에서 열기'
  return installed ? '캡컷 열기' : '파일 위치 열기'
}
