import { groupedNumber } from '../../../common/number-text.ts'
import type { LocalVoiceModelStatus } from '../../../common/speech/voice-catalogue.ts'
import {
  formatModelSize,
  formatModelSpeed,
  localVoiceErrorText,
  localVoiceEtaText,
  mib,
  modelTotalBytes,
} from '../../voice/local-model/local-model-texts.ts'
import { statusFailureLimit } from './gate-rules.ts'

/** What the gate shows. */
export type GateView = { readonly kind: 'checking' } | GateProgress | GateError

export interface GateProgress {
  readonly kind: 'progress'
  readonly percent: number
  readonly amount: string
  readonly speed: string
  readonly eta: string | null
  readonly note: string | null
  readonly verifying: boolean
  readonly stalled: boolean
}

export interface GateError {
  readonly kind: 'error'
  readonly title: string
  readonly message: string
  /** What has come already and isn't lost. */
  readonly kept: string | null
  /** Besides trying again: begin from nothing, or go in without the free voice. */
  readonly secondary: 'reset' | 'enter' | null
  readonly detail: string | null
}

export interface GateViewFacts {
  readonly status: LocalVoiceModelStatus | null
  readonly statusFailures: number
  readonly starting: boolean
  readonly autoStartExhausted: boolean
  /** What had come before this download began. */
  readonly resumedFromBytes: number
}

export function localVoiceGateView(facts: GateViewFacts): GateView {
  const { status, starting } = facts
  const failed = facts.statusFailures >= statusFailureLimit
  if (!status) {
    if (!failed) return { kind: 'checking' }
    return {
      ...errorView(
        '앱을 준비하지 못했어요',
        '무료 목소리를 준비하는 구성 요소를 시작하지 못했어요. 다시 시도하거나 앱을 다시 켜 주세요. 급하면 무료 목소리 없이 먼저 들어갈 수 있어요.',
      ),
      secondary: 'enter',
    }
  }
  const kept = keptLine(status)
  if (failed) {
    return errorView(
      '받기가 멈췄어요',
      '무료 목소리를 받던 구성 요소가 멈췄어요. 다시 시도하거나 앱을 다시 켜 주세요.',
      kept,
    )
  }
  if (status.state === 'error' && !starting) {
    const { title, message } = localVoiceErrorText(status)
    const mayReset = !['disk_full', 'network', 'busy'].includes(status.error_kind ?? '')
    return {
      ...errorView(title, missingSpace(status) + message, kept),
      secondary: mayReset ? 'reset' : null,
      detail: status.error,
    }
  }
  if (status.state === 'absent' && facts.autoStartExhausted && !starting) {
    return errorView(
      '받기가 멈췄어요',
      '받기를 여러 번 시작했지만 이어지지 않았어요. 다시 시도해 주세요. 계속되면 앱을 다시 켜 주세요.',
      kept,
    )
  }
  return progressView(status, facts.resumedFromBytes)
}

function errorView(title: string, message: string, kept: string | null = null): GateError {
  return { kind: 'error', title, message, kept, secondary: null, detail: null }
}

function receivedBytes(status: LocalVoiceModelStatus): number {
  return Math.min(Math.max(0, status.downloaded_bytes), modelTotalBytes(status))
}

function keptLine(status: LocalVoiceModelStatus): string | null {
  const received = receivedBytes(status)
  return received > 0 ? `받아 둔 ${formatModelSize(received)}는 그대로 있어요.` : null
}

function missingSpace({ error_kind, disk_needed_bytes: needed, disk_free_bytes: free }: LocalVoiceModelStatus): string {
  if (error_kind !== 'disk_full' || !needed) return ''
  if (free === null) return `여유 공간이 ${formatModelSize(needed)} 있어야 해요. `
  const texts = [formatModelSize(needed), formatModelSize(free)]
  // Rounded alike they would say that there is enough.
  const [neededText, freeText] =
    texts[0] === texts[1]
      ? [`${groupedNumber(Math.ceil(needed / mib))}MB`, `${groupedNumber(Math.floor(free / mib))}MB`]
      : texts
  return `여유 공간이 ${neededText} 있어야 하는데 ${freeText}만 남아 있어요. `
}

function progressView(status: LocalVoiceModelStatus, resumedFromBytes: number): GateProgress {
  const received = receivedBytes(status)
  const total = modelTotalBytes(status)
  const downloading = status.state === 'downloading'
  const verifying = downloading && status.phase === 'verify'
  const stalled = downloading && status.stalled
  const isComplete = verifying && received === total
  return {
    kind: 'progress',
    percent: isComplete ? 100 : Math.min(100, Math.max(0, status.percent)),
    amount: `${formatModelSize(received)} / ${formatModelSize(total)}`,
    speed: speedText(status, downloading, verifying, received),
    eta: downloading && !verifying && !stalled ? localVoiceEtaText(status.eta_sec) : null,
    note: noteText(verifying, stalled, resumedFromBytes),
    verifying,
    stalled,
  }
}

function speedText(
  { speed_bps: speed }: LocalVoiceModelStatus,
  downloading: boolean,
  verifying: boolean,
  received: number,
): string {
  if (!downloading) return '받을 준비 중…'
  if (verifying) return '확인 중…'
  if (speed === null || speed < 0) return received > 0 ? '다시 연결하는 중…' : '연결하는 중…'
  return formatModelSpeed(speed)
}

function noteText(verifying: boolean, stalled: boolean, resumedFromBytes: number): string | null {
  if (verifying) return '받은 파일이 온전한지 확인하고 있어요. 곧 끝나요.'
  if (stalled) return '연결이 느려요 — 끊지 않고 계속 받는 중이에요.'
  if (resumedFromBytes > 0) return `지난번에 받던 곳(${formatModelSize(resumedFromBytes)})부터 이어서 받고 있어요.`
  return null
}

export interface GateCopy {
  readonly eyebrow: string
  readonly title: readonly [string, string]
  readonly body: string
  readonly quitNote: string | null
}

export function localVoiceGateCopy(kind: GateView['kind']): GateCopy {
  if (kind === 'checking') {
    return {
      eyebrow: '무료 목소리 확인',
      title: ['나레이션 목소리를', '확인하고 있어요'],
      body: '이 PC에 받아 둔 목소리가 있는지 보고 있어요. 이미 받아 두셨다면 다시 받지 않고 바로 시작해요.',
      quitNote: null,
    }
  }
  return {
    eyebrow: '무료 목소리 설치',
    title: ['나레이션 목소리를', kind === 'progress' ? '내 PC에 설치하고 있어요' : '내 PC에 설치해요'],
    body: 'API 키·요금 없이 쓰는 나레이션 목소리예요. 다 받으면 인터넷 없이도 내 PC에서 만들고, 끝나면 바로 시작해요.',
    quitNote: '받은 만큼은 저장돼요 — 앱을 꺼도 다음에 켜면 이어서 받아요.',
  }
}
