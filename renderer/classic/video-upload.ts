/** Videos that the classic wizard sends to the makers' object store. */

interface UploadStore {
  readonly address: string
  readonly anonymousKey: string
}

/** Empty in the builds that are given out, where the wizard offers no upload. */
const uploadStore: UploadStore = { address: '', anonymousKey: '' }

export const uploadBucket = 'user-uploads'
/** How long the address of an uploaded video is valid. */
export const signedUrlTtlSec = 3_600
export const uploadVideoTypes = 'video/mp4,video/quicktime,video/webm,video/x-matroska'
export const maxUploadBytes = 500 * 1_024 ** 2

export function isUploadConfigured({ address, anonymousKey }: UploadStore = uploadStore): boolean {
  return address !== '' && anonymousKey !== ''
}

export class UploadConfigError extends Error {
  override readonly name = 'UploadConfigError'

  constructor() {
    super('업로드 설정 누락 (address, anonymousKey)')
  }
}

export class UploadAbortedError extends Error {
  override readonly name = 'UploadAbortedError'

  constructor() {
    super('업로드가 취소되었습니다')
  }
}

/** A name that every store takes. */
export function uploadFileName(name: string): string {
  return name.normalize('NFKD').replace(/[^\w.-]+/g, '_') || 'video.mp4'
}

export const uploadId = (): string => crypto.randomUUID()

/** "12.5MB" */
export function sizeInMb(bytes: number): string {
  return `${(bytes / 1_024 ** 2).toFixed(1)}MB`
}
