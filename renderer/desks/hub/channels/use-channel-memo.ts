import { useState } from 'react'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { keepText, unfinishedText } from '../../../kit/unfinished-texts.ts'
import { memoPlace, saveChannelMemo } from '../registration/channel-settings.ts'
import { useHub } from '../state/hub.ts'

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
  const [text, setText] = useState(() => unfinishedText(memoPlace(id)) || memo)
  const drop = () => keepText(memoPlace(id), '')
  return {
    text,
    type: (next) => {
      keepText(memoPlace(id), next)
      setText(next)
    },
    save: () => {
      if (text.trim() === memo) drop()
      else void saveChannelMemo(hub, id, text)
    },
    drop,
  }
}
