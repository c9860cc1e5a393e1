import { useEffect, useState } from 'react'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { VoicePlayer } from './voice-player.ts'

/** A player that falls silent when its screen goes. */
export function useVoicePreview(): VoicePlayer {
  const bridge = useDesktop()
  const [player] = useState(() => new VoicePlayer(bridge))
  useEffect(() => () => player.stop(), [player])
  return player
}
