import type { FrameStore } from '../../kit/frame-store.ts'
import type { TeamWorkspaceState } from './workspace-state.ts'

/** The office's one state. */
export type WorkspaceStore = FrameStore<TeamWorkspaceState>
