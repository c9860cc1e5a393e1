import { useEffect, useEffectEvent, useState } from 'react'
import type { HistoryEntry } from '../../../common/production/edit-history.ts'
import { Generation } from '../../../common/races.ts'
import { appEvents, onAppEvent } from '../../kit/app-events.ts'
import { Button } from '../../kit/classic/button.tsx'
import { PageTitle, Paragraph } from '../../kit/classic/surface.tsx'
import { useConfirm } from '../../kit/dialogs/confirm.tsx'
import { iconPaths } from '../../kit/icon.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import page from '../classic-page.module.css'
import type { ClassicHistoryPageProps } from '../classic-pages.tsx'
import { entriesDeleted } from '../wizard/engine/history-record.ts'
import styles from './classic-history-page.module.css'
import { HistoryCard } from './history-card.tsx'

const deletion = {
  description: '분석 결과와 편집 상태가 함께 사라져요.',
  confirmLabel: '삭제',
  tone: 'light',
} as const

/** Everything that the shorts wizard has made or begun. */
export default function ClassicHistoryPage({ onStartNew, onResume }: ClassicHistoryPageProps) {
  const desktop = useDesktop()
  const confirm = useConfirm()
  const [entries, setEntries] = useState<readonly HistoryEntry[] | null>(null)
  const [openingId, setOpeningId] = useState<string | null>(null)
  const [problem, setProblem] = useState<string | null>(null)
  const [ticked, setTicked] = useState<ReadonlySet<string>>(new Set())
  const [isDeleting, setIsDeleting] = useState(false)
  const selection = entries?.filter(({ id }) => ticked.has(id)) ?? []

  const attempt = async (action: () => Promise<void>) => {
    try {
      await action()
    } catch (failure) {
      setProblem(failureSentence(failure))
    }
  }
  const load = () => attempt(async () => setEntries(await desktop.historyList()))
  const loadOnce = useEffectEvent(load)
  useEffect(() => {
    void loadOnce()
    // Work that was ordered before may end while the user looks at this list.
    return onAppEvent(appEvents.editHistoryChanged, () => void loadOnce())
  }, [])
  // Whoever has gone elsewhere, or opened another entry, isn't called back by a slow one.
  const [openings] = useState(() => new Generation())
  useEffect(() => () => void openings.begin(), [openings])

  const reopen = async ({ id }: HistoryEntry) => {
    const opening = openings.begin()
    setOpeningId(id)
    setProblem(null)
    await attempt(async () => {
      const session = await desktop.historyLoad(id)
      if (openings.isStale(opening)) return
      if (session) onResume(session)
      else setProblem('세션을 불러올 수 없어요 (파일이 삭제됐을 수 있어요).')
    })
    if (!openings.isStale(opening)) setOpeningId(null)
  }
  const remove = async ({ id, title }: HistoryEntry) => {
    if (!(await confirm({ ...deletion, title: `'${title}' 정말 삭제할까요?` }))) return
    await attempt(async () => {
      await desktop.historyDelete(id)
      entriesDeleted([id])
      await load()
    })
  }
  const removeSelection = async () => {
    const ids = selection.map(({ id }) => id)
    if (ids.length === 0) return
    if (!(await confirm({ ...deletion, title: `선택한 ${ids.length}개를 정말 삭제할까요?` }))) return
    setIsDeleting(true)
    setProblem(null)
    await attempt(async () => {
      await desktop.historyDeleteMany(ids)
      entriesDeleted(ids)
      setTicked(new Set())
      await load()
    })
    setIsDeleting(false)
  }
  const toggle = (id: string) => setTicked((before) => before.symmetricDifference(new Set([id])))

  return (
    <section className={page.page}>
      <header className={page.head}>
        <div>
          <PageTitle>내 결과물</PageTitle>
          <Paragraph>
            진행 중인 작업과 완성된 CapCut 파일을 모아 보여줘요. 진행 중 카드를 누르면 편집 화면에서 이어서 작업할 수
            있어요.
          </Paragraph>
        </div>
        <Button kind="accent" icon={iconPaths.add} onClick={onStartNew}>
          새로 만들기
        </Button>
      </header>
      {problem && (
        <p className={page.problem} role="alert">
          {problem}
        </p>
      )}
      {entries && entries.length > 0 && (
        <div className={styles.selection}>
          <label>
            <input
              type="checkbox"
              checked={selection.length === entries.length}
              ref={(box) => {
                if (box) box.indeterminate = selection.length > 0 && selection.length < entries.length
              }}
              onChange={() => setTicked(new Set(selection.length > 0 ? [] : entries.map(({ id }) => id)))}
            />
            모두 선택
          </label>
          <span>{`${selection.length}개 선택됨`}</span>
          <Button
            kind="accent"
            size="sm"
            icon={iconPaths.trash}
            disabled={selection.length === 0 || isDeleting}
            onClick={() => void removeSelection()}
          >
            {isDeleting ? '삭제 중…' : '선택 삭제'}
          </Button>
        </div>
      )}
      {entries === null && !problem && <p className={page.loading}>불러오는 중…</p>}
      {entries?.length === 0 && <HistoryEmptyState />}
      {entries?.map((entry) => (
        <HistoryCard
          key={entry.id}
          entry={entry}
          isTicked={ticked.has(entry.id)}
          isOpening={openingId === entry.id}
          onToggle={() => toggle(entry.id)}
          onReopen={() => void reopen(entry)}
          onDelete={() => void remove(entry)}
        />
      ))}
    </section>
  )
}

function HistoryEmptyState() {
  return (
    <div className={styles.empty}>
      <span aria-hidden="true">✨</span>
      <b>아직 만든 결과물이 없어요</b>
      <p>
        새로 만들기 탭에서 첫 번째 쇼츠를 만들어보세요.
        <br />
        완성되면 여기에 자동으로 쌓여요.
      </p>
    </div>
  )
}
