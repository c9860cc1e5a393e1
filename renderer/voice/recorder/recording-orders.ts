import { recordOf } from '../../../common/json-fields.ts'
import { flag, number, type Reader, shape, text } from '../../../common/json-shape.ts'
import type { NarrationResult, SpeechAnswer } from '../../../common/speech/narration.ts'
import { AccountPreference } from '../../kit/account-preference.ts'
import type { Desktop } from '../../kit/desktop-context.ts'

/** A recording whose end nobody has seen yet. */
export interface RecordingOrder {
  readonly run_token: string
  readonly startedAt: number
  /** What was to be spoken, as its author wrote it. */
  readonly text: string
  /** What it is called where there are several kinds. */
  readonly label: string
  readonly audio: boolean
}

const readOrder: Reader<RecordingOrder> = shape<RecordingOrder>({
  run_token: text,
  startedAt: number,
  text,
  label: text,
  audio: flag,
})

/**
 * By the place that ordered them. Recordings cost money and go on without their page: one that is loaded anew asks what
 * has become of them.
 */
const kept = new AccountPreference('kestrelby:recording-orders')
const orders = () => recordOf(kept.readJson())

export function orderOf(place: string): RecordingOrder | null {
  const order = readOrder(orders()[place])
  return order.run_token === '' ? null : order
}

export function noteOrder(place: string, order: RecordingOrder): void {
  kept.writeJson({ ...orders(), [place]: order })
}

/** Its end has been seen. A newer order of the same place stays. */
export function forgetOrder(place: string, { run_token }: RecordingOrder): void {
  if (orderOf(place)?.run_token !== run_token) return
  const { [place]: _seen, ...others } = orders()
  kept.writeJson(others)
}

/** It may have ended unseen, before the application did: whoever looks first doesn't pay for it again. */
const lostText = '녹음이 끝나기 전에 앱이 꺼진 것 같아요 — 폴더에 파일이 없으면 다시 눌러 주세요.'

/** What becomes of a recording that an earlier page has ordered. */
export async function answerTo(
  desktop: Pick<Desktop, 'ttsRecording'>,
  { run_token }: RecordingOrder,
): Promise<SpeechAnswer<NarrationResult>> {
  const ask = () => desktop.ttsRecording({ run_token })
  const lost = { kind: 'lost', provider: '', message: lostText, retryable: false, batch_fatal: false }
  return (await ask().catch(ask)) ?? { ok: false, error: lost }
}

/**
 * A call that broke off says nothing of its recording, which goes on without the page. The question waits for the
 * connection, and for ever where the application has ended: then the order is still noted when it starts again. Fails as
 * the call did where nothing was recorded.
 */
export async function madeAllTheSame(
  desktop: Pick<Desktop, 'ttsRecording'>,
  { run_token }: RecordingOrder,
  failure: unknown,
): Promise<NarrationResult & { readonly ok: true }> {
  const answer = await desktop.ttsRecording({ run_token }).catch(() => null)
  if (answer?.ok) return answer
  throw failure
}
