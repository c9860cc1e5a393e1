import { useState } from 'react'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { dropChannelMemo, memoPlace, saveChannelMemo } from '../registration/channel-settings.ts'
import { useHub } from '../state/hub.ts'
import { keepUnsent, unsentText } from '../state/unsent-texts.ts'

interface ChannelMemoText {
  readonly text: string
  readonly type: (text: string) => void
  /** Nothing happens to a memo that says what it said before. */
  readonly save: () => void
  /** The user has thought better of it. */
  readonly drop: () => void
}

/** A channel's memo as the user has written it, whether the account service has taken it or not. */
export function useChannelMemo({ id, memo = '' }: MonitoredChannel): ChannelMemoText {
  const hub = useHub()
  const place = memoPlace(id)
  // Draws anew when it changes.
  useUnfinishedText(place.desk, place.field)
  const unsent = unsentText(place, memo)
  /** Null unless the user is writing: what another computer writes shows at once, and isn't taken for a change. */
  const [typed, setTyped] = useState<string | null>(null)
  /** An emptied field is remembered here alone, with what it said: once something else stands there, that shows again. */
  const [emptied, setEmptied] = useState(memo)
  /** What was typed here before it was emptied may arrive afterwards, and is no news. */
  const [sent, setSent] = useState<string | null>(null)
  if (typed === '' && memo !== emptied) {
    if (memo === sent) setEmptied(memo)
    else setTyped(null)
  }
  const text = typed ?? (unsent || memo)
  const drop = () => {
    dropChannelMemo(hub, id)
    setTyped(null)
  }
  return {
    text,
    type: (next) => {
      keepUnsent(place, next, memo)
      setTyped(next)
      setEmptied(memo)
    },
    save: () => {
      // Whoever only looks into the field doesn't call off what is still on its way.
      if (typed === null && unsent === '') return
      if (text.trim() === memo) return drop()
      setSent(text.trim())
      // What has been typed since stays, and so does an emptied field, which nothing else remembers.
      void saveChannelMemo(hub, id, text).then(() => setTyped((now) => (now === text && text !== '' ? null : now)))
    },
    drop,
  }
}
