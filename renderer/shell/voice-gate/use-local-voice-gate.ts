import { useEffect, useState } from 'react'
import { pageTimers } from '../../kit/page-timers.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { LocalVoiceGate } from './local-voice-gate.ts'

/** Lasts as long as the window. */
const memory = {
  read: (name: string) => window.sessionStorage.getItem(name),
  write: (name: string, text: string) => window.sessionStorage.setItem(name, text),
}

/** The gate of this window. */
export function useLocalVoiceGate(mayDownload: boolean): LocalVoiceGate {
  const desktop = useDesktop()
  const [gate] = useState(() => new LocalVoiceGate({ desktop, timers: pageTimers, memory }))
  useEffect(() => gate.follow(), [gate])
  useEffect(() => gate.allowDownload(mayDownload), [gate, mayDownload])
  return gate
}
