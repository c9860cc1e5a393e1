import type { RunnerProgress } from '../../../../common/app/progress-event.ts'
import { orderToken } from '../../../../common/app/run-token.ts'
import type { ToolReply } from '../../../../common/assistant/app-tools.ts'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import { twoDigits } from '../../../../common/local-time-stamps.ts'
import type { LongformSourceResult } from '../../../../common/longform/job-records.ts'
import { type LongformProfile, longformProfileOf } from '../../../../common/longform/longform-profile.ts'
import type { EditorKind } from '../../../../common/projects/longform-state.ts'
import { sleep } from '../../../../common/races.ts'
import { profileVoiceProvider } from '../../../../common/speech/voice-provider.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { longformExecuteArgs, missingFilesMessage } from '../../../longform/making/execute-args.ts'
import { longformNarrationSpeed } from '../../../voice/catalogue/narrator-voices.ts'
import { favoriteSpeedOr } from '../../../voice/favorites/favorite-speed.ts'
import { editorLabel } from '../presets/preset-texts.ts'
import type { ProductionPreset } from '../presets/production-preset.ts'
import { type AppToolsContext, refusal } from './app-tools-context.ts'
import { type ProductionStep, productionEnd, productionProgressNote, productionStore } from './production.ts'
import type { ProductionFields } from './tool-arguments.ts'

export type MakeVideoOutcome =
  | {
      readonly ok: true
      readonly draftName: string
      readonly draftPath: string
      readonly editor: EditorKind
      readonly warnings: readonly string[]
    }
  | { readonly ok: false; readonly reason: string }

const refuse = (reason: string): MakeVideoOutcome => ({ ok: false, reason })
const stoppedText = '영상 만들기를 멈췄어요.'
const cancelEveryMs = 1_000

/** An order for a video: the agent's call, and the conversation's folder with its script. */
interface VideoOrder {
  readonly callId: string
  readonly folder: string
  /** For this video only. */
  readonly fields: ProductionFields
  readonly preset: ProductionPreset | null
}

/** Makes the video of a conversation's script with the longform PD's voice. Only one is made at a time. */
export async function makeVideoFromThread(context: AppToolsContext, order: VideoOrder): Promise<MakeVideoOutcome> {
  const { folder } = order
  if (!folder) return refuse('이 대화의 작업 폴더를 모르겠어요.')
  const hindrance = await begin(order)
  if (hindrance) return refuse(hindrance)
  const edition = context.editionOf(folder)
  const unfollow = context.bridge.onProgress(noteProgress)
  try {
    return await produce(context, order, edition)
  } catch (error) {
    const { text, aborted } = taskErrorText(error)
    return refuse(aborted || isStopped() ? stoppedText : `영상으로 만들다 막혔어요 — ${text}`)
  } finally {
    unfollow()
    productionStore.reset()
  }
}

/** Orders that begin as soon as a stopped one has ended, by their call. */
const waiting = new Set<string>()

/**
 * Begins the production, once a stopped one has ended: a download can't be cut off, and what it brings serves the next
 * order. Returns why it doesn't begin.
 */
async function begin({ folder, callId }: VideoOrder): Promise<string | null> {
  for (let running = productionStore.get(); running; running = productionStore.get()) {
    if (!running.stopped) {
      return running.folder === folder
        ? '이 대화에서 이미 영상을 만드는 중이에요.'
        : '다른 대화에서 영상을 만드는 중이에요 — 끝난 뒤 다시 해 주세요.'
    }
    waiting.add(callId)
    if (running.folder === folder) enter(running.step, '방금 멈춘 일이 끝나는 대로 이어서 만들어요…')
    await productionEnd()
    if (!waiting.delete(callId)) return stoppedText
  }
  // At once: others may have waited for the same end.
  const note = '준비 중 — 작업 폴더를 점검하고 있어요.'
  productionStore.set({ folder, callId, step: 'prepare', note, stopped: false })
  return null
}

async function produce(
  context: AppToolsContext,
  order: VideoOrder,
  edition: AssistantEdition | null,
): Promise<MakeVideoOutcome> {
  const { bridge } = context
  const { folder: dir } = order
  const stored = longformProfileOf(await bridge.getLongformProfile('marlo'))
  if (!stored) {
    return refuse(
      '먼저 「롱폼 해외반응」 탭 녹음실에서 목소리(TTS)를 한 번 정해 주세요 — Pobbin가 그 목소리로 영상을 만들어요.',
    )
  }
  const profile = profileFor(stored, order)

  let probe = await bridge.longformProbe({ dir })
  const unwritten = probe.missing.filter((name) => !isSourceVideo(name))
  if (unwritten.length > 0) return refuse(`대본이 아직 다 안 됐어요 (빠진 것: ${unwritten.join(', ')}).`)
  if (isStopped()) return refuse(stoppedText)

  const warnings: string[] = []
  if (!probe.ok && probe.missing.some(isSourceVideo)) {
    enter('fetch', '원본 영상을 받고 있어요 — 수백 MB라 몇 분 걸려요.')
    warnings.push(...sourceLengthWarning(await bridge.longformFetchSource({ dir })))
    probe = await bridge.longformProbe({ dir })
  }
  if (isStopped()) return refuse(`${stoppedText} 받은 원본은 작업 폴더에 남아 있어요.`)
  const missing = missingFilesMessage(probe)
  if (missing) return refuse(missing)
  if (probe.capcutRunning) {
    return refuse('캡컷이 켜져 있어요 — 초안을 덮어쓰지 않게 캡컷을 먼저 닫고 다시 해 주세요.')
  }

  enter('execute', '목소리 입히고 조립해서 캡컷 초안을 만드는 중이에요 — 몇 분 걸려요.')
  const provider = profileVoiceProvider(profile)
  const ttsSpeed = favoriteSpeedOr(provider, profile.voiceId.trim(), longformNarrationSpeed)
  const result = await bridge.longformExecute({
    ...longformExecuteArgs({ dir, probe, profile, ttsSpeed }),
    // The service stops it by the call's id when this page is gone.
    run_token: orderToken(order.callId),
  })
  const { draftName, draftPath, editor } = result
  warnings.push(...dropNonKoreanCaptionWarning(result.warnings, edition))
  return { ok: true, draftName, draftPath, editor, warnings }
}

