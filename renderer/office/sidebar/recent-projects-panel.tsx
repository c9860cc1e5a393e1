import { lazy, Suspense, useEffect, useState } from 'react'
import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import {
  foldRootMissing,
  readRecentCollapsed,
  recentPanelMembers,
  recentProjectTexts as texts,
  writeRecentCollapsed,
} from '../../../common/staff/recent-projects.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { MenuButton, MenuEntry } from '../../kit/dialogs/pop-up-menu.tsx'
import { preferences } from '../../kit/saving/preferences.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { useStore } from '../../kit/use-store.ts'
import { saveAppReport } from '../../shell/app-report.ts'
import type { ZipTask } from '../bundles/zip-dialog.tsx'
import { zipTexts } from '../bundles/zip-texts.ts'
import { adoptFolder } from '../projects/adopt-folder.ts'
import { BracketLink } from './bracket-link.tsx'
import { EmptyRecentList } from './empty-recent-list.tsx'
import { FoldHead } from './fold-head.tsx'
import { useInlineQuestion } from './inline-question.tsx'
import { ProjectCard, type ProjectCardActions } from './project-card.tsx'
import { RecentProjects } from './recent-list.ts'
import styles from './recent-projects-panel.module.css'

interface RecentProjectsSectionProps {
  /** The open tab; null while something else than a desk is open. */
  readonly tab: string | null
  readonly onOpen: (projectId: string, member: DeskMemberId) => void
  readonly onViewProgress?: (member: DeskMemberId) => void
}

/** The newest projects of the open tab; nothing for a tab that makes none. */
export function RecentProjectsSection({ tab, ...rest }: RecentProjectsSectionProps) {
  const members = recentPanelMembers(tab)
  if (!tab || members.length === 0) return null
  return <RecentProjectsPanel key={tab} tab={tab} members={members} {...rest} />
}

interface RecentProjectsPanelProps extends Omit<RecentProjectsSectionProps, 'tab'> {
  readonly tab: string
  readonly members: readonly DeskMemberId[]
}

const ZipDialog = lazy(() => import('../bundles/zip-dialog.tsx'))

const panelMenu = ''
const nameOf = (member: DeskMemberId) => staffById(member).name

/** Where the panel's state is remembered. */
const flags = {
  getItem: (name: string) => preferences.read(name),
  setItem: (name: string, text: string) => preferences.write(name, text),
}

