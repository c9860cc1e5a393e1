import { type JsonRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import type { OpenedProject } from '../../../common/projects/open-result.ts'
import type { ProjectFileRole } from '../../../common/projects/project-files.ts'
import type { LongformRestore } from '../../office/state/longform-piece.ts'
import { lastFinishedRun, type StoredRun, storedRuns } from './run-results.ts'

/** Why a project has nothing to show on its desk. */
export interface LandingRefusal {
  readonly kind: 'refuse'
  readonly reason: 'no_script_yet' | 'files_missing'
  readonly title: string
  readonly message: string
}

/** How far a longform project had come, and what can be done next. */
export interface LandedProject
  extends Pick<LongformRestore, 'notice' | 'banner' | 'sourceMissing' | 'reassembleNote' | 'reassembleInstead'> {
  readonly kind: 'land'
  /** The run whose video the desk shows. */
  readonly finished: StoredRun | null
}

export type ProjectLanding = LandingRefusal | LandedProject

const projectPartNames: readonly ProjectFileRole[] = ['narration', 'plan', 'meta']

const noScriptYet: LandingRefusal = {
  kind: 'refuse',
  reason: 'no_script_yet',
  title: '대본이 아직 없어요',
  message: '대본이 아직 없어요 — 같은 링크로 다시 맡기면 받아 둔 원본은 옆 폴더에서 다시 써요.',
}

const filesMissing: LandingRefusal = {
  kind: 'refuse',
  reason: 'files_missing',
  title: '대본 파일이 없어요',
  message: '이 폴더에 대본이나 편집 설계 파일이 없어 열 수 없어요 — [폴더 열기]로 확인해 주세요.',
}

export function decideProjectLanding({
  manifest,
  files,
  machineLocalValid,
}: Pick<OpenedProject, 'manifest' | 'files' | 'machineLocalValid'>): ProjectLanding {
  const { write, source } = recordOf(manifest.state)
  const { status, filesAt, startedAt } = recordOf(write)
  const begun = textOrNull(startedAt)
  const runs = storedRuns(manifest)
  const [newest] = runs
  // Whoever has assembled a video since has taken the script as it was, whatever earlier versions noted of its writing.
  const isWriting = status === 'running' && !(begun && newest?.startedAt && newest.startedAt > begun)
  if (isWriting && !textOrNull(filesAt)) return noScriptYet
  if (projectPartNames.some((role) => files[role] !== 'present')) return isWriting ? noScriptYet : filesMissing
  const landed: LandedProject = {
    kind: 'land',
    finished: null,
    notice: null,
    banner: null,
    sourceMissing: files.source !== 'present',
    reassembleNote: null,
    reassembleInstead: false,
  }
  if (isWriting) {
    return {
      ...landed,
      notice: {
        title: '대본 쓰기가 끝나지 않았어요',
        body: '앱이 꺼지는 동안 대본을 쓰고 있었어요. 지금 남은 대본으로 영상을 만들 수 있어요.',
        action: 'write_interrupted',
        actionLabel: '지금 대본으로 만들기(무료)',
      },
    }
  }
  const finished = lastFinishedRun(runs)
  const size = sizeText(numberOrNull(recordOf(source).sizeBytes))
  if (finished) {
    const editorProject = finished.editor === 'premiere' ? machineLocalValid.project : machineLocalValid.draft
    return {
      ...landed,
      finished,
      banner: newest && newest.status !== 'ok' ? bannerOf(newest) : null,
      reassembleInstead: !editorProject,
      reassembleNote: editorProject ? null : `캡컷에 새 프로젝트가 하나 더 생겨요${size && `(+약 ${size})`}.`,
    }
  }
  if (newest) {
    const notice = { title: '아직 완성되지 않은 영상이에요', body: whyUnfinished(newest) }
    return { ...landed, notice: { ...notice, action: 'resume', actionLabel: '이어서 만들기' } }
  }
  const note = isAdopted(manifest)
    ? `예전에 만든 프로젝트예요 — 다시 조립하면 캡컷에 새 초안이 하나 더 생겨요${size && `(+${size})`}`
    : null
  const notice = { title: '아직 조립 전이에요', body: note, action: 'assemble', actionLabel: '만들기' } as const
  return { ...landed, notice, reassembleNote: note }
}

const bannerOf = ({ status }: StoredRun) => `마지막 다시 조립은 ${status === 'failed' ? '실패' : '중단'}됐어요`

function whyUnfinished({ status }: StoredRun): string {
  if (status === 'aborted') return '직접 멈춘 제작이에요'
  return status === 'failed' ? '제작이 중간에 실패했어요' : '앱이 꺼져 멈춘 제작이에요'
}

export function isImported({ manifest }: Pick<OpenedProject, 'manifest'>): boolean {
  return recordOf(manifest.origin).type === 'imported'
}

const isAdopted = ({ origin }: JsonRecord) => recordOf(origin).type === 'adopted'

const mib = 1024 ** 2

/** "1.5GB", "12MB"; empty when nobody knows. */
function sizeText(bytes: number | null): string {
  if (bytes === null || bytes <= 0) return ''
  const inMib = bytes / mib
  return inMib >= 1024 ? `${(inMib / 1024).toFixed(1)}GB` : `${Math.max(1, Math.round(inMib))}MB`
}
