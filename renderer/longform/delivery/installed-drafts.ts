import type { LongformResult } from '../../../common/longform/longform-result.ts'
import { createStore } from '../../../common/store.ts'
import { useStore } from '../../kit/use-store.ts'

export interface InstalledDraft {
  readonly installedPath: string
  readonly draftName: string
}

/** Drafts that went into CapCut after they were delivered, by the result that the screens go on showing. */
const drafts = new WeakMap<LongformResult, InstalledDraft>()
const version = createStore(0)

const installFailures = [
  /캡컷 설치 폴더를 찾지 못해 설치를 건너뜀/,
  /새 초안이 캡컷에 설치되지 못했어요/,
  /캡컷 설치 실패\([\s\S]*\) — 초안은 _build 에/,
]
const isInstallFailureWarning = (warning: string) => installFailures.some((failure) => failure.test(warning))

export function recordInstalledDraft(result: LongformResult, installed: InstalledDraft): void {
  drafts.set(result, installed)
  version.update((count) => count + 1)
}

/** The result as it is now: with the place in CapCut, and without complaints that no longer hold. */
export function withInstalledDraft(result: LongformResult): LongformResult {
  const installed = drafts.get(result)
  if (!installed) return result
  return {
    ...result,
    draftPath: installed.installedPath,
    draftName: installed.draftName || result.draftName,
    warnings: result.warnings.filter((warning) => !isInstallFailureWarning(warning)),
  }
}

export function useInstalledDraft(result: LongformResult | null): LongformResult | null {
  useStore(version)
  return result && withInstalledDraft(result)
}