function RecentProjectsPanel(props: RecentProjectsPanelProps) {
  const { tab, members, onOpen, onViewProgress } = props
  const desktop = useDesktop()
  const [projects] = useState(() => new RecentProjects(desktop, tab))
  const { cards, problem, running } = useStore(projects.list)
  const [collapsed, setCollapsed] = useState(() => readRecentCollapsed(flags))
  /** Whose menu is open: a project's, or the panel's own. */
  const [menu, setMenu] = useState<string | null>(null)
  const [notice, setNotice] = useState<string | null>(null)
  const question = useInlineQuestion()
  const [stopping, setStopping] = useState<string | null>(null)
  const [zipTask, setZipTask] = useState<ZipTask | null>(null)

  useEffect(() => (collapsed ? undefined : projects.follow()), [projects, collapsed])

  const begin = () => {
    setMenu(null)
    setNotice(null)
  }
  const toggleCollapsed = () => {
    writeRecentCollapsed(flags, !collapsed)
    setCollapsed(!collapsed)
    setMenu(null)
  }
  const adopt = async (member: DeskMemberId) => {
    begin()
    try {
      const answer = await adoptFolder(desktop, member, question.agrees)
      if (answer.status === 'refused') setNotice(answer.message)
      if (answer.status !== 'adopted') return
      void projects.load()
      onOpen(answer.projectId, answer.member)
    } catch {
      setNotice('폴더를 열지 못했어요 — 잠시 뒤 다시 해 주세요.')
    }
  }
  const openZipDialog = (task: ZipTask) => {
    begin()
    setZipTask(task)
  }
  const sendAppReport = async () => {
    begin()
    const report = await saveAppReport(desktop)
    if (report) setNotice(report.text)
  }
  const cardActions: ProjectCardActions = {
    open: (card) => {
      setMenu(null)
      onOpen(card.projectId, card.member)
    },
    reveal: async ({ projectId }) => {
      begin()
      const answer = await desktop
        .projectsReveal({ projectId })
        .catch(() => ({ ok: false as const, message: '폴더를 열지 못했어요.' }))
      if (!answer.ok) setNotice(answer.message)
    },
    forget: async ({ projectId }) => {
      begin()
      const { ok } = await desktop.projectsForget({ projectId }).catch(() => ({ ok: false }))
      await projects.load()
      // What is off the list for another reason is as the user wanted it.
      const isListed = projects.list.get().cards?.some((card) => card.projectId === projectId)
      if (!ok && isListed) setNotice('목록에서 빼지 못했어요 — 잠시 뒤 다시 해 주세요.')
    },
    adopt,
    exportZip: ({ projectId, title }) => openZipDialog({ kind: 'export', projectId, title }),
    stop: async ({ projectId }) => {
      setStopping(projectId)
      // What could not be stopped shows as running in the next list.
      await desktop.projectsStop({ projectId }).catch(() => undefined)
      setStopping(null)
      void projects.load()
    },
    ...(onViewProgress && { viewProgress: (_running, card) => onViewProgress(card.member) }),
  }
  const withName = (label: string, member: DeskMemberId) =>
    members.length > 1 ? `${label} · ${nameOf(member)}` : label
  const folded = foldRootMissing(cards ?? [])

  return (
    <section className={styles.panel}>
      <div className={styles.head}>
        <FoldHead open={!collapsed} onToggle={toggleCollapsed}>
          {texts.title}
        </FoldHead>
        {!collapsed && (
          <MenuButton
            label="최근 프로젝트 메뉴"
            minWidth={170}
            open={menu === panelMenu}
            onToggle={(open) => setMenu(open ? panelMenu : null)}
          >
            {members.map((member) => (
              <MenuEntry key={`adopt ${member}`} onClick={() => adopt(member)}>
                {withName(texts.adopt, member)}
              </MenuEntry>
            ))}
            {members.map((member) => (
              <MenuEntry key={`import ${member}`} onClick={() => openZipDialog({ kind: 'import', member })}>
                {withName(zipTexts.importMenu, member)}
              </MenuEntry>
            ))}
            <MenuEntry onClick={sendAppReport}>{zipTexts.appReportMenu}</MenuEntry>
          </MenuButton>
        )}
      </div>
      {!collapsed && (
        <div className={styles.body}>
          {question.element}
          {notice && (
            <button
              type="button"
              className={styles.notice}
              title="누르면 닫혀요"
              aria-live="polite"
              onClick={() => setNotice(null)}
            >
              {notice}
            </button>
          )}
          {problem && (
            <p className={styles.moved} role="status">
              {`${problem} `}
              <BracketLink label="다시 읽기" onClick={() => void projects.load()} />
            </p>
          )}
          {cards?.length === 0 && !problem && <EmptyRecentList members={members} onAdopt={adopt} />}
          {folded.rootMissingLine && <p className={styles.moved}>{texts.rootMissingGroup}</p>}
          <ul className={styles.cards}>
            {folded.cards.map((card) => (
              <ProjectCard
                key={card.projectId}
                card={card}
                memberName={nameOf(card.member)}
                running={running.get(card.projectId)}
                stopping={stopping === card.projectId}
                menuOpen={menu === card.projectId}
                onMenu={(open) => setMenu(open ? card.projectId : null)}
                actions={cardActions}
              />
            ))}
          </ul>
        </div>
      )}
      {zipTask && (
        <Suspense>
          <ZipDialog
            task={zipTask}
            memberName={nameOf}
            onClose={() => setZipTask(null)}
            onOpen={(projectId, member) => {
              void projects.load()
              onOpen(projectId, member)
            }}
          />
        </Suspense>
      )}
    </section>
  )
}
