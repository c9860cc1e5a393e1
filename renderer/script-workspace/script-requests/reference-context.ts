import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { RefLine } from '../../production/draft/working-draft.ts'
import type { LineKind } from '../../production/script-lines.ts'
import { formatHms, trimZeroHour } from '../../production/timecodes.ts'

/** The reference as one text for the script writer, with its lines as the user has edited and marked them. */
export function referenceScriptContext(
  extract: ReferenceExtract,
  refKinds: readonly LineKind[],
  refLines: readonly RefLine[],
): string {
  const script = refLines.flatMap((line, index) =>
    line.text.trim() ? [markedLine(lineTime(line), refKinds[index], line.text)] : [],
  )
  return referenceText(extract, script)
}

/** One line of the reference, with what it is. */
export const markedLine = (time: string, kind: LineKind | undefined, text: string): string =>
  `[${time}] ${kind === 'na' ? '[NA]' : '[영상]'} ${text}`

/** The reference as one text, around the lines of its script. */
export function referenceText(extract: ReferenceExtract, script: readonly string[]): string {
  const screen = extract.screen_texts.map(({ timecode, kind, text }) => `- [${timecode}] ${kind}: ${text}`)
  return [
    ...titled('참고 쇼츠 분석', extract.analysis),
    ...titled('제목', extract.title),
    ...titled('상단문구', extract.top_text),
    // The writer looks for this one even when it is empty.
    ['[하단문구(대본)]', ...script].join('\n'),
    ...titled('화면 내 주요 텍스트', screen.join('\n')),
  ].join('\n\n')
}

function titled(title: string, text: string): readonly string[] {
  return text.trim() ? [`[${title}]\n${text.trim()}`] : []
}

function lineTime({ sec, tcRaw }: RefLine): string {
  return sec === null ? (tcRaw ?? '') : trimZeroHour(formatHms(sec))
}
