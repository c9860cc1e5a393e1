import { textsOf } from '../../../common/json-fields.ts'

/** The folder inside a project in which finished drafts wait that CapCut has not taken yet. */
export function isBuildDraftPath(path: string): boolean {
  const segments = path.split(/[\\/]/).filter((segment) => segment !== '')
  return segments.length >= 3 && segments.at(-2)?.toLowerCase() === '_build'
}

const installWarnings = [
  /캡컷 설치 폴더를 찾지 못해 설치를 건너뜀/,
  /새 초안이 캡컷에 설치되지 못했어요/,
  /캡컷 설치 실패\(.*\) — 초안은 _build 에/s,
]

/** The runner's notices that CapCut did not take a draft. They are out of date once it has. */
export function isCapcutInstallWarning(warning: unknown): boolean {
  return typeof warning === 'string' && installWarnings.some((pattern) => pattern.test(warning))
}

export function dropCapcutInstallWarnings(warnings: unknown): readonly string[] {
  return textsOf(warnings).filter((warning) => !isCapcutInstallWarning(warning))
}
