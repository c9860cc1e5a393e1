/*
 * Runs a census on a timer or on request and turns its differences into log lines. Each run reads
 * the stored record, takes a new census with it, compares the two, logs, and then stores the new
 * one as the base for the next run. That replacement is what makes a loss appear in the log once
 * rather than at every run. Calls that overlap share one run, and errors end in the log.
 */
import { messageOf } from '../../../common/error-message.ts'
import { SingleFlight, type Timer, type Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import { readJsonFile } from '../../files/json-read.ts'
import type { JsonStore } from '../../files/json-store.ts'
import type { SystemId } from '../../platform/platform.ts'
import { type CensusDiff, diffCensus, hasLoss } from './census-changes.ts'
import { type CensusOccasion, parseCensus, type WorkspaceCensus } from './census-record.ts'
import { takeCensus } from './take-census.ts'

export interface WorkspaceCensusParts {
  readonly file: string
  readonly system: SystemId
  readonly timers: Timers
  readonly json: Pick<JsonStore, 'writeJsonFile'>
  readonly log: Pick<Logger, 'info'>
  /**
   * Called anew for each census, so a changed list of roots takes effect at the next run.
   */
  readonly roots: () => readonly string[]
}

/**
 * The same limit holds for reading the record and for writing it.
 */
const maxBytes = 2 * 1024 * 1024
const firstDelayMs = 60_000
const periodMs = 30 * 60_000
/**
 * Bounds the items in one log line, and also the project names within one item.
 */
const itemsLogged = 20

/**
 * Counts from time to time what lies in the work folders and writes to the log what has gone since: when work is missing,
 * the log tells when and where it went. Changes nothing in the work folders.
 */
export class WorkspaceCensusTaker {
  readonly #parts: WorkspaceCensusParts
  readonly #flight = new SingleFlight<CensusDiff | null>()
  #timers: readonly Timer[] = []
  /**
   * Never reset, so a write that keeps failing is logged once in the life of this object.
   */
  #toldOfFailedWrite = false

  constructor(parts: WorkspaceCensusParts) {
    this.#parts = parts
  }

  start(): void {
    // A filled list means started; a second call would otherwise double the timers.
    if (this.#timers.length > 0) return
    const { timers } = this.#parts
    this.#timers = [
      timers.after(firstDelayMs, () => void this.run('start')),
      timers.every(periodMs, () => void this.run('periodic')),
    ]
  }

  stop(): void {
    // Cancels the timers only; a census already under way runs to its end.
    for (const timer of this.#timers) timer.cancel()
    // Emptying the list allows a later start.
    this.#timers = []
  }

  /** What has changed since the last census; null when there was none to compare with, or when this one failed. */
  run(on: CensusOccasion): Promise<CensusDiff | null> {
    return this.#flight.run(async () => {
      try {
        // The await brings a rejection into this catch. The timer callbacks drop the promise, so
        // nobody else would handle it.
        return await this.#run(on)
      } catch (error) {
        this.#log('세다 실패', { message: messageOf(error) })
        return null
      }
    })
  }

  async #run(on: CensusOccasion): Promise<CensusDiff | null> {
    const { file, roots, system, json } = this.#parts
    const read = await readJsonFile(file, { maxBytes })
    const previous = read.kind === 'ok' ? parseCensus(read.value) : null
    // A missing file is the normal first run and passes without a message. Any other way of having
    // no usable record is logged, including a file that reads well but holds no valid census.
    if (previous === null && read.kind !== 'missing') {
      this.#log('지난 기록을 못 읽어 새로 센다', { kind: read.kind })
    }
    // The previous census goes in as well, because roots that don't answer take their findings
    // from it.
    const census = await takeCensus(roots(), previous, on, this.#parts)
    // Stays null without a previous census, which keeps a first run apart from one that found no
    // change.
    const diff = previous && diffCensus(previous, census, system)
    this.#logCensus(census, previous, diff)
    // A record that could not be read now may be fine.
    if (read.kind === 'io_error') return diff
    // Comes after the comparison and the logging, since it replaces the record that they rest on.
    const written = await json.writeJsonFile(file, () => census, { maxBytes })
    if (!written.ok && !this.#toldOfFailedWrite) {
      this.#toldOfFailedWrite = true
      this.#log('기록을 못 적음', { code: written.code })
    }
    return diff
  }

  #logCensus(census: WorkspaceCensus, previous: WorkspaceCensus | null, diff: CensusDiff | null): void {
    // A census at the start is logged even without changes; a periodic one only when something was
    // lost.
    if (census.on === 'periodic' && !(diff && hasLoss(diff))) return
    // Roots that did not answer carry old findings, which must not pass for present ones in the
    // member counts.
    const reachable = census.roots.filter(({ status }) => status === 'ok')
    // Members of the same name in different roots fall into one group, so two projects in one root
    // and one in another are logged as 3.
    const byMember = Map.groupBy(
      reachable.flatMap(({ projects }) => projects),
      ({ m }) => m,
    )
    // Only roots of status unknown count as unreachable; a missing one shows up through the losses
    // instead.
    this.#log('작업 폴더', {
      on: census.on,
      since: previous && isoTime(previous.at),
      prevOn: previous?.on ?? null,
      members: [...byMember].map(([member, projects]) => `${member}:${projects.length}`),
      unreachable: census.roots.filter(({ status }) => status === 'unknown').length,
      ...(diff && { added: diff.added }),
    })
    if (!diff) return

    // Findings carried over count too. The root is named only when more than one holds projects,
    // since otherwise the member alone tells the place.
    const severalRoots = census.roots.filter(({ projects }) => projects.length > 0).length > 1
    const place = ({ root, member }: { readonly root: string; readonly member: string }) => ({
      ...(severalRoots && { root }),
      member,
    })
    this.#logLosses(
      '작업 폴더 자리가 안 보여요',
      diff.rootsLost.map(({ root, projects, since }) => ({ root, projects, since: isoTime(since) })),
    )
    this.#logLosses(
      '담당자 폴더째 사라짐',
      diff.membersGone.map((gone) => ({ ...place(gone), projects: gone.projects, since: isoTime(gone.since) })),
    )
    // The count covers every lost name while the list is cut: 25 lost projects give count 25 and
    // 20 names.
    this.#logLosses(
      '사라진 프로젝트',
      diff.gone.map(({ names, since, ...gone }) => ({
        ...place(gone),
        count: names.length,
        names: names.slice(0, itemsLogged),
        since: isoTime(since),
      })),
    )
    // The pairs are flattened to text: [4, 3] becomes "4→3" and ["srt", 1] becomes "srt:1".
    this.#logLosses(
      '파일이 줄어든 프로젝트',
      diff.shrunk.map(({ name, files, lost, appTouched, since, ...shrunk }) => ({
        ...place(shrunk),
        name,
        files: files.join('→'),
        lost: lost.map((pair) => pair.join(':')),
        appTouched,
        since: isoTime(since),
      })),
    )
  }

  #logLosses(message: string, items: readonly object[]): void {
    // A kind of loss with no items gets no line at all.
    if (items.length > 0) this.#log(message, { items: items.slice(0, itemsLogged) })
  }

  #log(message: string, data: object): void {
    this.#parts.log.info('main', `[census] ${message}`, data)
  }
}

const isoTime = (time: number) => new Date(time).toISOString()
