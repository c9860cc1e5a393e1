import { listOf, parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'

/** The path's last part, whichever system wrote it. */
export function fileNameOf(path: string): string {
  return path.split(/[\\/]/).at(-1) ?? ''
}

/** The file that a tool's input names, as soon as that much of the input has come. */
export function draftTarget(input: string): string | null {
  const [, quoted] = /"(?:file_path|notebook_path)"\s*:\s*("(?:[^"\\]|\\.)*")/s.exec(input) ?? []
  const path = quoted === undefined ? null : textOrNull(parseJson(quoted))
  return (path && fileNameOf(path)) || null
}

/** What a tool gave, as one text. */
export function toolResultText(content: unknown): string {
  if (typeof content === 'string') return content
  return listOf(content)
    .map(recordOf)
    .map((block) => (block.type === 'image' ? '[그림]' : block.type === 'text' ? (textOrNull(block.text) ?? '') : ''))
    .filter(Boolean)
    .join('\n')
}
