import { readShortReading, readShortWork } from '../issue/issue-orders.ts'
import { recordOf, textOrNull } from '../json-fields.ts'
import { flag, list, number, oneOf, orNull, type Reader, shape, text } from '../json-shape.ts'
import type { TeodinProduceRequest } from '../longform/job-records.ts'
import { readPieceFacts } from '../longform/piece-facts.ts'
import { plotOrderFacts } from '../plot/plot-orders.ts'
import { type ExportPayload, type ExportTarget, exportTargets } from '../production/export-progress.ts'
import { wizardOrderFacts } from '../production/wizard-orders.ts'
import type { RemakeWork, WorkFile } from '../projects/remake-state.ts'
import { indexingFacts } from '../search/indexing-orders.ts'
import { recordingOrderFacts } from '../speech/recording-orders.ts'

interface RemakeFacts {
  readonly url: string
  readonly work: RemakeWork | null
  readonly srtPath: string | null
  /** Up to the draft, without the user. */
  readonly isAlone: boolean
  /** The script lies in a project, where the user can go on with it. */
  readonly isStored: boolean
}

interface MatchFacts {
  /** Films to look in; none means the whole library. */
  readonly films: readonly WorkFile[]
  /** An earlier search has ended, with or without a match. */
  readonly isAgain: boolean
  /** Scripts are being written under the same order. */
  readonly isWriting: boolean
}

interface ReviewFacts {
  readonly request: TeodinProduceRequest
  /** As it was typed. */
  readonly referenceUrl: string
}

interface Cost {
  /** What a call has cost so far; it may grow. */
  readonly usd: number
  readonly of: 'script' | 'voices'
}

interface ExportFacts {
  readonly target: ExportTarget
  readonly payload: ExportPayload
}

const readFilm = shape<WorkFile>({ video_id: text, file_name: text, file_path: text })

/**
 * What a page needs to carry out an order from its beginning, by kind. A kind that no desk carries out doesn't compile in
 * the office's table.
 */
const orderFacts = {
  remake: shape<RemakeFacts>({
    url: text,
    work: orNull(shape<RemakeWork>({ title: text, fileCount: number, files: list(readFilm) })),
    srtPath: textOrNull,
    isAlone: flag,
    isStored: flag,
  }),
  match: shape<MatchFacts>({ films: list(readFilm), isAgain: flag, isWriting: flag }),
  /** Scripts, pictures and productions are made of what lies in the project. */
  scripts: shape<object>({}),
  pictures: shape<object>({}),
  production: shape<object>({}),
  export: shape<ExportFacts>({
    target: oneOf(...exportTargets),
    // As it was sent, for an export that is asked for again.
    payload: (value) => recordOf(value) as unknown as ExportPayload,
  }),
  review: shape<ReviewFacts>({
    // Nothing here reads it: it is sent to the service process as it was.
    request: (value) => recordOf(value) as unknown as TeodinProduceRequest,
    referenceUrl: text,
  }),
  vlogPiece: readPieceFacts,
  chatPiece: readPieceFacts,
  clipSource: shape<{ readonly url: string; readonly script: string }>({ url: text, script: text }),
  shortReading: readShortReading,
  shortWork: readShortWork,
  cost: shape<Cost>({ usd: number, of: oneOf('script', 'voices') }),
  ...plotOrderFacts,
  ...wizardOrderFacts,
  ...recordingOrderFacts,
  indexing: indexingFacts,
} satisfies Readonly<Record<string, Reader<object>>>

export type OrderKind = keyof typeof orderFacts

/** Something that the user has ordered, from then until a page has brought it to its end. */
export interface Order<Kind extends OrderKind = OrderKind> {
  /** The run tokens of its calls begin with it. */
  readonly id: string
  readonly kind: Kind
  /** The member whose order it is. */
  readonly member: string
  readonly startedAt: number
  readonly facts: ReturnType<(typeof orderFacts)[Kind]>
  /** The project that it is work on. A page that finds the order has to open it first. */
  readonly projectId?: string
}

/** An order that no page is carrying out. */
export interface LeftOrder<Kind extends OrderKind = OrderKind> {
  readonly order: Order<Kind>
  /** The application has ended since it was given. */
  readonly isCutOff: boolean
}

/** Null for what no version of the application has written. */
export function readOrder(value: unknown): Order | null {
  const { id, kind, member, startedAt, facts, projectId } = recordOf(value)
  if (typeof kind !== 'string' || !Object.hasOwn(orderFacts, kind) || !text(id)) return null
  const known = kind as OrderKind
  return {
    id: text(id),
    kind: known,
    member: text(member),
    startedAt: number(startedAt),
    facts: orderFacts[known](facts),
    ...(text(projectId) && { projectId: text(projectId) }),
  }
}
