/*
 * Turns the reasons for which a bundle is refused, and the errors of the runner, into sentences
 * for the user. A refusal is looked up by its reason, while an error is judged by its text and its
 * class. Both draw on the same table, so a disk that is full reads alike whichever way it was
 * noticed.
 */
import { isForTheUser, messageOf } from '../../common/error-message.ts'
import type { BundleRefusal, BundleRefusalReason } from '../../common/projects/project-bundle.ts'
import { RunnerError, RunnerFailure } from '../runner/runner-errors.ts'

const newerMessage = '이 앱보다 새 버전에서 만든 묶음이에요 — 앱을 업데이트한 뒤 열어 주세요.'

/**
 * The type asks for a text for each reason, so a new reason does not compile until it has one
 * here.
 */
const messages: Readonly<Record<BundleRefusalReason, string>> = {
  signed_out: '로그인한 뒤 쓸 수 있어요.',
  clearing: '작업 폴더를 지우는 중이에요 — 끝난 뒤 다시 눌러 주세요.',
  gone: '폴더를 찾을 수 없어요 — 옮겼거나 지웠을 수 있어요.',
  no_workspace:
    '작업 폴더 자리를 찾을 수 없어요 — 외장·네트워크 드라이브라면 연결했는지, 「저장 공간 정리」의 작업 폴더 자리를 확인해 주세요.',
  busy_project: '이 프로젝트에서 도는 작업이 있어요 — 끝나거나 멈춘 뒤 다시 눌러 주세요.',
  unreadable:
    '파일을 읽지 못했어요 — OneDrive 가 동기화 중이거나 백신이 파일을 잡고 있을 수 있어요. 잠시 뒤 다시 눌러 주세요.',
  corrupt: '프로젝트 정보 파일(.tlw/project.json)이 깨져 있어요 — 폴더와 영상 파일은 그대로 있어요.',
  view_only: '새 버전에서 만든 프로젝트예요 — 앱을 업데이트한 뒤 내보낼 수 있어요.',
  unsupported: '이 버전에선 아직 못 열어요.',
  bad_target: '작업 폴더나 프로젝트 폴더 안에는 저장할 수 없어요 — 다운로드 폴더 같은 다른 곳을 골라 주세요.',
  no_space: '저장할 곳의 여유 공간이 모자라요 — 공간을 비우거나 원본 영상을 빼고 다시 내보내 주세요.',
  fat32: '고른 드라이브(FAT32)는 4GB 넘는 파일을 담을 수 없어요 — 다른 드라이브를 고르거나 원본 영상을 빼 주세요.',
  bad_bundle: '프로젝트 묶음(zip)이 아니거나 깨진 파일이에요.',
  newer_format: newerMessage,
  newer_schema: newerMessage,
  unknown_kind: '이 앱이 모르는 종류의 프로젝트예요.',
  member_gone: '더 이상 없는 PD예요 — 이 묶음은 열 수 없어요.',
  path_too_long: '작업 폴더 경로가 너무 길어 풀 수 없어요 — 작업 폴더를 더 짧은 곳으로 옮긴 뒤 다시 해 주세요.',
  expired: '시간이 지나 다시 골라야 해요 — zip 가져오기를 다시 눌러 주세요.',
  needs_confirm: '확인이 필요한 묶음이에요 — 요약을 확인한 뒤 「그래도 열기」를 눌러 주세요.',
  changed: '가져오는 동안 zip 파일이 바뀌었어요 — 다시 골라 주세요.',
}

export function bundleRefusalMessage(reason: BundleRefusalReason): string {
  return messages[reason]
}

/**
 * A caller may pass a message of its own, and the reason then still tells the page which case it
 * is.
 */
export function bundleRefusal(reason: BundleRefusalReason, message = messages[reason]): BundleRefusal {
  return { status: 'refused', reason, message }
}

export interface BundleFailure {
  readonly status: 'failed'
  readonly message: string
}

/** A folder or a file that should have been written was not. */
export const unreadableFailure: BundleFailure = { status: 'failed', message: messages.unreadable }

export const noSpaceToUnpack = '작업 폴더가 있는 디스크의 공간이 부족해요 — 공간을 비운 뒤 다시 가져와 주세요.'

/** What the runner said, for the user. It passes on the words of programs and systems too, which few users can read. */
export function errorTextOf(error: unknown, noSpace = messages.no_space): string {
  // The order matters. A readable text wins even when the runner died, the class is asked next,
  // and only a failure that the runner itself reported is searched for a full disk. Whatever is
  // left counts as an unreadable file.
  const text = messageOf(error).trim()
  if (text === '') return '알 수 없는 오류가 났어요.'
  if (isForTheUser(text)) return text
  // It died or stopped answering, which no file is to blame for.
  if (error instanceof RunnerError && !(error instanceof RunnerFailure)) {
    return '앱 엔진이 도중에 꺼졌거나 대답하지 않아요 — 잠시 뒤 다시 눌러 주세요.'
  }
  return /ENOSPC|no space/i.test(text) ? noSpace : messages.unreadable
}
