/*
 * Checks that pruning drops the items whose file is gone, reports each lost path once, and answers
 * with a null plan when the planner fails.
 */
import { expect, it } from 'vitest'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { pruneIssueExportPlan } from './issue-export-plan.ts'

it('plans an export without the files that are gone', async () => {
  const request = {
    work_dir: '/w',
    photos: [{ path: '/a.png' }, { path: '/gone.png' }, { url: 'no file' }],
    materials: [{ path: '/gone.png' }],
    sfx: ['builtin:bell', '/broken.wav', null],
  }
  // A check that rejects counts as a missing file, so /broken.wav is reported along with
  // /gone.png.
  const exists = async (path: string) => {
    if (path === '/broken.wav') throw new Error('unreadable')
    return path !== '/gone.png'
  }
  // Hands its input back, so the expected plan shows exactly what pruning left.
  const plan = async (pruned: JsonRecord) => pruned
  expect(await pruneIssueExportPlan(request, plan, exists)).toEqual({
    missing: ['/gone.png', '/broken.wav'],
    plan: {
      work_dir: '/w',
      photos: [{ path: '/a.png' }, { url: 'no file' }],
      materials: [],
      sfx: ['builtin:bell', null],
    },
  })
  const failing = () => Promise.reject(new Error('no runner'))
  expect(await pruneIssueExportPlan({}, failing, exists)).toEqual({ missing: [], plan: null })
})
