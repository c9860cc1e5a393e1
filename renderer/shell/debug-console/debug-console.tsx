/*
 * Keeps a running tail of the desktop's log and shows it in a panel opened by a shortcut or a
 * function on the window. The outer component owns the tail and feeds it from the moment it
 * mounts; the panel exists only while open and reads the tail as an external store. Closing the
 * panel therefore loses its filter, search and scroll setting, but neither the entries nor the
 * pause. Copying takes the filtered lines, while saving takes the whole tail.
 */
import { type ComponentProps, useEffect, useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react'
import { classNames } from '../../kit/class-names.ts'
import { copyText } from '../../kit/clipboard.ts'
import { aboveDialogs } from '../../kit/dialogs/modal-stack.ts'
import { useFlashText } from '../../kit/notices/flash-text.ts'
import { ignoreFailure, useDesktop } from '../../kit/service/desktop-context.ts'
import { saveAppReport } from '../app-report.ts'
import styles from './debug-console.module.css'
import { DebugEntryRow } from './debug-entry-row.tsx'
import { LogTail } from './log-tail.ts'
import { debugLogLine, filterEntries, type LevelFilter, timeZoneLabel } from './log-text.ts'

declare global {
  interface Window {
    openKestrelbyDebug?: () => void
  }
}

const labelLifeMs = 3_000

/** The hidden log viewer. It collects from the start, and costs nothing to draw until it is opened. */
export function DebugConsole() {
  const desktop = useDesktop()
  const [open, setOpen] = useState(false)
  // Made once and kept for the component's life. The tail gets requestAnimationFrame as its way to
  // schedule work, so it is tied to the drawing of the page.
  const [tail] = useState(() => new LogTail((run) => requestAnimationFrame(run)))

  useEffect(() => {
    let mounted = true
    // Subscribing comes before asking for the recent entries, so that what is logged while the
    // answer is under way isn't missed.
    const endSubscription = desktop.onDebugLog((entry) => tail.push(entry))
    const adoptRecent = async () => {
      const recent = await desktop.getRecentDebugLogs()
      // The answer can come after unmounting, and by then it must not be put into the tail.
      if (mounted) tail.adopt(recent)
    }
    ignoreFailure(adoptRecent())
    return () => {
      mounted = false
      endSubscription()
    }
  }, [desktop, tail])

  useEffect(() => {
    const toggle = () => setOpen((shown) => !shown)
    const onKeyDown = (event: KeyboardEvent) => {
      // The code names the physical key, so the shortcut works under a Korean or other layout,
      // where the typed character would differ.
      if (!(event.ctrlKey || event.metaKey) || !event.shiftKey || event.code !== 'KeyD') return
      // Also done for repeats, so that holding the keys doesn't set off the browser's own
      // shortcut; the toggle below runs for the first press alone.
      event.preventDefault()
      if (!event.repeat) toggle()
    }
    window.addEventListener('keydown', onKeyDown)
    // Toggles like the shortcut does, so calling it a second time closes the panel. It is removed
    // again on unmounting.
    window.openKestrelbyDebug = toggle
    return () => {
      window.removeEventListener('keydown', onKeyDown)
      delete window.openKestrelbyDebug
    }
  }, [])

  return open && <ConsolePanel tail={tail} onClose={() => setOpen(false)} />
}

function ConsolePanel({ tail, onClose }: { readonly tail: LogTail; readonly onClose: () => void }) {
  const desktop = useDesktop()
  const entries = useSyncExternalStore(tail.subscribe, tail.read)
  // Begins with the tail's own value, because a pause set before the panel was last closed is
  // still in force.
  const [paused, setPaused] = useState(tail.paused)
  const [level, setLevel] = useState<LevelFilter>('all')
  const [search, setSearch] = useState('')
  const [autoScroll, setAutoScroll] = useState(true)
  const [saveLabel, saveFlash] = useFlashText()
  const [reportLabel, reportFlash] = useFlashText()
  const [zone] = useState(() => timeZoneLabel(new Date()))
  // Filtering is repeated only when entries, level or search change, not when a button's label
  // flashes.
  const shown = useMemo(() => filterEntries(entries, level, search), [entries, level, search])
  const list = useRef<HTMLUListElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: follows every change of the list
  useLayoutEffect(() => {
    // Runs before the browser paints, so new lines don't first appear below the edge. There is no
    // list element while nothing matches, hence the check.
    if (autoScroll && list.current) list.current.scrollTop = list.current.scrollHeight
  }, [shown, autoScroll])

  const togglePause = () => {
    // The tail's flag is what counts; the state merely mirrors it, since changing a plain property
    // wouldn't redraw the button.
    tail.paused = !tail.paused
    setPaused(tail.paused)
  }

  const save = async () => {
    try {
      // Takes the unfiltered entries, so a search left in the field doesn't thin out the file. If
      // nothing was saved, though nothing failed either, the label stays as it was.
      const { saved } = await desktop.saveDebugLog(entries.map(debugLogLine).join('\n'))
      if (saved) saveFlash.flash('저장했어요', labelLifeMs)
    } catch {
      saveFlash.flash('저장 못 함', labelLifeMs)
    }
  }

  const report = async () => {
    const outcome = await saveAppReport(desktop)
    // Null means the user changed their mind, and the button then says nothing. Failures need no
    // catch here, as they come back as an outcome.
    if (outcome) reportFlash.flash(outcome.ok ? '저장했어요' : '저장 못 함', labelLifeMs)
  }

  const clear = async () => {
    // The desktop's log goes first: if that fails, the tail keeps its lines and the panel goes on
    // showing them.
    await desktop.clearDebugLogs()
    tail.clear()
  }

  return (
    <section className={styles.console} aria-label="debug console" {...aboveDialogs}>
      <header className={styles.header}>
        <h2 className={styles.title}>debug console</h2>
        <span className={styles.faint}>{`${shown.length}/${entries.length} lines`}</span>
        <span
          className={styles.faint}
          title="로그 시각은 이 PC 의 시간대로 표시됩니다. copy 텍스트에는 오프셋이 함께 붙습니다."
        >
          {zone}
        </span>
        <select
          className={styles.control}
          title="level filter"
          value={level}
          onChange={(event) => setLevel(levelFilterOf(event.target.value))}
        >
          <option value="all">all</option>
          <option value="warn+">warn+</option>
          <option value="error">error only</option>
        </select>
        <input
          className={classNames(styles.control, styles.search)}
          placeholder="search…"
          aria-label="search"
          value={search}
          onChange={(event) => setSearch(event.target.value)}
        />
        <label className={styles.check}>
          <input type="checkbox" checked={autoScroll} onChange={(event) => setAutoScroll(event.target.checked)} />
          auto-scroll
        </label>
        <div className={styles.buttons}>
          <Control onClick={togglePause}>{paused ? '▶ resume' : '❚❚ pause'}</Control>
          <Control onClick={() => ignoreFailure(copyText(shown.map(debugLogLine).join('\n')))}>copy</Control>
          <Control
            title="로그 전부를 텍스트 파일로 저장해요(앱 버전·OS 가 머리에 붙어요). 지원 요청엔 이 파일을 보내 주세요."
            onClick={save}
          >
            {saveLabel ?? '파일로 저장'}
          </Control>
          <Control
            title="가린 환경 정보·앱 로그를 글 파일 한 장으로 저장해요. 카톡·메일로 보내 주세요."
            onClick={report}
          >
            {reportLabel ?? '앱 오류 보내기'}
          </Control>
          <Control onClick={() => ignoreFailure(clear())}>clear</Control>
          <Control title="close (Cmd/Ctrl+Shift+D)" onClick={onClose}>
            close
          </Control>
        </div>
      </header>
      {shown.length === 0 ? (
        <p className={styles.empty}>(no entries match — try clearing the filter)</p>
      ) : (
        <ul ref={list} className={styles.list}>
          {shown.map((entry) => (
            <DebugEntryRow key={entry.seq} entry={entry} />
          ))}
        </ul>
      )}
    </section>
  )
}

function Control(props: ComponentProps<'button'>) {
  // The props come last, so a className given by a caller would replace the one set here, not add
  // to it.
  return <button type="button" className={styles.control} {...props} />
}

/**
 * Narrows the select's plain string to the filter type without a cast; a value it doesn't know
 * falls back to showing everything.
 */
function levelFilterOf(value: string): LevelFilter {
  return value === 'warn+' || value === 'error' ? value : 'all'
}
