/*
 * Gathers the state of one studio tab into the single object that its racks share. The order of
 * the steps matters: the catalogue gives the specs, the specs give the option values, and the
 * region among those decides which account voices are loaded. The resulting rows and the account
 * then narrow the dials, and the options that differ from the defaults go into the price estimate.
 * Script, recording state and spending come from stores, so a change there runs the chain again.
 */
import { useMemo, useState } from 'react'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useLoaded } from '../../../kit/service/use-loaded.ts'
import { useStore } from '../../../kit/use-store.ts'
import { findVoiceRow } from '../../../voice/catalogue/find-voice.ts'
import { useVoiceCatalog } from '../../../voice/catalogue/voice-catalog.ts'
import { parseVoiceKey, voiceKey } from '../../../voice/catalogue/voice-key.ts'
import { flattenVoiceCatalog, type VoiceRow } from '../../../voice/catalogue/voice-rows.ts'
import { favoriteSpeed } from '../../../voice/favorites/favorite-speed.ts'
import { studioSpeed } from '../../../voice/favorites/studio-speed.ts'
import { type AccountAnswer, checkAccount } from '../check-account.ts'
import type { LocalEngineState, StudioTab } from '../studio-tabs.ts'
import { mergeRemoteVoices, useAccountVoices } from './account-voices/account-voices.ts'
import { studioRender, studioSpending, workOfTab } from './recording/recordings.ts'
import type { StudioParagraph, StudioScript } from './script/script.ts'
import { narrowingRules } from './tuning/narrowing-rules.ts'
import { regionOption, sentOptions, speedRange, studioGap } from './tuning/option-values.ts'
import { useOptionDials, useRepairedDials } from './tuning/use-option-dials.ts'
import { useCostEstimate } from './use-cost-estimate.ts'

/**
 * One shared empty list, since a new one on each render would defeat the memo in useOptionDials
 * while the catalogue has no entry.
 */
const noSpecs: readonly never[] = []

/** Everything that the workshop of a tab works with. */
export type Workshop = ReturnType<typeof useWorkshop>

export function useWorkshop(tab: StudioTab, focusSpeed: number | null, localEngine: LocalEngineState) {
  const desktop = useDesktop()
  const { script, done, failed } = useStore(workOfTab(tab.id))
  const render = useStore(studioRender)
  // The initial speed is worked out once, on the first render; later edits to the script don't
  // move the dial.
  const [wantedSpeed, setSpeed] = useState(() => focusSpeed ?? speedOfScript(script))
  const gap = useStore(studioGap)

  const service = tab.provider ?? 'local'
  const isOwnKey = tab.keyProvider !== null
  const catalog = useVoiceCatalog(tab.providers, tab.billing)
  const entry = catalog.providers.find(({ name }) => name === service) ?? null
  const specs = entry?.options ?? noSpecs
  // The usual speed may come from a service that goes further.
  const { min, max } = speedRange(specs)
  // Only the result is clamped, and the wanted speed is kept. A wanted 2 under a maximum of 1.5
  // gives 1.5, and is 2 again once the range allows it.
  const speed = Math.min(max, Math.max(min, wantedSpeed))
  const options = useOptionDials(tab.id, specs)
  const region = regionOption(options.values)

  const hasAccountVoices = isOwnKey && entry?.remote_voices === true
  const accountVoices = useAccountVoices(service, hasAccountVoices, region)
  const own = useStore(accountVoices.state)
  // Taken out one by one so that the merge below doesn't run again when something else in this
  // state changes, such as its error.
  const { remote, picked } = own
  const providers = useMemo(
    () =>
      hasAccountVoices ? mergeRemoteVoices(catalog.providers, accountVoices, { remote, picked }) : catalog.providers,
    [catalog.providers, hasAccountVoices, accountVoices, remote, picked],
  )
  const rows = useMemo(() => flattenVoiceCatalog(providers), [providers])
  const usualVoice = rows[0] ? voiceKey(rows[0].provider, rows[0].id) : ''

  const hasAccountCheck = isOwnKey && entry?.account_check === true
  const spending = useStore(studioSpending)
  const account = useLoaded<AccountAnswer | null>(
    async () => (hasAccountCheck ? checkAccount(desktop, service, region) : null),
    [hasAccountCheck, region, spending].join(),
  )

  // A paragraph without a voice counts as spoken by the first voice in the list.
  const voiceOf = (voice: string) => voice || usualVoice
  // With account voices the catalogue alone isn't enough: until the remote ones are in, the list
  // and with it the usual voice can still change.
  const isLoaded = catalog.loaded && (!hasAccountVoices || remote !== null)
  const rules = narrowingRules(
    account?.ok ? account : null,
    rows,
    script.map(({ voice }) => voiceOf(voice)),
  )
  const dials = options.dialsFor(rules)
  // Must follow dialsFor, since a choice can only be found missing once the rules have narrowed
  // the list.
  useRepairedDials(options, dials)
  const sent = sentOptions(specs, options.values)

  // Blank paragraphs are left out, so ' a ', '' and 'b' are priced as two lines, a and b.
  const text = script
    .map((paragraph) => paragraph.text.trim())
    .filter(Boolean)
    .join('\n')
  // The estimate names one voice for the whole text, that of the first paragraph.
  const firstVoice = parseVoiceKey(voiceOf(script[0]?.voice ?? ''))?.voice
  const estimate = useCostEstimate(
    isOwnKey && text
      ? {
          text,
          provider: service,
          ...(firstVoice && { voice: firstVoice }),
          speed,
          options: sent,
          split: 'lines',
          billing: tab.billing,
        }
      : null,
  )
  return {
    tab,
    service,
    isOwnKey,
    isEngineMissing: service === 'local' && localEngine !== null && !localEngine.available,
    isPlatformUnsupported: localEngine?.platformUnsupported === true,
    script,
    done,
    failed,
    render,
    catalogFailure: catalog.failure,
    isLoaded,
    /** Nobody knows yet who would speak it, and a recording in another voice would be paid for nothing. */
    awaitsVoice: ({ voice, text }: StudioParagraph) => !isLoaded && !voice && text.trim() !== '',
    entry,
    specs,
    providers,
    rows,
    usualVoice,
    // Gives null when the voice, or the usual one in its place, has no valid key, as with an empty
    // list.
    rowOf: (voice: string): VoiceRow | null => {
      const key = parseVoiceKey(voiceOf(voice))
      return key && findVoiceRow(rows, key.provider, key.voice)
    },
    accountVoices: hasAccountVoices ? accountVoices : null,
    own,
    account,
    estimate,
    dials,
    options,
    sentOptions: sent,
    speed,
    /** For this workshop alone. */
    setSpeed,
    /** From now on for every voice that nobody has tuned. */
    setUsualSpeed: (chosen: number) => {
      // Moves this workshop at once; the store below keeps the speed for scripts opened later.
      setSpeed(chosen)
      studioSpeed.set(chosen)
    },
    gap,
    setGap: studioGap.set,
  }
}

/**
 * Without a voice in the first paragraph, or without any paragraph, the general studio speed
 * applies.
 */
function speedOfScript([first]: StudioScript): number {
  const voice = parseVoiceKey(first?.voice ?? '')
  return voice ? favoriteSpeed(voice.provider, voice.voice) : studioSpeed.get()
}
