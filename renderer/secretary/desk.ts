import type { DeskKind } from '../office/desk/desk-kind.ts'

/** The secretary greets, and knows who does what. */
export const secretaryDesk: DeskKind = { layout: { ownTopLine: true } }
