import { lazy } from 'react'
import { assistantDesk } from '../assistant/desk.ts'
import { chatPdDesk } from '../chat-pd/desk.ts'
import { classDesk, keysDesk } from '../company/desk.ts'
import { financeDesk } from '../finance/desk.ts'
import { hubDesk } from '../hub/desk.ts'
import { monitorDesk, referenceDesk } from '../hub/dormant/desk.ts'
import { issueDesk } from '../issue/desk.ts'
import { longformDesk } from '../longform/desk.ts'
import { hotClipDesk, rightsDesk, scoutDesk } from '../market/desk.ts'
import { plotDesk } from '../plot/desk.ts'
import { remakeDesk, shortsDesk } from '../remake/desk.ts'
import { searchDesk } from '../search/desk.ts'
import { secretaryDesk } from '../secretary/desk.ts'
import { shoppingDesk } from '../shopping/desk.ts'
import type { DeskTable } from './desk/desk-kind.ts'

/** Every kind of desk. This is the only place where the office names them. */
export const desks: DeskTable = {
  concierge: secretaryDesk,
  hub: hubDesk,
  hotclip: hotClipDesk,
  rights: rightsDesk,
  scout: scoutDesk,
  prod: shortsDesk,
  remake: remakeDesk,
  issue: issueDesk,
  shopping: shoppingDesk,
  plot: plotDesk,
  search: searchDesk,
  api: keysDesk,
  manual: classDesk,
  finance: financeDesk,
  chatpd: chatPdDesk,
  longform: longformDesk,
  pobbin: assistantDesk,
  ref: referenceDesk,
  monitor: monitorDesk,
}

/** A room of the office that is no member's desk. */
export const StudioRoom = lazy(() => import('../studio/studio-room.tsx'))
