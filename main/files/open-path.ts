import { realpath, stat } from 'node:fs/promises'
import { pathBaseName } from '../../common/path-parts.ts'
import type { Call } from '../operations.ts'
import type { Platform, SystemId } from '../platform/platform.ts'
import { validateLocalPath } from './local-paths.ts'

export type OpenPathGate = { readonly ok: true } | { readonly ok: false; readonly reason: string }

export interface OpenPathSurroundings {
  readonly system: SystemId
  /** Folders on other computers that the application itself works with. */
  readonly uncRoots: () => readonly string[]
  /** What is at the path, behind any link. */
  readonly statKind: (path: string) => Promise<PathKind>
}

export type PathKind =
  | { readonly kind: 'missing' }
  /** `realPath` differs from the asked one when a link leads there. */
  | { readonly kind: 'dir' | 'file'; readonly realPath: string }

/** Everything else could be a program, or a file that makes another program run one. */
const openableExtensions: ReadonlySet<string> = new Set([
  '.prproj',
  '.zip',
  '.png',
  '.jpg',
  '.jpeg',
  '.webp',
  '.gif',
  '.mp4',
  '.mov',
  '.mkv',
  '.webm',
  '.m4v',
  '.mp3',
  '.wav',
  '.m4a',
  '.aac',
  '.txt',
  '.srt',
  '.json',
  '.log',
  '.csv',
  '.pdf',
])
/** Folders that macOS runs or installs when they are opened. */
const macBundleSuffixes = /\.(?:app|pkg|mpkg|bundle|prefpane|workflow|command|terminal)\/*$/i

const unknownNetworkReason = '등록되지 않은 네트워크 경로는 열 수 없어요.'
const fileTypeReason = '이 형식의 파일은 앱에서 바로 열 수 없어요 — 폴더에서 직접 열어 주세요.'
const missingReason = '파일이나 폴더를 찾을 수 없어요.'

/** The one gate for paths that a page asks to open or to show: a path from there may have come from anywhere. */
export async function checkOpenPath(
  path: unknown,
  mode: 'open' | 'reveal',
  { system, uncRoots, statKind }: OpenPathSurroundings,
): Promise<OpenPathGate> {
  const local = validateLocalPath(path, system)
  if (!local.ok) return local
  const { normalized, unc } = local
  if (unc && !underUncRoot(normalized, uncRoots())) return { ok: false, reason: unknownNetworkReason }
  if (mode === 'reveal') return { ok: true }
  const found = await statKind(normalized)
  if (found.kind === 'missing') return { ok: false, reason: missingReason }
  const isOpenable = (named: string) =>
    found.kind === 'dir'
      ? system !== 'darwin' || !macBundleSuffixes.test(named)
      : openableExtensions.has(pathExtension(named))
  return [normalized, found.realPath].every(isOpenable) ? { ok: true } : { ok: false, reason: fileTypeReason }
}

/** As the system reads the name, which drops dots and blanks at the end. A name such as ".env" has no extension. */
export function pathExtension(path: string): string {
  const name = pathBaseName(path.replace(/[. ]+$/, ''))
  const dot = name.lastIndexOf('.')
  return dot > 0 ? name.slice(dot).toLowerCase() : ''
}

export interface ShellOperationParts {
  readonly platform: Pick<Platform, 'system' | 'shell'>
  /** Parents of the source library's files, and every work root. */
  readonly uncRoots: () => readonly string[]
  /** Refusals go to the process's console, not to the log, because they name the path. */
  readonly warn: (text: string) => void
}

export function createOpenPathGate({ platform, uncRoots }: Pick<ShellOperationParts, 'platform' | 'uncRoots'>) {
  return (path: unknown, mode: 'open' | 'reveal') =>
    checkOpenPath(path, mode, { system: platform.system.id, uncRoots, statKind: kindOnDisk })
}

export function shellOperations({ platform, uncRoots, warn }: ShellOperationParts) {
  const gateOpenPath = createOpenPathGate({ platform, uncRoots })
  const refuse = (operation: string, reason: string, path: unknown) =>
    warn(`[shell.${operation}] 거절: ${reason} ${JSON.stringify(path)}`)

  return {
    /** "" when the file or folder opened, else the sentence to show. */
    shellOpenPath: async (_call: Call, path: string): Promise<string> => {
      const gate = await gateOpenPath(path, 'open')
      if (gate.ok) return platform.shell.openPath(path)
      refuse('openPath', gate.reason, path)
      return gate.reason
    },
    shellShowItemInFolder: async (_call: Call, path: string): Promise<void> => {
      const gate = await gateOpenPath(path, 'reveal')
      if (gate.ok) await platform.shell.showItemInFolder(path)
      else refuse('showItemInFolder', gate.reason, path)
    },
  }
}

async function kindOnDisk(path: string): Promise<PathKind> {
  try {
    const facts = await stat(path)
    if (!facts.isDirectory() && !facts.isFile()) return { kind: 'missing' }
    return { kind: facts.isFile() ? 'file' : 'dir', realPath: await realpath(path) }
  } catch {
    return { kind: 'missing' }
  }
}

function underUncRoot(path: string, roots: readonly string[]): boolean {
  const comparable = (text: string) => text.replaceAll('/', '\\').replace(/\\+$/, '').toLowerCase()
  const asked = comparable(path)
  return roots
    .map(comparable)
    .some((root) => root.startsWith('\\\\') && (asked === root || asked.startsWith(`${root}\\`)))
}
