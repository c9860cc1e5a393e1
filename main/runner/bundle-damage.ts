import { recordOf } from '../../common/json-fields.ts'
import { damagedBundleCode, type RunnerError } from './runner-errors.ts'

/** The system's clean-up of temporary files may remove parts of a running runner program; the runner then says so. */

export const damagedBundleMessage =
  '컴퓨터의 임시 파일 정리로 앱 엔진 파일 일부가 지워졌어요. 엔진을 다시 준비하니 잠시 뒤 다시 시도해 주세요(돌고 있는 작업이 있으면 그게 끝난 뒤에 준비돼요). 계속 안 되면 앱을 완전히 종료했다가 다시 켜 주세요.'

/** Found before the work began, or met in its middle. Null when the call failed for another reason. */
export function damagedBundlePhase(error: RunnerError): 'precheck' | 'crash' | null {
  if (error.code !== damagedBundleCode) return null
  return recordOf(error.data).phase === 'precheck' ? 'precheck' : 'crash'
}

export interface BundleHealth {
  readonly ok: boolean
  readonly missing: unknown
  /** Tasks that the runner still runs on its own. */
  readonly background: number
}

export function readBundleHealth(report: unknown): BundleHealth {
  const { ok, missing, background } = recordOf(report)
  return { ok: ok !== false, missing, background: typeof background === 'number' ? background : 0 }
}
