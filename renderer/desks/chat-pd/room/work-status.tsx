import { krwText } from '../../../../common/money.ts'
import { profileVoiceProvider } from '../../../../common/speech/voice-provider.ts'
import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { Button } from '../../../kit/button.tsx'
import { LiveLine } from '../../../kit/live-line.tsx'
import { useClock } from '../../../kit/use-clock.ts'
import { useStore } from '../../../kit/use-store.ts'
import { profileKeepers } from '../../../longform/style/profile-keeper.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { useLedger } from '../../../production/ledger/ledger-book.ts'
import type { PdLedger } from '../../../production/ledger/pd-ledger.ts'
import { type ChatPdSession, useChatPdSession } from '../chat-pd-session.ts'
import { stopPiece } from '../piece/stop-piece.ts'
import styles from './conversation.module.css'

/** What the chat PD is doing at this moment, and what the piece has cost so far. Draws itself alone as it goes on. */
export function WorkStatus() {
  const { context } = useOfficeRoom()
  const session = useChatPdSession()
  const ledger = useLedger(chatPd)
  const { profile } = useStore(profileKeepers.kembo.store)
  const now = useClock(session.phase === 'writing')
  const line = session.phase === 'writing' ? writingLine(session, now) : session.statusLine
  return (
    <div className={styles.status}>
      <LiveLine>{line ?? '준비 중이에요'}</LiveLine>
      <p className={styles.cost}>{costLine(ledger, profileVoiceProvider(profile) === 'local')}</p>
      {session.phase === 'writing' && (
        <Button look="tiny" disabled={session.cancelRequested} onClick={() => stopPiece(context.runs)}>
          {session.cancelRequested ? '멈추는 중…' : '중단'}
        </Button>
      )}
    </div>
  )
}

export function writingLine({ prep, writeStartAt }: Pick<ChatPdSession, 'prep' | 'writeStartAt'>, now: number): string {
  if (prep) return `재료 준비 ${prep.pct}% — ${prep.detail}`
  const minutes = Math.floor((now - writeStartAt) / 60_000)
  const since = minutes < 1 ? '방금 시작했어요' : `${minutes}분째예요`
  return `영상 보고 대본 쓰는 중 — ${since} (보통 10~15분 걸려요, 기다려 주세요)`
}

/** What a voice costs that isn't free is only known once it has spoken. */
function costLine({ pieceUsd, pieceTtsUsd }: Pick<PdLedger, 'pieceUsd' | 'pieceTtsUsd'>, isVoiceFree: boolean): string {
  if (!(pieceUsd > 0)) return '💰 비용은 대본이 끝나는 대로 여기 보여드려요'
  const voice = pieceTtsUsd > 0 ? `약 ${krwText(pieceTtsUsd)}` : isVoiceFree ? '무료' : '계산 중'
  return `💰 지금까지 비용(추정) — 대본 약 ${krwText(pieceUsd)} · 목소리 ${voice}`
}
