import type { AccountSession, UpdateHint } from '../../../common/account/account-session.ts'
import type { UpdaterState } from '../../../common/updater/updater-state.ts'

/** What the user can do about a newer version that they must have. */
export type UpdateView =
  | { readonly kind: 'checking' }
  | { readonly kind: 'manual'; readonly reason: ManualReason; readonly message: string | null }
  | { readonly kind: 'available'; readonly version: string; readonly sizeBytes: number | null }
  | {
      readonly kind: 'downloading'
      readonly version: string
      readonly percent: number
      readonly bytesPerSecond: number
    }
  | { readonly kind: 'downloaded'; readonly version: string }
  | { readonly kind: 'download-failed'; readonly message: string }

/** Why the application doesn't bring the new version by itself. */
export type ManualReason = 'unsupported' | 'not-found' | 'check-failed' | 'install-failed'

export function updateViewOf(state: UpdaterState | null): UpdateView {
  if (!state) return { kind: 'checking' }
  switch (state.status) {
    case 'unsupported':
      return { kind: 'manual', reason: 'unsupported', message: null }
    case 'idle':
      return state.checked ? { kind: 'manual', reason: 'not-found', message: null } : { kind: 'checking' }
    case 'checking':
      return { kind: 'checking' }
    case 'available':
      return { kind: 'available', version: state.version, sizeBytes: state.sizeBytes }
    case 'downloading':
      return {
        kind: 'downloading',
        version: state.version,
        percent: state.percent,
        bytesPerSecond: state.bytesPerSecond,
      }
    case 'downloaded':
      return { kind: 'downloaded', version: state.version }
    case 'error':
      if (state.phase === 'download') return { kind: 'download-failed', message: state.message }
      return {
        kind: 'manual',
        reason: state.phase === 'install' ? 'install-failed' : 'check-failed',
        message: state.message,
      }
  }
}

/** What the banner of the working screens says. */
export type UpdateNews =
  | { readonly kind: 'offer'; readonly version: string; readonly sizeBytes: number | null }
  | {
      readonly kind: 'progress'
      readonly version: string
      readonly percent: number
      readonly bytesPerSecond: number
    }
  | { readonly kind: 'ready'; readonly version: string }
  | {
      readonly kind: 'failure'
      readonly phase: 'download' | 'install'
      readonly version: string
      readonly message: string
    }
  | { readonly kind: 'hint'; readonly hint: UpdateHint }

/** What the user doesn't want to hear of again. */
export interface Dismissals {
  /** A version, or "error:" and the version whose failure was dismissed. Outlives the application. */
  readonly stored: string | null
  /** Whose installation waits, until the banner is shown anew. */
  readonly installLater: string | null
}

export const dismissedFailure = (version: string) => `error:${version}`

export function updateNews(
  state: UpdaterState | null,
  hint: UpdateHint | null,
  { stored, installLater }: Dismissals,
): UpdateNews | null {
  switch (state?.status) {
    case 'available':
      if (stored === state.version) return null
      return { kind: 'offer', version: state.version, sizeBytes: state.sizeBytes }
    case 'downloading': {
      const { version, percent, bytesPerSecond } = state
      return { kind: 'progress', version, percent, bytesPerSecond }
    }
    case 'downloaded':
      return installLater === state.version ? null : { kind: 'ready', version: state.version }
    case 'checking':
      return null
    case 'idle':
      if (!state.checked) return null
      break
    case 'error': {
      const { phase, version, message } = state
      if (phase !== 'check' && version && stored !== dismissedFailure(version)) {
        return { kind: 'failure', phase, version, message }
      }
    }
  }
  return hint && stored !== hint.version ? { kind: 'hint', hint } : null
}

/** A newer version that the account service speaks of; while it demands one, another screen says so. */
export function updateHintOf(session: AccountSession | null): UpdateHint | null {
  return session?.status === 'valid' ? (session.update_available ?? null) : null
}

const kib = 1024
const mib = 1024 * kib

export function formatUpdateSize(bytes: number | null): string | null {
  return bytes && bytes > 0 ? `${Math.round(bytes / mib)}MB` : null
}

export function formatUpdateSpeed(bytesPerSecond: number): string {
  if (bytesPerSecond >= mib) return `${(bytesPerSecond / mib).toFixed(1)}MB/s`
  return `${Math.max(0, Math.round(bytesPerSecond / kib))}KB/s`
}

export type PlatformOs = 'mac' | 'windows' | 'other'

export function platformOs(platform: string): PlatformOs {
  const name = platform.toLowerCase()
  if (name.startsWith('mac') || name === 'darwin') return 'mac'
  return name.startsWith('win') ? 'windows' : 'other'
}

const manualSteps: Readonly<Record<PlatformOs, readonly string[]>> = {
  mac: [
    '아래 「다운로드 페이지 열기」를 눌러 Mac용 파일(.dmg)을 받아요.',
    '이 앱을 끄고, 받은 파일을 열어 TLW을 Applications 폴더로 끌어다 놓아요. 같은 이름이 있다고 나오면 「대치」를 눌러요.',
    '새 TLW을 처음 열 때 경고가 뜨면 시스템 설정 > 개인정보 보호 및 보안에서 「그래도 열기」를 눌러요.',
  ],
  windows: [
    '아래 「다운로드 페이지 열기」를 눌러 Windows용 설치 파일(.exe)을 받아요.',
    '이 앱을 끄고 받은 파일을 실행해요. 「Windows의 PC 보호」 화면이 뜨면 「추가 정보」 → 「실행」을 눌러요.',
  ],
  other: ['아래 「다운로드 페이지 열기」를 눌러 새 버전을 받아 설치해요.'],
}

export const manualInstallSteps = (os: PlatformOs): readonly string[] => manualSteps[os]
