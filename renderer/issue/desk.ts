import { lazy } from 'react'
import type { DeskKind } from '../office/desk/desk-kind.ts'
import { isAtWork } from '../retelling/short-desk.ts'
import { tellOffice } from '../retelling/tell-office.ts'
import { issueBoard } from './issue-board.ts'
import { saveIssueChanges } from './project/issue-projects.ts'

/** The desk that makes shorts about a person in the news. */
export const issueDesk: DeskKind = {
  Screen: lazy(() => import('./issue-screen.tsx')),
  Panel: lazy(() => import('./issue-panel.tsx')),
  isNameless: true,
  isBusy: () => isAtWork(issueBoard),
  projectOn: () => issueBoard.board.get().project?.id ?? null,
  land: async (opening) => (await import('./project/land-issue.ts')).landIssue(opening),
  follow: (context) => {
    // A project is closed with its office.
    const { project } = issueBoard.board.get()
    if (project && context.tokens.held(issueBoard.member) === null) issueBoard.board.reset()
    const leaves = [saveIssueChanges(), tellOffice(context, issueBoard)]
    return () => {
      for (const leave of leaves) leave()
    }
  },
}
