import type { JsonRecord } from '../../../common/json-fields.ts'
import type { OpenedProject } from '../../../common/projects/open-result.ts'

/** A finished longform project as the service process opens it, with what the test says of its state. */
export function openedProjectForTests(
  state: JsonRecord,
  { manifest, ...opened }: Partial<OpenedProject> = {},
): OpenedProject {
  return {
    status: 'ok',
    mode: 'edit',
    openToken: 't1',
    projectId: 'p1',
    kind: 'longform',
    member: 'marlo',
    dir: '/jobs/marlo/1',
    manifest: { title: '일본의 겨울', createdAt: '2026-01-04T09:00:00Z', ...manifest, state },
    compat: { reasons: [], degraded: [] },
    files: { narration: 'present', plan: 'present', meta: 'present', source: 'present' },
    machineLocalValid: { draft: true, project: false },
    ...opened,
  }
}
