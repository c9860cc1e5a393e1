import type { DeskKind } from '../office/desk/desk-kind.ts'

/** The desks that keep the company running: keys and storage, and the class. */
export const keysDesk: DeskKind = {}
export const classDesk: DeskKind = { layout: { anewFor: ['member'] } }
