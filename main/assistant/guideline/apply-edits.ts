import type { EditResult, PassageChange, PresetEdit } from '../../../common/assistant/guideline-edits.ts'
import { lockedPieces, normaliseNewlines } from './guideline-documents.ts'

/** The pieces of a guideline, by the name of their document. */
export type Pieces = ReadonlyMap<string, string>

/** Makes each edit in the texts as the edits before it left them. What can't be made leaves them as they are. */
export function applyGuidelineEdits(
  pieces: Pieces,
  edits: readonly PresetEdit[],
): { readonly texts: Pieces; readonly results: readonly EditResult[] } {
  const texts = new Map(pieces)
  return { texts, results: edits.map((edit) => applyEdit(texts, edit)) }
}

function applyEdit(texts: Map<string, string>, { id, changes }: PresetEdit): EditResult {
  const counted = changes.filter(({ piece }) => piece === undefined || texts.has(piece))
  const problems: string[] = []
  const changedPieces: string[] = []
  for (const change of counted) {
    const made = applyChange(texts, change)
    if ('piece' in made) changedPieces.push(made.piece)
    else problems.push(made.problem)
  }
  const made = changedPieces.length
  const status = counted.length === 0 ? 'other' : made === counted.length ? 'applied' : made === 0 ? 'stale' : 'partial'
  return { id, status, problems, pieces: changedPieces }
}

function applyChange(
  texts: Map<string, string>,
  change: PassageChange,
): { readonly piece: string } | { readonly problem: string } {
  const old = normaliseNewlines(change.old)
  if (old.trim() === '') return { problem: '바꿀 글이 비었어요' }
  const isLocked = (piece: string) => lockedPieces.some((locked) => locked === piece)
  const found = [...texts].filter(([piece, text]) => !isLocked(piece) && text.includes(old))
  const count = found.reduce((sum, [, text]) => sum + text.split(old).length - 1, 0)
  const [first] = found
  if (!first) {
    const isEngine = [...texts].some(([piece, text]) => isLocked(piece) && text.includes(old))
    const problem = isEngine ? '작업 순서·세계관(엔진)은 프리셋으로 못 고쳐요' : '지침서에서 못 찾음'
    return { problem: `${problem}: 「${quoteSnippet(old)}」` }
  }
  if (count > 1) return { problem: `${count}곳에 있음: 「${quoteSnippet(old)}」 — 더 길게 베껴야 한 곳을 가려요` }
  const [piece, text] = first
  texts.set(piece, text.split(old).join(normaliseNewlines(change.new)))
  return { piece }
}

function quoteSnippet(text: string): string {
  const line = text.replaceAll(/\s+/g, ' ').trim()
  return line.length > 40 ? `${line.slice(0, 40)}…` : line
}
