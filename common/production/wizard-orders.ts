import { recordOf } from '../json-fields.ts'
import { oneOf, type Reader, shape, text } from '../json-shape.ts'
import type { CutDraftsRequest, CutsRequest } from './cut-analysis.ts'
import type { RemakeExportRequest } from './remake-export.ts'
import type { RetellingRequest, VariantDraftsRequest } from './remake-variants.ts'

/** A request that nothing here reads: it is sent to the service process as it was. */
const sent =
  <Request extends object>(): Reader<Request> =>
  (value) =>
    recordOf(value) as unknown as Request

type Requested<Request> = { readonly request: Request }
const requested = <Request extends object>() => shape<Requested<Request>>({ request: sent<Request>() })

/** Work on an entry of the history; empty where the disk had refused to make one. */
type OnEntry<Request> = Requested<Request> & { readonly entry: string }
const onEntry = <Request extends object>() => shape<OnEntry<Request>>({ request: sent<Request>(), entry: text })

/** Drafts for CapCut, out of the film that the link leads to. */
type Drafts<Request> = OnEntry<Request> & { readonly link: string }
const drafts = <Request extends object>() =>
  shape<Drafts<Request>>({ request: sent<Request>(), entry: text, link: text })

type EditorExport = Requested<RemakeExportRequest> & { readonly target: 'install' | 'premiere' }
type AskAi<Request> = Request & { readonly gemini_api_key: string }

/** What the shorts wizard orders, by what becomes of it. */
export const wizardOrderFacts = {
  /** A viral short is read, to be made anew. */
  wizardExtract: requested<AskAi<{ readonly url: string; readonly style_id: string }>>(),
  wizardCuts: requested<CutsRequest>(),
  /** Which work a short is from. */
  wizardSource: requested<AskAi<{ readonly url: string; readonly script: string }>>(),
  wizardScripts: onEntry<AskAi<{ readonly style_id: string; readonly raw_extract: string }>>(),
  wizardCutDrafts: drafts<CutDraftsRequest>(),
  wizardVariantDrafts: drafts<VariantDraftsRequest>(),
  wizardRemakeDraft: onEntry<RemakeExportRequest>(),
  /** The remake goes into an editor, which leaves nothing in the history. */
  wizardExport: shape<EditorExport>({ request: sent<RemakeExportRequest>(), target: oneOf('install', 'premiere') }),
  /** Subtitles are told anew, or in Japanese. */
  wizardRetelling: requested<RetellingRequest>(),
} satisfies Readonly<Record<string, Reader<object>>>

export type WizardOrderKind = keyof typeof wizardOrderFacts
