import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import { formatMinutesKo } from '../../../kit/texts/time-texts.ts'
import { creatorCommentDrafts, titleMark, uploadDescription } from '../../../longform/completion/upload-texts.ts'
import { capcutOpenedNote, isPremiereDelivered } from '../../../longform/delivery/draft-place.ts'
import { withInstalledDraft } from '../../../longform/delivery/installed-drafts.ts'
import { openDeliveredDraft } from '../../../longform/delivery/open-draft.ts'
import { profileKeepers } from '../../../longform/style/profile-keeper.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { type ChatPdMessage, getChatPdSession } from '../chat-pd-session.ts'
import type { PanelRequest } from '../talk/chat-intents.ts'
import { say } from './chat-work.ts'

type Answer = Omit<ChatPdMessage, 'who'>

const panelNames = { thumb: '썸네일 판', rec: '추가 녹음 판', invoice: '정산서' } as const

/** Shows what the user asked to see of the finished piece, one message for each. */
export function showResultPanels(context: DeskContext, requests: readonly PanelRequest[]): void {
  for (const request of requests) {
    const { result } = getChatPdSession()
    if (!result) return
    if (request === 'open') openResult(context)
    const { text, ...more } = answerTo(request, withInstalledDraft(result))
    say(text, more)
  }
}

export function openResult({ bridge, confirm }: Pick<DeskContext, 'bridge' | 'confirm'>): void {
  const { result } = getChatPdSession()
  if (result) openDeliveredDraft(withInstalledDraft(result), { bridge, confirm })
}

function answerTo(request: PanelRequest, result: LongformResult): Answer {
  const isPremiere = isPremiereDelivered(result)
  switch (request) {
    case 'open':
      return { text: isPremiere ? '프리미어에서 열었어요.' : capcutOpenedNote(result) }
    case 'titles':
      return titlesOf(result)
    case 'desc':
      return descriptionOf(result)
    case 'comments':
      return commentsFor(result)
    case 'folder':
      return foldersOf(result, isPremiere)
    case 'report': {
      const { durationSec, blocks, subtitles } = result
      const place = isPremiere ? '프리미어 프로젝트' : '캡컷 초안'
      return {
        text: `제작 보고서예요.\n영상 길이 ${formatMinutesKo(durationSec)} · 컷 ${blocks} · 자막 ${subtitles}줄 · 받은 곳 ${place}`,
      }
    }
    default: {
      const isOpen = getChatPdSession().msgs.some(({ panel }) => panel === request)
      const name = panelNames[request]
      return isOpen
        ? { text: `${name}은 위에 열려 있어요 — 거기서 이어서 하시면 돼요.` }
        : { text: `${name} 여기요.`, panel: request }
    }
  }
}

function titlesOf({ titles }: LongformResult): Answer {
  if (titles.length === 0) return { text: '이번 편엔 제목 후보가 없어요.' }
  const lines = titles.map((title, index) => `${titleMark(index)}. ${title}`)
  return {
    text: [`제목 ${titles.length}안이에요 — 마음에 드는 걸 복사하세요.`, ...lines].join('\n'),
    buttons: titles.map((title, index) => ({ label: `${titleMark(index)} 복사`, copy: title })),
  }
}

function descriptionOf({ lead, source }: LongformResult): Answer {
  const description = uploadDescription(lead, source, profileKeepers.kembo.store.get().profile.contactEmail)
  if (!description) return { text: '이번 편엔 설명글이 없어요.' }
  return {
    text: `설명글이에요 — 출처까지 들어 있으니 통째로 붙여넣으세요.\n\n${description}`,
    buttons: [{ label: '설명글 복사', copy: description }],
  }
}

function commentsFor({ source }: LongformResult): Answer {
  const url = source.url.trim()
  const drafts = creatorCommentDrafts(profileKeepers.kembo.store.get().profile.channelName, url !== '')
  const lead =
    '원본 영상에 남길 영어 댓글 두 안이에요(링크는 일부러 안 넣었어요 — 링크 달린 댓글은 유튜브가 스팸으로 걸러요).'
  return {
    text: [lead, ...drafts.map(({ label, text }) => `[${label}]\n${text}`)].join('\n\n'),
    buttons: [
      ...drafts.map(({ label, text }) => ({ label: `${label.split(' — ')[0]} 복사`, copy: text })),
      ...(url ? [{ label: '원본 영상 열기', url }] : []),
    ],
  }
}

function foldersOf({ draftPath }: LongformResult, isPremiere: boolean): Answer {
  const { dir } = getChatPdSession()
  return {
    text: '폴더예요.',
    buttons: [
      // A draft that is no longer on this computer has no folder.
      ...(draftPath ? [{ label: isPremiere ? '📦 프로젝트 폴더' : '🎬 캡컷 초안 폴더', path: draftPath }] : []),
      ...(dir ? [{ label: '📁 작업 폴더', path: dir }] : []),
    ],
  }
}
