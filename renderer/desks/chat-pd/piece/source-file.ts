import { pathBaseName } from '../../../../common/path-parts.ts'
import { getChatPdSession, isChatPdBusy } from '../chat-pd-session.ts'
import { say } from './chat-work.ts'
import { keepSourceFile } from './next-piece.ts'

/** A video of the user's own, in place of the next link's download. */
export function chooseSourceFile(path: string | null): void {
  if (!path) return
  if (isChatPdBusy(getChatPdSession())) {
    say('지금 만드는 중이라 파일은 이번 편엔 못 써요 — 끝나면 다시 넣어 주세요.')
    return
  }
  keepSourceFile(path)
  say(`영상 파일을 받았어요 — ${pathBaseName(path)}. 링크를 주시면 유튜브에서 받지 않고 이 파일로 만들게요.`)
}
