import type { ReactNode } from 'react'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { greetingFor, type StaffEntry } from '../../../common/staff/staff-entry.ts'
import { memberImages } from '../../staff-pictures/persona-images.ts'
import { ownerTitle } from './owner-title.ts'
import { PersonaCard } from './persona-card.tsx'

/** What a desk's header says of its member: the roster entry, in the words of the open tab. */
export type DeskPersona = Pick<StaffEntry, 'id' | 'name' | 'role' | 'feat' | 'greet' | 'heroLine' | 'heroFacePos'>

interface DeskHeaderProps {
  readonly persona: DeskPersona
  /** Only for the way in which the member addresses the user. */
  readonly session?: AccountSession | null
  readonly title?: string
  /** May hold "{rep}" for the user's title, as the member's own greeting does. */
  readonly quote?: string
  readonly tag?: string
  readonly chip?: string
  readonly tail?: ReactNode
  readonly marginBottom?: number
  readonly action?: ReactNode
  readonly zoomSrc?: string
}

/** Opens almost every desk. */
export function DeskHeader({ persona, session = null, marginBottom = 26, ...given }: DeskHeaderProps) {
  return (
    <header style={{ width: '100%', marginBottom }}>
      <PersonaCard
        face={memberImages(persona.id).face}
        title={given.title ?? persona.feat}
        tag={given.tag ?? persona.role}
        chip={given.chip}
        quote={greetingFor(given.quote ?? persona.greet, ownerTitle(session))}
        tail={given.tail}
        zoomName={persona.name}
        zoomLine={persona.heroLine}
        facePosition={persona.heroFacePos}
        action={given.action}
        zoomSrc={given.zoomSrc}
      />
    </header>
  )
}
