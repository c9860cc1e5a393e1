import type { LongformProbe } from '../../office/state/longform-piece.ts'

export const defaultDraftName = '해외반응_초안'

/** A freshly written script gets the standard name, since the folder's suggestion belongs to the script before it. */
export function draftNameFor(run: { readonly fromWrite?: boolean; readonly probe?: LongformProbe | null }): string {
  return (!run.fromWrite && run.probe?.suggestedDraftName) || defaultDraftName
}

interface LongformRun<Profile> {
  readonly dir: string
  readonly profile: Profile
  readonly ttsSpeed: number
  /** Speech characters that the user agreed to pay for. */
  readonly approvedNewChars?: number
}

export function longformExecuteArgs<Profile>(
  run: LongformRun<Profile> & {
    readonly probe?: LongformProbe | null
    readonly draftName?: string
    readonly resume?: boolean
  },
): LongformRun<Profile> & { readonly draftName: string; readonly resume?: true } {
  return {
    dir: run.dir,
    draftName: run.draftName ?? draftNameFor({ probe: run.probe ?? null }),
    profile: run.profile,
    ttsSpeed: run.ttsSpeed,
    ...(run.approvedNewChars === undefined ? {} : { approvedNewChars: run.approvedNewChars }),
    ...(run.resume ? { resume: true } : {}),
  }
}

/** Whether a finished run still belongs to the folder that the desk shows. */
export function isCurrentRunDir(run: { readonly runDir: string; readonly currentDir: string | null }): boolean {
  return Boolean(run.currentDir) && run.currentDir === run.runDir
}

export function missingFilesMessage(probe: LongformProbe): string | null {
  return probe.ok ? null : `작업 폴더에 빠진 파일이 있어요: ${probe.missing.join(', ')}`
}
