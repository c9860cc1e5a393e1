import { useState } from 'react'
import { endAll } from '../../../common/end-all.ts'
import type { Timer } from '../../../common/races.ts'
import { createStore } from '../../../common/store.ts'
import { accountArrivals, registerAccountReset } from '../account/account-resets.ts'
import { pageTimers } from '../page-timers.ts'
import { useStore } from '../use-store.ts'
import styles from './unsaved-work.module.css'

/** How something stands that the application saves by itself. */
export type SaveState = 'saved' | 'saving' | 'refused'

export interface UnsavedWork {
  /** As the user calls it. */
  readonly what: string
  /** What the user can look at; the disk when absent. */
  readonly advice?: string
  /** Its own screen says how it stands, and sending it again is no use: only whoever signs out has to hear of it. */
  readonly isToldElsewhere?: true
  /** It belongs to the computer, whoever is signed in. */
  readonly outlivesAccount?: true
  /** Sends it once more. */
  readonly retry: () => void
}

const retryPeriodMs = 10_000
let timer: Timer | null = null

export const unsavedWork = createStore<ReadonlyMap<unknown, UnsavedWork>>(new Map())
const forgetAccount = () => unsavedWork.update((all) => new Map([...all].filter(([, work]) => work.outlivesAccount)))
registerAccountReset('unsaved-work', forgetAccount)
// Work of the account before is no longer named, even where its last save was refused.
accountArrivals.subscribe(forgetAccount)

/**
 * Tells the user, whatever they look at, that this work isn't stored, until `noteSaved`. Its `retry` is called again
 * and again.
 */
export function noteUnsaved(key: unknown, work: UnsavedWork): void {
  unsavedWork.update((all) => new Map(all).set(key, work))
  timer ??= pageTimers.every(retryPeriodMs, retryAll)
}

/** It is stored now, or there is nothing to store any more. */
export function noteSaved(key: unknown): void {
  if (unsavedWork.get().has(key)) unsavedWork.update((all) => new Map([...all].filter(([other]) => other !== key)))
}

function retryAll(): void {
  const all = [...unsavedWork.get().values()]
  if (all.length === 0) {
    timer?.cancel()
    timer = null
  }
  endAll(all.map(({ retry }) => retry))
}

const diskAdvice = '디스크에 남은 공간이 있는지, 작업 폴더가 제자리에 있는지 확인해 주세요.'

/** What the notice names. */
export const namedInNotice = (all: ReadonlyMap<unknown, UnsavedWork>): readonly UnsavedWork[] =>
  [...all.values()].filter(({ isToldElsewhere }) => !isToldElsewhere)

/** Says what could not be saved for as long as that is so. */
export function UnsavedNotice() {
  const all = namedInNotice(useStore(unsavedWork))
  if (all.length === 0) return null
  const what = [...new Set(all.map((work) => work.what))].join(' · ')
  const advice = [...new Set(all.map((work) => work.advice ?? diskAdvice))].join(' ')
  // Whatever else could not be saved unfolds it again.
  return <Notice key={what} what={what} advice={advice} />
}

/** It can stay for hours, over the very text that the user now wants to copy: folded, it leaves all but a corner free. */
function Notice({ what, advice }: { readonly what: string; readonly advice: string }) {
  const [isFolded, setFolded] = useState(false)
  return (
    <aside className={styles.notice} data-folded={isFolded} role="alert" aria-label="저장 알림">
      <button type="button" className={styles.head} aria-expanded={!isFolded} onClick={() => setFolded(!isFolded)}>
        <b>⚠ 저장하지 못했어요</b>
        <span>{isFolded ? '펼치기 ⌃' : '접기 ⌄'}</span>
      </button>
      {!isFolded && (
        <>
          <span className={styles.what}>{what}</span>
          <span>{advice} 저장되면 이 알림은 사라져요.</span>
          <button type="button" className={styles.again} onClick={retryAll}>
            지금 다시 저장
          </button>
        </>
      )}
    </aside>
  )
}

const marks: Readonly<Record<SaveState, string>> = {
  saved: '✓ 저장됨',
  saving: '저장 중…',
  refused: '⚠ 저장하지 못했어요',
}

/** Stands beside whatever saves by itself; nothing where there is nothing to save yet. */
export function SaveMark({ state }: { readonly state: SaveState | null }) {
  return state && <span className={styles[state]}>{marks[state]}</span>
}
