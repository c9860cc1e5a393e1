/*
 * Draws one project in the list of recent ones. Two independent facts shape it: what the check of
 * its folder found, and whether a job is making the project now. Together they decide whether the
 * card opens on a click, which menu entries and links it offers, and whether the progress and stop
 * buttons appear. The card keeps no state, so everything the user does leaves through `actions` or
 * `onMenu`.
 */
import type { RecentCard } from '../../../common/projects/recent-card.ts'
import { isStoppedByProject, type RunningInfo } from '../../../common/projects/running-info.ts'
import {
  canExportZip,
  cardDateText,
  isImportedProject,
  recentProjectTexts as texts,
} from '../../../common/staff/recent-projects.ts'
import { classNames } from '../../kit/class-names.ts'
import { MenuButton, MenuEntry } from '../../kit/dialogs/pop-up-menu.tsx'
import { memberFace } from '../../staff-pictures/persona-images.ts'
import { zipTexts } from '../bundles/zip-texts.ts'
import { BracketLink } from './bracket-link.tsx'
import styles from './project-card.module.css'
import { projectCheckNote, projectStageChip } from './project-card-rules.ts'

export interface ProjectCardActions {
  readonly open: (card: RecentCard) => void
  readonly reveal: (card: RecentCard) => void
  /**
   * Always reachable from the menu, and also from a link beside the note when the check suggests
   * it.
   */
  readonly forget: (card: RecentCard) => void
  /**
   * Gets the member alone, so the handler isn't told which card the wish came from.
   */
  readonly adopt: (member: RecentCard['member']) => void
  readonly exportZip: (card: RecentCard) => void
  /**
   * Offered only while a job runs that `isStoppedByProject` accepts.
   */
  readonly stop: (card: RecentCard) => void
  /**
   * Without it, the button for watching the progress isn't drawn.
   */
  readonly viewProgress?: (running: RunningInfo, card: RecentCard) => void
}

interface ProjectCardProps {
  readonly card: RecentCard
  readonly memberName: string
  /** The job that is making the project now. */
  readonly running: RunningInfo | undefined
  /**
   * Disables the stop button, so that a second click can't ask again.
   */
  readonly stopping: boolean
  readonly menuOpen: boolean
  /**
   * Receives the state that the menu should take; the parent has to hand it back as `menuOpen`.
   */
  readonly onMenu: (open: boolean) => void
  readonly actions: ProjectCardActions
}

export function ProjectCard(props: ProjectCardProps) {
  const { card, memberName, running, stopping, menuOpen, onMenu, actions } = props
  const check = projectCheckNote(card.check)
  // The job decides, not the card's own `status`. A card with status "running" but no job here is
  // treated as idle and shows the chip of its stage.
  const live = running !== undefined
  // A project that is being made must not be opened, even if its folder is fine. With check "ok"
  // and a job, the row turns from a button into a plain block and the menu loses its open entry.
  const openable = check.openable && !live
  const chip = projectStageChip(card, live)
  const date = cardDateText(card.updatedAt)
  // Shared by the button and the plain row, so a card looks the same whether or not it can be
  // opened.
  const content = (
    <>
      <img className={styles.face} src={memberFace(card.member)} alt="" draggable={false} />
      <span className={styles.words}>
        <span className={styles.title}>{card.title}</span>
        <span className={styles.facts}>
          {chip && <span className={classNames(styles.chip, styles[chip.tone])}>{chip.label}</span>}
          {isImportedProject(card) && (
            <span className={classNames(styles.chip, styles.received)}>{texts.received}</span>
          )}
          {date}
        </span>
      </span>
    </>
  )
  // The note and the running part don't exclude each other, so a card can show both. The dimming
  // covers the row and its menu but not the note, whose links stay fully visible. Those links come
  // in a fixed order, adopt before forget, whatever the order in `check.actions`.
  return (
    <li className={styles.card}>
      <div className={classNames(styles.main, check.dim && styles.dim)}>
        {openable ? (
          <button
            type="button"
            className={styles.row}
            title={`${memberName} · ${card.title}`}
            onClick={() => actions.open(card)}
          >
            {content}
          </button>
        ) : (
          <div className={styles.row} title={card.title}>
            {content}
          </div>
        )}
        <MenuButton label="프로젝트 메뉴" minWidth={200} open={menuOpen} onToggle={onMenu}>
          {openable && <MenuEntry onClick={() => actions.open(card)}>{texts.open}</MenuEntry>}
          <MenuEntry onClick={() => actions.reveal(card)}>{texts.reveal}</MenuEntry>
          {canExportZip(card, { zipEnabled: true, openable, live }) && (
            <MenuEntry onClick={() => actions.exportZip(card)}>{zipTexts.exportMenu}</MenuEntry>
          )}
          <MenuEntry hint={texts.forgetHint} onClick={() => actions.forget(card)}>
            {texts.forget}
          </MenuEntry>
        </MenuButton>
      </div>
      {check.note && (
        <p className={styles.note}>
          {`${check.note} `}
          {check.actions.includes('adopt') && (
            <BracketLink label={texts.adopt} onClick={() => actions.adopt(card.member)} />
          )}
          {check.actions.includes('forget') && (
            <BracketLink label={texts.forget} onClick={() => actions.forget(card)} />
          )}
        </p>
      )}
      {running && (
        <div className={styles.running}>
          <div className={styles.buttons}>
            {actions.viewProgress && (
              <button type="button" className={styles.button} onClick={() => actions.viewProgress?.(running, card)}>
                {texts.viewProgress}
              </button>
            )}
            {isStoppedByProject(running) && (
              <button type="button" className={styles.button} disabled={stopping} onClick={() => actions.stop(card)}>
                {texts.stop}
              </button>
            )}
          </div>
          <p className={styles.note}>{texts.progressNote}</p>
        </div>
      )}
    </li>
  )
}
