/*
 * Runs searches for the source of a clip and shares their state by link. The store holds what
 * happened in this session; found answers are also written to the preferences, and are read from
 * there when the store knows nothing of a link. A failed or stopped search leaves the stored
 * answer as it was.
 */
import { recordOf } from '../../../../common/json-fields.ts'
import { createStore } from '../../../../common/store.ts'
import { registerAccountReset } from '../../../kit/account/account-resets.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'

/** Which work and broadcast a clip is from, as an AI has found out. */
export type ClipSource =
  | { readonly phase: 'idle' | 'finding' }
  | { readonly phase: 'found'; readonly answer: string }
  /** What an earlier search has found stays beside the failure. */
  | { readonly phase: 'failed'; readonly error: string; readonly answer: string }

const storageKey = 'kestrelby.wizardClipSources'
const keptAnswers = 50

const notLookedFor: ClipSource = { phase: 'idle' }

/** By the clip's link. Finding out costs money, so answers stay, like the remakes that they belong to. */
const sources = createStore<ReadonlyMap<string, ClipSource>>(new Map())
registerAccountReset('clip-sources', sources.reset)

/**
 * Entries that aren't text are dropped, so damaged preferences can't bring in a broken answer.
 */
const keptAnswersNow = (): readonly (readonly [string, string])[] =>
  Object.entries(recordOf(preferences.readJson(storageKey))).flatMap(([url, answer]) =>
    typeof answer === 'string' ? [[url, answer]] : [],
  )

const keptAnswer = (url: string): string => keptAnswersNow().find(([other]) => other === url)?.[1] ?? ''

function knownSource(url: string): ClipSource {
  const answer = keptAnswer(url)
  return answer ? { phase: 'found', answer } : notLookedFor
}

/**
 * The session's state wins, so a running or failed search isn't hidden by an older answer.
 */
export const useClipSource = (url: string): ClipSource => useStore(sources, (all) => all.get(url)) ?? knownSource(url)

export async function findClipSource(url: string, ask: () => Promise<{ readonly text: string }>): Promise<void> {
  const show = (source: ClipSource) => sources.update((all) => new Map(all).set(url, source))
  // One search at a time for a link. Nothing is awaited between this check and the new state, so
  // two quick calls can't both pay.
  if (sources.get().get(url)?.phase === 'finding') return
  show({ phase: 'finding' })
  try {
    const { text: answer } = await ask()
    // A blank answer goes the way of a failure and doesn't replace a stored one.
    if (!answer.trim()) throw new Error('결과가 비어 있어요 — 잠시 후 다시 시도해 주세요.')
    show({ phase: 'found', answer })
    // Taking the link out and adding it at the end makes it the newest, so the cut to 50 drops the
    // oldest: a 51st link pushes out the first.
    const others = keptAnswersNow().filter(([other]) => other !== url)
    preferences.writeJson(storageKey, Object.fromEntries([...others, [url, answer]].slice(-keptAnswers)))
  } catch (failure) {
    const { text: error, aborted } = taskErrorText(failure)
    // A stop is no failure: the earlier answer returns, or idle if there was none.
    show(aborted ? knownSource(url) : { phase: 'failed', error, answer: keptAnswer(url) })
  }
}
