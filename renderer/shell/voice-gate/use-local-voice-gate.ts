import { useEffect, useState } from 'react'
import { useDesktop } from '../../kit/desktop-context.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import { Preferences } from '../../kit/preferences.ts'
import { LocalVoiceGate } from './local-voice-gate.ts'

const memory = new Preferences(() => window.sessionStorage)

/** The gate of this window. */
export function useLocalVoiceGate(mayDownload: boolean): LocalVoiceGate {
  const desktop = useDesktop()
  const [gate] = useState(() => new LocalVoiceGate({ desktop, timers: pageTimers, memory }))
  useEffect(() => gate.follow(), [gate])
  useEffect(() => gate.allowDownload(mayDownload), [gate, mayDownload])
  return gate
}
