import type { RenewableKeeping } from '../../../production/saving/project-saving.ts'
import { remakeProjectRecord } from './remake-project-record.ts'

/** How remakes are kept in projects. */
export const remakeProjects: RenewableKeeping = {
  create: (bridge, request) => bridge.remakeNewProject(request),
  projectOn: ({ rmProjectId }) => rmProjectId,
  withProject: ({ projectId, t }) => ({ rmProjectId: projectId, rmOpenToken: t }),
  record: remakeProjectRecord,
}
