import type { DeskKind } from '../office/desk/desk-kind.ts'

/** The desks at which an agent takes tasks in a conversation. */
export const assistantDesk: DeskKind = { layout: { anewFor: ['member'] } }
