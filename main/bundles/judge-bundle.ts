/*
 * Judges what the runner found in an archive, giving either a reason to refuse it or a head for
 * the import and a summary for the user. It works on its arguments alone and changes nothing.
 * Refusals come first, from the shape of the data through compatibility to the file paths. What
 * remains questionable becomes notes, and some of these require the user's consent.
 */
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull, textsOf } from '../../common/json-fields.ts'
import { number } from '../../common/json-shape.ts'
import { checkManifestCompat } from '../../common/projects/manifest-compat.ts'
import {
  type BundlePurpose,
  type BundleRefusalReason,
  type BundleSummary,
  isBundlePurpose,
} from '../../common/projects/project-bundle.ts'
import { titleLimit } from '../../common/projects/project-manifest.ts'
import { type DeskMemberId, isLongformKind, memberGenres, type ProjectKind } from '../../common/staff/member-kinds.ts'
import { genreLabelOf } from './bundle-names.ts'

/** What an archive says of the project in it. */
export interface BundleHead {
  readonly member: DeskMemberId
  readonly kind: ProjectKind
  readonly schema: number
  readonly purpose: BundlePurpose
  readonly bundleId: string | null
  readonly fromApp: string | null
}

export interface BundleSurroundings {
  /** The desk that asks. */
  readonly askedBy: DeskMemberId | null
  readonly duplicateOf: BundleSummary['duplicateOf']
  /** Length of the longest path that the new project's folder can have. */
  readonly destLength: number
}

/**
 * Limit for a whole path, counted from the root to the unpacked file.
 */
const longestPath = 240
/**
 * Serves both as the cap on a path below the new folder and as the assumed length when the bundle
 * lists no files.
 */
const longestInBundle = 180
/**
 * The summary names no more vanishing files than this, though the note gives their full number.
 */
const vanishingNamed = 50
const infoLimit = 64

