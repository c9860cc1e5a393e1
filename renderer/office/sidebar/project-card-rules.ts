/*
 * Decides what a recent project's card says and allows, with two lookup tables and no state. The
 * result of the folder check gives the note, the dimming and the possible actions; the stage, or a
 * running job, gives the chip.
 */
import type { RecentCard, RecentCheck } from '../../../common/projects/recent-card.ts'

/** What a card of the recent projects says about its folder, and what can be done about it. */
export interface ProjectCheckNote {
  readonly dim: boolean
  readonly note: string | null
  readonly openable: boolean
  readonly actions: readonly ('adopt' | 'forget')[]
}

/**
 * The key type demands an entry for each possible check, so a new one won't compile without its
 * note. A folder still being checked counts as openable.
 */
const checkNotes: Readonly<Record<RecentCheck, ProjectCheckNote>> = {
  ok: { dim: false, note: null, openable: true, actions: [] },
  checking: { dim: false, note: '확인 중', openable: true, actions: [] },
  missing: { dim: true, note: '폴더를 찾을 수 없어요', openable: false, actions: ['adopt', 'forget'] },
  root_missing: { dim: true, note: '작업 폴더 위치가 바뀐 것 같아요', openable: false, actions: ['forget'] },
  no_manifest: { dim: true, note: '프로젝트 정보 파일이 없어요', openable: false, actions: ['adopt'] },
  unreadable: { dim: true, note: '지금 확인할 수 없어요', openable: false, actions: [] },
  newer: { dim: true, note: '업데이트하면 열려요', openable: false, actions: [] },
}

export function projectCheckNote(check: RecentCheck): ProjectCheckNote {
  return checkNotes[check]
}

export interface StageChip {
  readonly label: string
  readonly tone: 'running' | 'done' | 'script' | 'paused'
}

/**
 * Three unfinished stages share one chip, since to the user each is work that can be resumed.
 */
const stageChips: Readonly<Record<string, StageChip>> = {
  made: { label: '완성', tone: 'done' },
  scripted: { label: '대본까지', tone: 'script' },
  created: { label: '멈춤·이어서', tone: 'paused' },
  writing: { label: '멈춤·이어서', tone: 'paused' },
  assembling: { label: '멈춤·이어서', tone: 'paused' },
}

/** A job that runs now says more than the stage that the project had reached. */
export function projectStageChip(card: Pick<RecentCard, 'stage'>, running: boolean): StageChip | null {
  if (running) return { label: '만드는 중', tone: 'running' }
  // The own-property test keeps a stage named like an inherited member, such as "toString", from
  // finding one. An unlisted stage gets no chip.
  return Object.hasOwn(stageChips, card.stage) ? (stageChips[card.stage] ?? null) : null
}