const isSourceVideo = (missing: string) => missing.includes('원본')

/** What the agent gives counts for this video; blanks leave it to the preset, then to the PD's own profile. */
function profileFor(stored: LongformProfile, { fields, preset }: VideoOrder): LongformProfile {
  const chosen = (field: 'channelName' | 'personaName' | 'contactEmail') =>
    fields[field] || preset?.[field].trim() || stored[field]
  return {
    ...stored,
    channelName: chosen('channelName'),
    personaName: chosen('personaName'),
    contactEmail: chosen('contactEmail'),
    editor: fields.editor ?? preset?.editor ?? stored.editor ?? null,
  }
}

// —— The production under way ———————————————————————————————————————————————————————————————————————————————————————

const isStopped = () => productionStore.get()?.stopped === true

function enter(step: ProductionStep, note: string): void {
  productionStore.update((production) => production && { ...production, step, note })
}

function noteProgress(news: RunnerProgress): void {
  productionStore.update((production) => {
    if (!production || production.stopped) return production
    const note = productionProgressNote(production, news)
    return note === null || note === production.note ? production : { ...production, note }
  })
}

const stoppingNotes: Readonly<Record<ProductionStep, string>> = {
  prepare: '곧 멈춰요…',
  fetch: '원본 받기가 끝나면 멈춰요…',
  execute: '멈추는 중이에요…',
}

/** The agent no longer waits for the video that it ordered by that call. */
export function withdrawOrder(context: AppToolsContext, callId: string): void {
  waiting.delete(callId)
  if (productionStore.get()?.callId === callId) void stopProduction(context)
}

/** Holds in every step. The assembly may still wait for an earlier one to end, so it is told until it has ended itself. */
async function stopProduction({ bridge, timers }: AppToolsContext): Promise<void> {
  const production = productionStore.get()
  if (!production || production.stopped) return
  const { step, callId } = production
  productionStore.set({ ...production, stopped: true, note: stoppingNotes[step] })
  if (step !== 'execute') return
  while (productionStore.get()?.callId === callId) {
    await bridge.runnerCancel(callId).catch(() => undefined)
    await sleep(cancelEveryMs, timers)
  }
}

// —— What the agent hears ———————————————————————————————————————————————————————————————————————————————————————————

export function makeVideoReply(outcome: MakeVideoOutcome): ToolReply {
  if (!outcome.ok) return refusal(outcome.reason)
  const { draftName, draftPath, editor, warnings } = outcome
  const lines = [
    `${editorLabel(editor)} 완성 — 이름 「${draftName}」`,
    `위치: ${draftPath}`,
    ...(editor === 'capcut' ? ['캡컷을 열면 초안 목록에 이 이름으로 있어요.'] : []),
    ...(warnings.length > 0 ? ['확인할 것:', ...warnings.map((warning) => `- ${warning}`)] : []),
  ]
  return { text: lines.join('\n') }
}

function sourceLengthWarning(source: LongformSourceResult): readonly string[] {
  if (source.matches !== false && source.durationMatches !== false) return []
  const [got, expected] = [source.durationSec, source.expectedDurationSec].map(minutesText)
  return [
    `⚠ 받은 원본 길이(${got})가 meta.json 의 영상 길이(${expected})와 달라요 — 대본과 다른 영상이면 육성 자리가 어긋나요. 캡컷에서 확인해 주세요.`,
  ]
}

function minutesText(seconds: number | undefined): string {
  if (seconds === undefined) return '?'
  const whole = Math.round(seconds)
  return `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`
}

/** Editions of other countries are meant to have captions of other languages. */
function dropNonKoreanCaptionWarning(warnings: readonly string[], edition: AssistantEdition | null): readonly string[] {
  const isForeign = edition !== null && edition !== 'korea'
  return warnings.filter((warning) => warning.trim() && !(isForeign && nonKoreanCaptions.test(warning)))
}

const nonKoreanCaptions = /육성 자막 \d+곳이 한국어가 아니에요/
