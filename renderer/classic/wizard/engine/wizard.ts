import { endAll } from '../../../../common/end-all.ts'
import { patchStore } from '../../../../common/store.ts'
import { readSavedKey } from '../../../api-keys/legacy-key.ts'
import { keepText, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { ignoreFailure } from '../../../kit/service/desktop-context.ts'
import { storeRefused } from './history-record.ts'
import {
  abandonWork,
  giveUpWork,
  letGo,
  linkPlace,
  newWizardContext,
  showWork,
  stopRuns,
  type WizardContext,
  type WizardParts,
} from './wizard-context.ts'
import { isWorking, type ProduceState, type WizardRecord } from './wizard-record.ts'

/** Where earlier versions kept the key, in plain text. */
const legacyGeminiKeyStorageKey = 'kestrelby.geminiApiKey'

const fallbackTemplate = {
  id: 'tiki_taka',
  label: '티키타카',
  description: 'AI 내레이션 ↔ 원본 대사 교차 (fallback)',
  slots: [],
}

const previewSecond = 3

/** One wizard, from the moment it shows until it is taken away. */
export interface Wizard {
  readonly context: WizardContext
  /** Ends what belongs to the screen. What was typed is written; what runs may finish. */
  readonly leave: () => void
}

export function openWizard(parts: WizardParts): Wizard {
  const context = newWizardContext(parts)
  const { store } = context
  void loadChoices(context)
  void readGeminiKey(context)
  storeRefused(context)
  const leavers = [followFrame(context), keepLink(context)]
  return {
    context,
    leave: () => {
      endAll(leavers)
      letGo(context)
      context.screen.isGone = true
      store.reset()
    },
  }
}

/** A link that nothing has been made of yet is there again in the next wizard. */
function keepLink({ store }: WizardContext): () => void {
  let kept = unfinishedText(linkPlace)
  patchStore(store, { sourceUrl: kept })
  let made = ''
  return store.subscribe(() => {
    const { sourceUrl, produce } = store.get()
    const isOpen = produce.kind === 'idle' || produce.kind === 'error'
    if (!isOpen && !isWorking({ produce })) made = sourceUrl
    const link = isOpen && sourceUrl !== made ? sourceUrl : ''
    // Older work that failed may have given its link back meanwhile.
    if (link === kept) return
    kept = link
    keepText(linkPlace, link)
  })
}

async function loadChoices({ store, bridge }: WizardContext): Promise<void> {
  const loadTemplates = async () => {
    const templates = await bridge.templatesList().catch(() => [fallbackTemplate])
    const [first] = templates
    if (!first) return
    const { templateId } = store.get()
    patchStore(store, { templates, templateId: templates.some(({ id }) => id === templateId) ? templateId : first.id })
  }
  const loadPresets = async () => {
    const { presets } = await bridge.modeCListPresets()
    if (presets.length > 0) patchStore(store, { presets })
  }
  await Promise.allSettled([loadTemplates(), loadPresets()])
}

/** Also after the settings were open, where it may have been changed. */
export async function readGeminiKey({ store, bridge }: WizardContext): Promise<void> {
  try {
    const geminiKey = await readSavedKey(bridge, {
      legacyEntry: legacyGeminiKeyStorageKey,
      savedKind: 'gemini',
      read: () => bridge.getGeminiApiKey(),
      store: (key) => bridge.setGeminiApiKey(key),
    })
    // The one that the office's staff shares serves too.
    patchStore(store, { geminiKey: geminiKey || ((await bridge.getLongformGeminiKey()) ?? '') })
  } catch {
    // The screens say that there is no key.
  } finally {
    patchStore(store, { isKeyRead: true })
  }
}

/** The stop button of whatever is under way. */
export function stopCurrentJob(context: WizardContext): void {
  const { store } = context
  const { produce, cancelling } = store.get()
  if (cancelling) return
  if (produce.kind === 'analyzing' && produce.mode === 'C') {
    giveUpWork(context)
    showWork(context, { kind: 'idle' }, { step: 1 })
    return
  }
  patchStore(store, { cancelling: true })
  stopRuns(context)
}

/** The next link is pasted into an empty field: into the one before it would make neither. */
export function startOver(context: WizardContext): void {
  abandonWork(context)
  showWork(context, { kind: 'idle' }, { step: 0, progress: null, referenceUrl: '', sourceUrl: '' })
}

const hasFrame = (produce: ProduceState) =>
  produce.kind === 'modeCRemakeExtracted' || produce.kind === 'modeCRemakeConfirmed' ? produce.url : null

/** Keeps a picture of the remade short at hand. */
function followFrame({ store, bridge }: WizardContext): () => void {
  let asked: string | null = null
  let seen: ProduceState | null = null
  const ask = async ({ produce }: WizardRecord) => {
    const url = produce === seen ? null : hasFrame(produce)
    seen = produce
    if (url === null || url === asked) return
    asked = url
    patchStore(store, { framePreview: null })
    try {
      const { mime_type, image_b64 } = await bridge.modeCRemakeExtractFrame({ url, time_sec: previewSecond })
      if (asked === url) patchStore(store, { framePreview: { url, dataUrl: `data:${mime_type};base64,${image_b64}` } })
    } catch {
      // The frame is decorated without it; the next change asks again.
      if (asked === url) asked = null
    }
  }
  return store.subscribe(() => ignoreFailure(ask(store.get())))
}
