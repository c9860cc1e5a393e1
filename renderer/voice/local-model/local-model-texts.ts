import type { LocalVoiceModelStatus } from '../../../common/speech/voice-catalogue.ts'
import { wholePercent } from '../../kit/whole-percent.ts'

/** How the free local voice's model stands, in one sentence, and what the user can do about it. */
export interface LocalVoiceStatusLine {
  readonly message: string
  readonly action: string | null
}

const kib = 1024
const mib = 1024 * kib
const gib = 1024 * mib

/** What the model takes when nothing says so. */
const defaultModelBytes = 2_498_383_610

const errorTitles: Readonly<Record<string, string>> = {
  disk_full: '저장 공간이 부족해요',
  network: '인터넷 연결을 확인해 주세요',
  corrupt: '일부 파일이 손상됐어요',
  busy: '이미 받고 있는 앱이 있어요',
}

export function formatModelSize(bytes: number): string {
  if (!(bytes > 0)) return '0MB'
  if (bytes >= gib) return `${(bytes / gib).toFixed(1)}GB`
  if (bytes >= mib) return `${Math.round(bytes / mib)}MB`
  return `${Math.max(1, Math.round(bytes / kib))}KB`
}

export function formatModelSpeed(bytesPerSecond: number): string {
  if (bytesPerSecond >= mib) return `${(bytesPerSecond / mib).toFixed(1)}MB/s`
  return `${Math.round(bytesPerSecond / kib)}KB/s`
}

export function localVoiceStatusLine(status: LocalVoiceModelStatus): LocalVoiceStatusLine {
  const { state, downloaded_bytes: downloaded, speed_bps: speed } = status
  if (state === 'downloading') {
    const pace = speed === null ? '' : ` · ${formatModelSpeed(speed)}`
    return { message: `목소리 모델 내려받는 중… ${wholePercent(status.percent)}%${pace}`, action: null }
  }
  if (state === 'error') {
    const title = errorTitles[status.error_kind ?? ''] ?? '받는 중 문제가 생겼어요'
    return { message: `목소리 모델을 받지 못했어요 — ${title}.`, action: '다시 받기' }
  }
  const total = status.total_bytes || status.size_mb * mib
  const size = total > 0 ? formatModelSize(total) : `약 ${formatModelSize(defaultModelBytes)}`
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
