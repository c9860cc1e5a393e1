/*
 * Shows the owner's picture, name and title together with their badges, and explains one badge at
 * a time below the card. Roles and badge names are first turned into displayable badges by
 * `roleBadges`. The only state is the key of the explained badge: a click on its button sets or
 * clears it, and losing focus clears it.
 */
import { type CSSProperties, useState } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import styles from './owner-card.module.css'
import type { OwnerLabel } from './owner-label.ts'
import { type RoleBadge, roleBadges } from './role-badges.ts'

interface OwnerCardProps {
  readonly owner: OwnerLabel
  /** The owner's page is open. */
  readonly selected: boolean
  /** Opens it; absent while nobody is signed in. */
  readonly onOpen: (() => void) | undefined
}

/**
 * Badges beyond this number get no button, so they can't be explained; only the tooltip of the
 * "+n" names them.
 */
const badgesShown = 3

export function OwnerCard({ owner, selected, onOpen }: OwnerCardProps) {
  const badges = roleBadges(owner.roles, owner.badges)
  // Keeps the key and not the badge, because `roleBadges` runs on every render and the object may
  // be another one next time.
  const [explainedKey, setExplainedKey] = useState<string | null>(null)
  // Found in this render's own list, which is what lets the buttons compare badges with `===`. A
  // key that has left the list finds nothing, and the explanation goes away.
  const explained = badges.find((badge) => badge.key === explainedKey)
  // With five badges, three become buttons and two end up here, shown as "+2".
  const hidden = badges.slice(badgesShown)
  return (
    <div className={styles.owner}>
      <div className={classNames(styles.card, selected && styles.selected)}>
        {/* The badges are buttons too, so they stand beside this one and not inside. */}
        <button
          type="button"
          className={styles.open}
          aria-label="대표 페이지 열기"
          disabled={!onOpen}
          onClick={onOpen}
        />
        <span className={styles.avatar}>
          {owner.initial}
          <LoadedPicture className={styles.picture} src={owner.avatarUrl} />
        </span>
        <div className={styles.words}>
          <p className={styles.name} title={owner.name}>
            {owner.name}
          </p>
          <p className={styles.title}>{owner.sub}</p>
        </div>
        {badges.length > 0 && (
          <div className={styles.badges}>
            {badges.slice(0, badgesShown).map((badge) => (
              <button
                key={badge.key}
                type="button"
                className={styles.badge}
                style={badgeStyle(badge)}
                title={`${badge.label} 뱃지 — 누르면 설명이 보여요`}
                aria-expanded={badge === explained}
                onClick={() => setExplainedKey(badge === explained ? null : badge.key)}
                // Wherever the user goes on, a click on the explanation included.
                onBlur={() => setExplainedKey(null)}
              >
                {badge.icon}
              </button>
            ))}
            {hidden.length > 0 && (
              <span className={styles.more} title={hidden.map((badge) => `${badge.label} 뱃지`).join(', ')}>
                {`+${hidden.length}`}
              </span>
            )}
          </div>
        )}
      </div>
      {explained && (
        <div className={styles.explanation} style={badgeStyle(explained)} role="status">
          <strong
            className={styles.explained}
          >{`${explained.isEmoji ? explained.icon : '●'} ${explained.label} 뱃지`}</strong>
          <span>{explained.description}</span>
          <span className={styles.hint}>누르면 닫혀요</span>
        </div>
      )}
    </div>
  )
}

/**
 * Hands the colour to the stylesheet as a custom property, so a badge and its explanation share
 * one source for it.
 */
function badgeStyle({ color }: RoleBadge): CSSProperties {
  return { '--badge-color': color }
}
