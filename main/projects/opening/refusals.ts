/*
 * Turns the reason why a project can not be opened into the refusal its screen receives, with a
 * sentence for the user. Most sentences are fixed in a table; those for unreadable files and for a
 * busy member are put together from the facts the caller passes along.
 */
import type { ProjectRefusal, ProjectRefusalReason } from '../../../common/projects/open-result.ts'
import type { RunningInfo } from '../../../common/projects/running-info.ts'
import { runLockRefusalMessage } from '../running/run-locks.ts'

export interface RefusalFacts {
  /** The file system's code. */
  readonly code?: string | undefined
  readonly running?: RunningInfo
}

const newerMessage = '이 앱보다 새 버전에서 만든 프로젝트예요 — 지금 버전으로는 열 수 없어요.'
const fileBusyMessage =
  '파일을 읽지 못했어요 — OneDrive 가 동기화 중이거나 백신이 파일을 잡고 있을 수 있어요. 잠시 뒤 다시 눌러 주세요.'
/** What sync programs and virus scanners cause. */
const busyFileCodes: readonly string[] = ['UNKNOWN', 'EBUSY', 'EPERM', 'EACCES']

/**
 * The two excluded reasons get their text in projectRefusalMessage. The Record type makes a reason
 * that is added to the union fail to compile until it has a sentence here.
 */
const messages: Readonly<Record<Exclude<ProjectRefusalReason, 'unreadable' | 'busy_member'>, string>> = {
  newer_format: newerMessage,
  newer_schema: newerMessage,
  unknown_kind: '이 앱이 모르는 종류의 프로젝트예요.',
  member_gone: '더 이상 없는 PD예요 — 이 프로젝트는 열 수 없어요.',
  corrupt: '프로젝트 정보 파일(.tlw/project.json)이 깨져 있어요 — 폴더와 영상 파일은 그대로 있어요.',
  offline: '프로젝트가 있는 드라이브나 작업 폴더를 찾을 수 없어요 — 외장·네트워크 드라이브를 연결했는지 확인해 주세요.',
  gone: '폴더를 찾을 수 없어요 — 옮겼거나 지웠을 수 있어요.',
  busy_project: '이 프로젝트를 만드는 중이에요 — 끝나거나 멈춘 뒤 열 수 있어요.',
  clearing: runLockRefusalMessage('clearing'),
  signed_out: '로그인한 뒤 열 수 있어요.',
  disabled: '아직 이 탭에서는 쓸 수 없는 기능이에요.',
  legacy_root: '09-12 이전 판 폴더는 지원하지 않아요 — 「작업 폴더」 안의 폴더만 열 수 있어요.',
  outside_root: '「작업 폴더」 안 PD 폴더 바로 밑의 프로젝트 폴더만 열 수 있어요.',
  not_project: '프로젝트 폴더가 아니에요 — 나레이션_자막.txt 와 meta.json 이 있는 폴더를 골라 주세요.',
  importing: '아직 가져오는 중인 프로젝트예요 — 끝난 뒤 다시 열어 주세요.',
}

export function projectRefusalMessage(reason: ProjectRefusalReason, { code, running }: RefusalFacts = {}): string {
  if (reason === 'unreadable') {
    // A failure without a code counts as busy too. EBUSY gives the sentence about syncing, while
    // EIO gives one that shows the code.
    const isBusy = code === undefined || busyFileCodes.includes(code)
    return isBusy ? fileBusyMessage : `파일을 읽지 못했어요(${code}) — 잠시 뒤 다시 눌러 주세요.`
  }
  if (reason === 'busy_member') {
    // An empty title falls back to the general sentence, just as missing running info does.
    return running?.title
      ? `만드는 중이에요 — 「${running.title}」 · 끝나거나 멈춘 뒤 열 수 있어요.`
      : '다른 프로젝트를 만드는 중이에요 — 끝나거나 멈춘 뒤 열 수 있어요.'
  }
  return messages[reason]
}

export function refusedResult(reason: ProjectRefusalReason, facts: RefusalFacts = {}): ProjectRefusal {
  const { running } = facts
  // The running key is left out when there is nothing to tell, instead of being present as
  // undefined.
  return { status: 'refused', reason, message: projectRefusalMessage(reason, facts), ...(running && { running }) }
}
