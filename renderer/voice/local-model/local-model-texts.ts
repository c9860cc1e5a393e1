/*
 * Turns the status of the local voice's model into Korean sentences, sizes, speeds and remaining
 * times. The status line first looks at the state, then at the bytes already there, and draws on
 * the error texts and size helpers for its wording. All functions are pure, so a screen can call
 * them on every drawing. Units are powers of 1024, though they are written as KB, MB and GB.
 */
import type { LocalVoiceModelStatus } from '../../../common/speech/voice-catalogue.ts'
import { wholePercent } from '../../kit/texts/whole-percent.ts'

/** How the free local voice's model stands, in one sentence, and what the user can do about it. */
export interface LocalVoiceStatusLine {
  readonly message: string
  readonly action: string | null
}

const kib = 1024
export const mib = 1024 * kib
const gib = 1024 * mib

/** What the model takes when nothing says so. */
const defaultModelBytes = 2_498_383_610

interface LocalVoiceErrorText {
  readonly title: string
  readonly message: string
}

const unknownError: LocalVoiceErrorText = {
  title: '받는 중 문제가 생겼어요',
  message: '다시 시도해 주세요. 계속 같은 문제가 나면 「처음부터 다시 받기」를 눌러 주세요.',
}
/**
 * Null is allowed as a key so that an error_kind can be looked up as it comes; it has no entry and
 * ends at unknownError.
 */
const errorTexts = new Map<string | null, LocalVoiceErrorText>([
  [
    'disk_full',
    {
      title: '저장 공간이 부족해요',
      message: '사용자 폴더가 있는 드라이브(보통 C:)의 공간을 비운 뒤 다시 시도해 주세요.',
    },
  ],
  [
    'network',
    {
      title: '인터넷 연결을 확인해 주세요',
      message: '연결이 끊겨 받기가 멈췄어요. 연결을 확인한 뒤 다시 시도하면 멈춘 곳부터 이어서 받아요.',
    },
  ],
  [
    'corrupt',
    {
      title: '일부 파일이 손상됐어요',
      message: '손상된 파일만 지워 두었어요. 다시 시도하면 그 부분만 새로 받아요.',
    },
  ],
  [
    'busy',
    {
      title: '이미 받고 있는 앱이 있어요',
      message:
        '이전에 켰던 Tallowin가 뒤에서 아직 받고 있을 수 있어요. 30초마다 저절로 다시 확인해서, 풀리면 이어서 받아요. 계속되면 컴퓨터를 다시 켜 주세요.',
    },
  ],
])

export function localVoiceErrorText({ error_kind }: Pick<LocalVoiceModelStatus, 'error_kind'>): LocalVoiceErrorText {
  return errorTexts.get(error_kind) ?? unknownError
}

export function formatModelSize(bytes: number): string {
  // Written as a negation so that NaN ends here too, along with zero and negative numbers.
  if (!(bytes > 0) || !Number.isFinite(bytes)) return '0MB'
  // One decimal for GB: 2,498,383,610 bytes divided by 1,073,741,824 is about 2.33, shown as
  // 2.3GB.
  if (bytes >= gib) return `${(bytes / gib).toFixed(1)}GB`
  if (bytes >= mib) return `${Math.round(bytes / mib)}MB`
  // At least 1KB, so that a few bytes don't read as nothing.
  return `${Math.max(1, Math.round(bytes / kib))}KB`
}

export function formatModelSpeed(bytesPerSecond: number): string {
  if (bytesPerSecond >= mib) return `${(bytesPerSecond / mib).toFixed(1)}MB/s`
  return `${Math.round(bytesPerSecond / kib)}KB/s`
}

/** Never without a size, for the user decides by it. */
export function approxModelSize(bytes: number): string {
  return `약 ${formatModelSize(bytes > 0 ? bytes : defaultModelBytes)}`
}

export function modelTotalBytes({
  total_bytes,
  size_mb,
}: Pick<LocalVoiceModelStatus, 'total_bytes' | 'size_mb'>): number {
  // The exact byte count wins; size_mb stands in when that is zero. Both may be zero, and then so
  // is the result.
  return total_bytes > 0 ? total_bytes : Math.round(size_mb * mib)
}

export function localVoiceEtaText(seconds: number | null): string | null {
  if (seconds === null || !Number.isFinite(seconds) || seconds < 0) return null
  // Rounded up to tens, and never below 10: 0 gives 10, 41 gives 50, 59 gives 60 seconds.
  if (seconds < 60) return `약 ${Math.max(10, Math.ceil(seconds / 10) * 10)}초 남음`
  // Rounded up before the choice between minutes and hours: 3,590 seconds become 60 minutes, so
  // the text says one hour and leaves out the minutes.
  const minutes = Math.ceil(seconds / 60)
  if (minutes < 60) return `약 ${minutes}분 남음`
  const rest = minutes % 60
  return `약 ${Math.floor(minutes / 60)}시간${rest > 0 ? ` ${rest}분` : ''} 남음`
}

/**
 * Has no sentence for a ready model: that would fall through to the download offers, so callers
 * must sort it out first, as LocalEngineNotice does.
 */
export function localVoiceStatusLine(status: LocalVoiceModelStatus): LocalVoiceStatusLine {
  const { state, downloaded_bytes: downloaded, speed_bps: speed } = status
  if (state === 'downloading') {
    const pace = speed === null ? '' : ` · ${formatModelSpeed(speed)}`
    return { message: `목소리 모델 내려받는 중… ${wholePercent(status.percent)}%${pace}`, action: null }
  }
  if (state === 'error') {
    return { message: `목소리 모델을 받지 못했어요 — ${localVoiceErrorText(status).title}.`, action: '다시 받기' }
  }
  const total = modelTotalBytes(status)
  // With no known total the offer names the default size, marked as approximate.
  const size = total > 0 ? formatModelSize(total) : approxModelSize(0)
  // Reached only when no download runs and none failed, so bytes on hand mean one that was broken
  // off.
  if (downloaded > 0) {
    return {
      message: `받다 만 목소리 모델(${formatModelSize(downloaded)} / ${size})이 있어요. 이어서 받으면 그 뒤로는 인터넷도 요금도 없이 씁니다.`,
      action: '이어받기',
    }
  }
  return {
    message: `처음 한 번만 목소리 모델(${size})을 내려받으면, 그 뒤로는 인터넷도 요금도 없이 씁니다.`,
    action: '내려받기',
  }
}
