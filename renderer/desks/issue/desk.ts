/*
 * Describes the issue desk to the office: its screens, how it reports work, and what runs while it
 * is followed. Being busy, the current project and making room all go by the one shared
 * issueBoard. Screen, panel and landing code are loaded only when needed.
 */
import { lazy } from 'react'
import { endAll } from '../../../common/end-all.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { productionDetail } from '../../production/progress/usual-detail.ts'
import { keepBoard } from '../../retelling/kept-board.ts'
import { makeRoom } from '../../retelling/making/start-over.ts'
import { isAtWork } from '../../retelling/short-desk.ts'
import { tellOffice } from '../../retelling/tell-office.ts'
import { issueBoard } from './issue-board.ts'
import { holdIssueProject } from './project/issue-projects.ts'

/** The desk that makes shorts about a person in the news. */
export const issueDesk: DeskKind = {
  Screen: lazy(() => import('./issue-screen.tsx')),
  Panel: lazy(() => import('./issue-panel.tsx')),
  atWork: { title: '소재 뽑고 대본 쓰는 중', detail: productionDetail },
  isNameless: true,
  isBusy: (context) => isAtWork(context, issueBoard),
  // Null while the board holds no project.
  projectOn: () => issueBoard.board.get().project?.id ?? null,
  land: async (opening) => (await import('./project/land-issue.ts')).landIssue(opening),
  makeRoom: (context) => void makeRoom(context, issueBoard),
  follow: (context) => {
    // All three start together, and the returned function ends them together.
    const leaves = [keepBoard(context, issueBoard), holdIssueProject(context), tellOffice(context, issueBoard)]
    return () => endAll(leaves)
  },
}
