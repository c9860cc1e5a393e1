/*
 * Fetches briefings from the assistant and keeps them by channel id in a store of the hub. A
 * request marks its channel as asked, sends short descriptions of the videos, and then stores the
 * outcome and clears the mark in a single patch. Failed calls and blank replies become excuses
 * instead of errors, so the mark doesn't stay behind and block later requests.
 */
import { formOfItem, type HubItem, speedRatio } from '../../../../common/monitor/hub-item.ts'
import { videoVph } from '../../../../common/staff/video-tiers.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'
import { ownerTitle } from '../../../office/desk/owner-title.ts'
import { type Hub, useHub } from '../state/hub.ts'

/** What the monitoring member says of a channel, when asked. */
export interface Briefing {
  readonly text: string
  /** False for an excuse: the user may ask again. */
  readonly isAnswer: boolean
}

export interface Briefings {
  readonly byChannel: ReadonlyMap<string, Briefing>
  /** The channel that is being looked at; one at a time. */
  readonly asked: string | null
}

export const noBriefings = (): Store<Briefings> => createStore<Briefings>({ byChannel: new Map(), asked: null })

export const useBriefings = (): Briefings => useStore(useHub().briefings)

/**
 * Cut from the front of the list, so callers must pass the newest first.
 */
const mostShorts = 20
/** Slower videos are nothing to speak of. */
const notableRatio = 3

/** Asks for a briefing on the channel's newest shorts. */
export async function requestChannelBriefing(
  hub: Hub,
  channel: { readonly id: string; readonly title: string },
  shorts: readonly HubItem[],
): Promise<void> {
  const { office } = hub
  const store = hub.briefings
  const { byChannel, asked } = store.get()
  // Nothing is awaited between this check and the mark below, so two calls in a row can't both get
  // through.
  if (asked !== null || byChannel.get(channel.id)?.isAnswer) return
  patchStore(store, { asked: channel.id })
  // The time is read once, so all shorts are measured against the same moment.
  const briefing = await ask(hub, channel.title, shorts.slice(0, mostShorts).map(describeFor(office.now())))
  // The store is read again after the wait, and the map is copied so that its readers see a new
  // value.
  patchStore(store, { byChannel: new Map([...store.get().byChannel, [channel.id, briefing]]), asked: null })
}

async function ask({ office }: Hub, title: string, shorts: readonly object[]): Promise<Briefing> {
  const vars = { rep_hon: ownerTitle(office.session()), channel_title: title, shorts }
  try {
    const { text } = await office.bridge.assistantChat({ persona: 'kivra_brief', vars })
    // Trimming only decides whether there is an answer; the text is stored as it came.
    return text.trim()
      ? { text, isAnswer: true }
      : { text: '음… 잠깐 멍했어요. 다시 눌러봐 주실래요?', isAnswer: false }
  } catch (error) {
    const text = failureSentence(error) || '지금은 답을 못 가져왔어요 — 잠시 후 다시 눌러주세요. 🙏'
    return { text, isAnswer: false }
  }
}

const describeFor = (now: number) => (item: HubItem) => {
  const perHour = videoVph(item.viewCount ?? 0, item.publishedMs ?? null, null, now)
  const ratio = perHour === null ? 0 : speedRatio(perHour, formOfItem(item))
  // The ratio is compared before it is rounded: 3 gives "3.0", while 2.96 gives no speed key,
  // although it would round to the same text.
  return { title: item.title, views: item.views, ...(ratio >= notableRatio && { speed: ratio.toFixed(1) }) }
}
