import { memo, useEffect, useRef, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { moveFocusWithArrows } from '../../kit/fields/arrow-focus.ts'
import { useStore } from '../../kit/use-store.ts'
import { memberFace } from '../../staff-pictures/persona-images.ts'
import { DevOnlyBadge, FreelanceBadge } from '../desk/staff-badges.tsx'
import { useOfficeRoom } from '../shell/office-room.ts'
import type { WorkspaceStore } from '../state/workspace-store.ts'
import { FoldHead } from './fold-head.tsx'
import { memberMood } from './member-mood.ts'
import type { SidebarItemGroup, SidebarMemberItem } from './sidebar-items.ts'
import styles from './staff-list.module.css'

interface StaffListProps {
  /** Heading; the whole company where the tab says nothing more exact. */
  readonly label: string | undefined
  readonly groups: readonly SidebarItemGroup[]
  readonly openMember: string
  /** Something else than a desk is open, so nobody is marked. */
  readonly noSelection: boolean
  readonly office: WorkspaceStore['shown']
  readonly onSelect: (member: string) => void
}

export function StaffList({ label = '우리 직원', groups, openMember, noSelection, office, onSelect }: StaffListProps) {
  const [folded, setFolded] = useState<ReadonlySet<string>>(new Set())
  const [lastActive, setLastActive] = useState(openMember)
  const holdsActive = (group: SidebarItemGroup) => group.members.some((member) => member.id === openMember)
  if (openMember !== lastActive) {
    setLastActive(openMember)
    // Whoever the user goes to is found among their colleagues.
    const opened = groups.filter(holdsActive).map((group) => group.label)
    if (opened.some((name) => folded.has(name))) setFolded(folded.difference(new Set(opened)))
  }
  if (groups.length === 0) return <div className={styles.list} />
  const count = groups.reduce((sum, group) => sum + group.members.length, 0)
  const anyOpen = groups.some((group) => !folded.has(group.label))
  const toggle = (name: string) => setFolded((now) => now.symmetricDifference(new Set([name])))
  return (
    <nav className={styles.list} aria-label={label}>
      <div className={styles.head}>
        <h2 className={styles.heading}>{`${label} · ${count}명`}</h2>
        <button
          type="button"
          className={styles.foldAll}
          title={anyOpen ? '모든 그룹 접기' : '모든 그룹 펼치기'}
          onClick={() => setFolded(new Set(anyOpen ? groups.map((group) => group.label) : []))}
        >
          {anyOpen ? '모두 접기 ▴' : '모두 펼치기 ▾'}
        </button>
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys are a shortcut between its buttons */}
      <div className={styles.groups} onKeyDown={moveFocusWithArrows}>
        {groups.map((group) => (
          <StaffGroup
            key={group.label}
            group={group}
            folded={folded.has(group.label)}
            openMember={openMember}
            noSelection={noSelection}
            office={office}
            onToggle={toggle}
            onSelect={onSelect}
          />
        ))}
      </div>
    </nav>
  )
}

interface StaffGroupProps extends Pick<StaffListProps, 'openMember' | 'noSelection' | 'office' | 'onSelect'> {
  readonly group: SidebarItemGroup
  readonly folded: boolean
  readonly onToggle: (label: string) => void
}

function StaffGroup({ group, folded, openMember, noSelection, office, onToggle, onSelect }: StaffGroupProps) {
  const hidden = folded ? group.members.filter((member) => member.id !== openMember) : []
  return (
    <section>
      <FoldHead open={!folded} onToggle={() => onToggle(group.label)}>
        {group.label}
        {hidden.length > 0 && (
          <span className={styles.hiddenFaces}>
            {hidden.map((member) => (
              <img key={member.id} src={memberFace(member.id)} alt="" draggable={false} />
            ))}
            {`+${hidden.length}`}
          </span>
        )}
      </FoldHead>
      {group.members.map((member) => {
        const isHidden = folded && member.id !== openMember
        return (
          <div key={member.id} className={classNames(styles.fold, isHidden && styles.hidden)} inert={isHidden}>
            <StaffRow
              member={member}
              selected={member.id === openMember && !noSelection}
              office={office}
              onSelect={onSelect}
            />
          </div>
        )
      })}
    </section>
  )
}

interface StaffRowProps extends Pick<StaffListProps, 'office' | 'onSelect'> {
  readonly member: SidebarMemberItem
  readonly selected: boolean
}

const StaffRow = memo(function StaffRow({ member, selected, office, onSelect }: StaffRowProps) {
  const { runs } = useOfficeRoom().context
  const isAtWork = useStore(runs.atWork, (members) => members.has(member.id))
  const mood = useStore(office, ({ members }) => memberMood(members[member.id], isAtWork))
  const row = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    const list = row.current?.closest('nav')
    if (!selected || !list) return
    // In sight from the start, and still when the projects below take some of the list's room.
    const size = new ResizeObserver(() => row.current?.scrollIntoView({ block: 'nearest' }))
    size.observe(list)
    return () => size.disconnect()
  }, [selected])
  return (
    <button
      ref={row}
      type="button"
      className={classNames(styles.row, selected && styles.selected)}
      style={{ '--member': member.accent, '--member-text': member.accentText }}
      aria-current={selected ? 'page' : undefined}
      onClick={() => onSelect(member.id)}
    >
      <span className={styles.faces}>
        <img className={styles.face} src={memberFace(member.id, mood)} alt="" draggable={false} />
        {member.dualFaceId && (
          <img className={styles.second} src={memberFace(member.dualFaceId)} alt="" draggable={false} />
        )}
        {mood === 'busy' && <span className={styles.dot} role="img" aria-label="작업 중" />}
      </span>
      <span className={styles.words}>
        <span className={styles.nameLine}>
          <span className={styles.name}>{member.name}</span>
          {member.freelance && <FreelanceBadge compact />}
          {member.adminOnly && <DevOnlyBadge compact />}
        </span>
        <span className={styles.does}>{member.tab}</span>
      </span>
    </button>
  )
})
