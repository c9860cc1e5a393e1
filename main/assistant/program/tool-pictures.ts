const longLine = 256 * 1024
const longText = 64 * 1024
const dataKey = '"data":"'
const base64Key = '"base64":"'

/**
 * A tool that shows the agent a picture reports it to us as text of many megabytes, up to twice. We only say that there was
 * one, so the text is left out before anybody reads the line. Other messages stay whole: some are sent back as they came.
 */
export function withoutPictures(line: string): string {
  if (line.length < longLine || !/^\{[^{[]{0,200}"type":"user"/.test(line)) return line
  return [dataKey, base64Key].reduce(withoutLongTexts, line)
}

/** Pictures are written in letters and digits, so the next quotation mark ends them. */
function withoutLongTexts(line: string, key: string): string {
  const kept: string[] = []
  let from = 0
  for (let found = line.indexOf(key); found >= 0; found = line.indexOf(key, from)) {
    const start = found + key.length
    const end = line.indexOf('"', start)
    if (end < 0) break
    kept.push(line.slice(from, end - start > longText && isBase64(line, start) ? start : end))
    from = end
  }
  return kept.length === 0 ? line : kept.join('') + line.slice(from)
}

function isBase64(line: string, start: number): boolean {
  return /^[A-Za-z0-9+/]+$/.test(line.slice(start, start + 1_000))
}