/** The runner's findings, with what this application makes of them. */
export function judgeBundleHead(
  found: JsonRecord,
  { askedBy, duplicateOf, destLength }: BundleSurroundings,
): { readonly head: BundleHead; readonly summary: BundleSummary } | BundleRefusalReason {
  const { head, manifest } = found
  if (!isRecord(head) || !isRecord(manifest)) return 'bad_bundle'
  // A head that leaves out minReader or minWriter is taken to demand its own schema for it.
  const { purpose, format, minReaderFormat, schema, minReader = schema, minWriter = schema } = head
  if (!isBundlePurpose(purpose)) return 'bad_bundle'
  const info = recordOf(manifest.info)
  // The head is dressed up as a project manifest so that bundles pass the same check as projects.
  // The projectId is a filler for this check and goes no further.
  const compat = checkManifestCompat({
    tlw: 'project',
    format,
    minReaderFormat,
    kind: head.kind,
    member: head.member,
    schema,
    minReader,
    minWriter,
    projectId: 'bundle-head',
    ...(info.packaged === false && { createdBy: { packaged: false } }),
  })
  if (compat.status === 'refused') return compat.reason === 'corrupt' ? 'bad_bundle' : compat.reason
  const { kind, member, mode, reasons } = compat
  if (!isLongformKind(kind)) return 'unsupported'
  // A single path that leads out of the folder refuses the whole bundle; a file entry without a
  // text path is let through.
  if (!listOf(manifest.files).every((file) => staysInFolder(textOrNull(recordOf(file).path)))) return 'bad_bundle'
  // The 1 stands for the separator. A folder of 59 characters with a longest entry of 180 makes
  // 240 and passes; one of 60 makes 241 and is refused.
  if (destLength + 1 + maxImportedPathLength(manifest.files) > longestPath) return 'path_too_long'

  const vanishing = textsOf(found.vanishing)
  const missingRequired = textsOf(found.missingRequired)
  const includesSource = found.includesSource === true
  // Compares genres, not members, so two desks of the same genre share a tab. When no desk asks,
  // no tab is wrong.
  const isOtherTab = askedBy !== null && memberGenres[askedBy] !== memberGenres[member]
  const wrongTab = isOtherTab ? genreLabelOf(member) : null
  /** What the user has to agree to. */
  const doubts = [
    mode === 'view' && '새 버전에서 만든 프로젝트예요 — 보기만 할 수 있어요. 이어서 만들려면 앱을 업데이트해 주세요.',
    vanishing.length > 0 && `이 버전에서 모르는 파일 ${vanishing.length}개는 풀지 않아요.`,
    missingRequired.length > 0 && '대본 파일 일부가 빠진 묶음이에요 — 열어도 결과 화면이 안 보일 수 있어요.',
    duplicateOf !== null && '이미 가져온 묶음이에요 — 하나 더 만들까요?',
  ]
  const isFromDevBuild = reasons.includes('dev_build')
  // Each item is a text or false, and the false ones are filtered out below. Only the doubts and a
  // development build set needsConfirm: a bundle that merely lacks its source video gets a note
  // but needs no consent.
  const notes = [
    ...doubts,
    purpose === 'report' &&
      '받은 오류 보고예요 — 열어 볼 수 있지만, 조립·대본 쓰기는 재현할 때만 해요(내 키로 비용이 나가요).',
    isFromDevBuild && '개발용 빌드에서 만든 프로젝트예요.',
    !includesSource && '원본 영상이 없는 묶음이에요 — 대본·썸네일은 바로 볼 수 있고, 조립은 원본을 채운 뒤에 돼요.',
    wrongTab !== null && `${wrongTab} 탭 프로젝트예요 — 그 탭에서 열게요.`,
  ]
  const totals = recordOf(found.totals)
  const fromApp = shortText(info.app, infoLimit)
  // The title is composed to NFC before it is cut to titleLimit, because decomposed Hangul takes
  // several units for a syllable and would lose more of its text.
  return {
    head: { member, kind, schema: compat.schema, purpose, bundleId: bundleIdOf(found), fromApp },
    summary: {
      member,
      kind,
      fromApp,
      purpose,
      includesSource,
      mode,
      missingRequired,
      duplicateOf,
      wrongTab,
      title: shortText(info.title, 4_000)?.normalize('NFC').slice(0, titleLimit) ?? '',
      exportedAt: shortText(info.exportedAt, infoLimit),
      files: number(totals.files),
      bytes: number(totals.bytes),
      sourceBytes: number(totals.sourceBytes),
      vanishing: vanishing.slice(0, vanishingNamed),
      notes: notes.filter((note) => note !== false),
      needsConfirm: isFromDevBuild || doubts.some(Boolean),
    },
  }
}

/** Names the bundle itself, so that a second import of it is noticed. */
export function bundleIdOf({ manifest }: JsonRecord): string | null {
  return shortText(recordOf(recordOf(manifest).info).bundleId, infoLimit)
}

/** No step upwards, no drive and no root on the way to the file. */
function staysInFolder(path: string | null): boolean {
  // Each part between slashes must be non-empty and hold no backslash or NUL. 'project/a.txt'
  // passes; 'project/../a.txt' fails on '..', 'C:/a.txt' on the drive, and '/a.txt' on the empty
  // part before its slash.
  return path === null || path.split('/').every((part) => /^(?!\.{1,2}$|[a-z]:)[^\\\0]+$/i.test(part))
}

/** Length of the longest path below the new folder. */
function maxImportedPathLength(files: unknown): number {
  if (!Array.isArray(files)) return longestInBundle
  const lengths = files.map((file) => {
    const path = textOrNull(recordOf(file).path) ?? ''
    // The prefix 'project/' is not counted, while 'report/' gains a folder in front:
    // 'project/a/b.mp4' counts 7 for 'a/b.mp4', and 'report/log.txt' counts 19 for
    // '.tlw/report/log.txt'. Entries elsewhere count 0.
    if (path.startsWith('project/')) return path.length - 'project/'.length
    return path.startsWith('report/') ? `.tlw/${path}`.length : 0
  })
  // An entry of 300 characters counts as 180, and an empty list gives 0.
  return lengths.reduce((most, length) => Math.min(longestInBundle, Math.max(most, length)), 0)
}

/**
 * A text over the limit counts as missing and is not cut: with a limit of 64, one of 65 characters
 * gives null.
 */
function shortText(value: unknown, limit: number): string | null {
  return typeof value === 'string' && value !== '' && value.length <= limit ? value : null
}
