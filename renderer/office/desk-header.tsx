import type { ReactNode } from 'react'
import type { AccountSession } from '../../common/account/account-session.ts'
import { greetingFor, type StaffEntry } from '../../common/staff/staff-entry.ts'
import { ownerTitle } from './owner-title.ts'
import { PersonaCard } from './persona-card.tsx'

/** What a desk shows of its member, in the words of the open tab. */
export interface DeskPersona
  extends Pick<StaffEntry, 'name' | 'role' | 'feat' | 'greet' | 'sub' | 'heroLine' | 'heroFacePos'> {
  /** Addresses of the member's pictures. */
  readonly face: string
  readonly portrait: string
}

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
        face={persona.face}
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
