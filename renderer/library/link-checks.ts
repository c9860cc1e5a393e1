import { useEffect, useState } from 'react'
import { useDesktop } from '../kit/service/desktop-context.ts'

export type LinkCheckState = 'alive' | 'checking' | 'dead' | 'unknown'

/** Only the video platform says whether a video is still there. */
const canBeChecked = (link: string): boolean => /youtube\.com|youtu\.be\//.test(link)

/** Whether the links of an answer can still be played, as far as is known. */
export function useLinkChecks(links: readonly string[]): ReadonlyMap<string, LinkCheckState> {
  const desktop = useDesktop()
  const key = links.join('\n')
  const [checked, setChecked] = useState<{
    readonly key: string
    readonly states: ReadonlyMap<string, LinkCheckState>
  }>({ key: '', states: new Map() })
  useEffect(() => {
    let wanted = true
    const toCheck = key.split('\n').filter(canBeChecked)
    setChecked({ key, states: new Map(toCheck.map((link) => [link, 'checking'])) })
    for (const link of toCheck) {
      const show = (state: LinkCheckState) => {
        if (wanted) setChecked((now) => ({ key, states: new Map([...now.states, [link, state]]) }))
      }
      desktop.searchYoutubeStatus(link).then(
        ({ alive }) => show(alive === null ? 'unknown' : alive ? 'alive' : 'dead'),
        () => show('unknown'),
      )
    }
    return () => {
      wanted = false
    }
  }, [desktop, key])
  return checked.states
}
