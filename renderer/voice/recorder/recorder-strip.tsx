import { type ReactNode, useEffect, useState } from 'react'
import { Button } from '../../kit/button.tsx'
import { classNames } from '../../kit/class-names.ts'
import { pageTimers } from '../../kit/page-timers.ts'
import styles from './recorder-strip.module.css'

interface RecorderStripProps {
  readonly speed: number
  /** The voice, to hear and to change. */
  readonly voice: ReactNode
  readonly text: string
  readonly onText: (text: string) => void
  readonly onRecord: () => void
  readonly recording: Recording
  /** Where the files go. */
  readonly folder: string | null
  readonly onFolder: () => void
}

export interface Recording {
  /** When the run under way began; null while there is none. */
  readonly startedAt: number | null
  /** How long the last run took. */
  readonly tookMs: number
  /** How many files the last run wrote. */
  readonly done: number | null
  readonly error: string | null
  readonly note: string | null
}

/** The lines as they are spoken: one for each that says something. */
export const spokenLines = (text: string): readonly string[] =>
  text
    .normalize('NFC')
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter((line) => line !== '')

/** "00:07.3" */
function formatClockMs(milliseconds: number): string {
  // Counted in whole tenths: fractions of a second lose one now and then.
  const tenths = Math.floor(Math.max(0, milliseconds) / 100)
  const minutes = Math.floor(tenths / 600)
  return `${String(minutes).padStart(2, '0')}:${((tenths % 600) / 10).toFixed(1).padStart(4, '0')}`
}

const waveformBars = Array.from({ length: 96 }, (_, index) => ({
  index,
  height: Math.round((3 + Math.abs(Math.sin(0.37 * index)) * 22 + (index % 3)) * 10) / 10,
}))
const levelBars = [0, 1, 2, 3, 4, 5]

/** A small recorder under a finished video: a sentence in each line, a sound file for each sentence. */
export function RecorderStrip(props: RecorderStripProps) {
  const { speed, voice, text, onText, onRecord, recording, folder, onFolder } = props
  const { startedAt, tookMs, done, error, note } = recording
  const busy = startedAt !== null
  const elapsed = useElapsed(startedAt) ?? tookMs
  const count = spokenLines(text).length
  const canRecord = !busy && count > 0
  const [caption, hint] = busy
    ? ['만드는 중', '잠깐만요']
    : done === null
      ? ['음성 만들기', '줄마다 한 파일']
      : ['저장했어요', '또 적고 누르기']
  const gutter = Array.from({ length: Math.max(3, text.split('\n').length) }, (_, index) => index + 1)
  return (
    <section className={styles.strip}>
      <header className={styles.head}>
        <h3 className={styles.title}>🎙 추가 녹음</h3>
        <span className={styles.chip} title="이 목소리의 배속">{`${speed}×`}</span>
        <span className={classNames(styles.levels, busy && styles.lively)} aria-hidden="true">
          {levelBars.map((bar) => (
            <i key={bar} style={{ animationDelay: `${bar * 0.12}s` }} />
          ))}
        </span>
        <span className={styles.clock}>{formatClockMs(elapsed)}</span>
      </header>
      {voice}
      <div className={styles.desk}>
        <div className={styles.paper}>
          <span className={styles.gutter} aria-hidden="true">
            {gutter.map((line) => (
              <i key={line}>{line}</i>
            ))}
          </span>
          <textarea
            className={styles.text}
            rows={3}
            value={text}
            aria-label="녹음할 문장"
            placeholder={'한 줄에 한 문장씩 적어주세요\n예) 며칠 뒤 시험 결과가 우편으로 도착하는데'}
            onChange={(event) => onText(event.target.value)}
          />
        </div>
        <div className={styles.record}>
          <button
            type="button"
            className={classNames(styles.button, busy && styles.busy, !busy && done !== null && styles.done)}
            disabled={!canRecord}
            aria-label={caption}
            title={
              busy
                ? '만드는 중'
                : canRecord
                  ? '적은 줄을 이 목소리로 만들어요 — 줄마다 파일 하나'
                  : '먼저 문장을 적어 주세요'
            }
            onClick={onRecord}
          >
            <span />
          </button>
          <b>{caption}</b>
          <small>{hint}</small>
        </div>
      </div>
      <div className={classNames(styles.wave, busy && styles.lively, done !== null && styles.drawn)} aria-hidden="true">
        {waveformBars.map(({ index, height }) => (
          <i key={index} style={{ height: done !== null && !busy ? height : 3 }} />
        ))}
      </div>
      <footer className={styles.foot}>
        <p className={classNames(styles.status, error !== null && styles.failed)} role="status">
          {error !== null
            ? `녹음 실패: ${error}`
            : (note ??
              (done !== null && !busy
                ? `✓ ${done}개 저장했어요 · ${formatClockMs(elapsed)}`
                : busy
                  ? `만드는 중… ${count}줄을 읽고 있어요`
                  : '만들면 여기 파형이 차고, 파일은 폴더에 쌓여요.'))}
        </p>
        <Button look="tiny" title={folder ?? '녹음 파일이 쌓이는 폴더를 열어요'} onClick={onFolder}>
          📂 폴더 열기
        </Button>
      </footer>
    </section>
  )
}

/** How long the run under way has taken so far; null without one. */
function useElapsed(startedAt: number | null): number | null {
  const [now, setNow] = useState(0)
  useEffect(() => {
    if (startedAt === null) return
    const tick = () => setNow(pageTimers.now())
    tick()
    const timer = pageTimers.every(100, tick)
    return () => timer.cancel()
  }, [startedAt])
  return startedAt === null ? null : Math.max(0, now - startedAt)
}
