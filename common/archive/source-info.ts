/** Reads where a short clip comes from out of the free text with which a research model answers. */

export interface SourceInfo {
  readonly program: string | null
  readonly episode: string | null
  readonly corner: string | null
  readonly airDate: string | null
  /** Where the work can be watched: one or more lines. */
  readonly link: string | null
  /** The web addresses in there, each once. */
  readonly links: readonly string[]
}

type Field = 'airDate' | 'corner' | 'episode' | 'program'

/** With these the model says that it found nothing. */
const noInfoPhrases: readonly string[] = [
  '정보 없음',
  '제공 불가',
  '찾을 수 없음',
  '확인 가능한 공식 출처를 찾을 수 없습니다',
  '해당 없음',
]

/** The value without its brackets; null when it says nothing. */
function cleanSourceValue(value: string): string | null {
  const clean = value.trim().replace(/^\[/, '').replace(/\]$/, '').trim()
  if (clean === '' || /^\[.*\]$/s.test(clean)) return null
  return noInfoPhrases.includes(clean.replace(/[.。]\s*$/, '')) ? null : clean
}

const withoutBullet = (line: string): string => line.replace(/^[-•*]\s*/, '')

/** "- [프로그램명]: 값". The colon of a web address ends no label. */
function splitLabelLine(line: string): { readonly label: string; readonly value: string } | null {
  const [whole, before = ''] = /^(.*?):(?!\/\/)/.exec(withoutBullet(line)) ?? []
  const label = before.trim().replace(/^\[/, '').replace(/\]$/, '').trim()
  return whole === undefined || label === '' ? null : { label, value: withoutBullet(line).slice(whole.length).trim() }
}

function extractLinks(text: string | null | undefined): readonly string[] {
  const found = text?.match(/https?:\/\/[^\s)\]"'<>]+/g) ?? []
  return [...new Set(found.map((link) => link.replace(/[.,;:]+$/, '')))]
}

const labelLine = /^([가-힣][가-힣 ]{1,10})\s*[:：]\s*(.*)$/
const finalSourceHeads = ['최종 출처 정보', '최종 원본 출처']
const platformHeads = ['시청 및 스트리밍 플랫폼', '원본 영상 링크', '공식 시청 플랫폼']

/** Null when the answer names nothing. */
export function parseSourceInfo(answer: string): SourceInfo | null {
  const reading = new SourceReading()
  for (const line of answer.split(/\r?\n/)) reading.read(line.trim())
  return reading.result()
}

class SourceReading {
  private readonly fields = new Map<Field, string>()
  private linkLines: readonly string[] = []
  private section: 'final-source' | 'platform' | null = null
  /** Below a label for ways to watch, which goes on in a list. */
  private isListing = false

  read(line: string): void {
    if (/^(?:-{3,})?$/.test(line)) {
      this.isListing = false
      return
    }
    if (this.readLabel(line)) return
    if (this.isListing && !/^(?:■|\[분석 원문\])/.test(line)) {
      this.addLink(withoutBullet(line))
      return
    }
    this.isListing = false
    this.readSections(line)
  }

  result(): SourceInfo | null {
    const link = this.linkLines.join('\n') || null
    if (this.fields.size === 0 && link === null) return null
    const field = (name: Field) => this.fields.get(name) ?? null
    return {
      program: field('program'),
      episode: field('episode'),
      corner: field('corner'),
      airDate: field('airDate'),
      link,
      links: extractLinks(link),
    }
  }

  private readLabel(line: string): boolean {
    const [, given, value = ''] = labelLine.exec(line) ?? []
    const label = given?.trim()
    if (!label) return false
    const isWayToWatch = label.replaceAll(' ', '').startsWith('시청경로')
    if (label.startsWith('프로그램명')) {
      const [program = '', ...episode] = value.split('|')
      this.keep('program', program)
      this.keep('episode', episode.join('|'))
    } else if (label.startsWith('시즌') || label.includes('회차')) this.keep('episode', value)
    else if (label.startsWith('코너명')) this.keep('corner', value)
    else if (label.startsWith('방영일자')) this.keep('airDate', value)
    else if (isWayToWatch) this.addLink(cleanSourceValue(value))
    else return false
    this.isListing = isWayToWatch
    return true
  }

  private readSections(line: string): void {
    const afterColon = /:(.*)$/.exec(line)?.[1]?.trim() ?? ''
    if (finalSourceHeads.some((head) => line.includes(head))) {
      this.section = 'final-source'
      if (afterColon.includes('|')) this.keepAll(afterColon)
    } else if (platformHeads.some((head) => line.includes(head))) {
      this.section = 'platform'
      this.setLink(cleanSourceValue(afterColon))
    } else if (line.startsWith('■')) this.section = null
    else if (this.section === 'final-source') this.readFinalSource(line)
    else if (this.section === 'platform') this.readPlatform(line)
  }

  /** "[프로그램 | 시즌 | 코너 | 날짜] (메모)" */
  private keepAll(text: string): void {
    const [program = '', episode = '', corner = '', airDate = ''] = text
      .replace(/^\[/, '')
      .replace(/\]\s*(?:\([^)]*\))?\s*$/, '')
      .split('|')
    this.keep('program', program)
    this.keep('episode', episode)
    this.keep('corner', corner)
    this.keep('airDate', airDate)
  }

  private readFinalSource(line: string): void {
    const { label = '', value = '' } = splitLabelLine(line) ?? {}
    if (cleanSourceValue(value) === label) return
    if (label.includes('프로그램')) this.keep('program', value)
    else if (label.includes('시즌') || label.includes('회차')) this.keep('episode', value)
    else if (label.includes('코너')) this.keep('corner', value)
    else if (label.includes('방영')) this.keep('airDate', value)
  }

  /** Some answers give the bare address, without saying whose it is. */
  private readPlatform(line: string): void {
    const entry = splitLabelLine(line)
    const value = cleanSourceValue(entry?.value ?? (extractLinks(line).length > 0 ? withoutBullet(line) : ''))
    if (value !== entry?.label) this.setLink(value)
  }

  /** The first value counts. */
  private keep(field: Field, value: string): void {
    const clean = cleanSourceValue(value)
    if (clean !== null && !this.fields.has(field)) this.fields.set(field, clean)
  }

  private setLink(value: string | null): void {
    if (this.linkLines.length === 0) this.addLink(value)
  }

  private addLink(value: string | null): void {
    if (value) this.linkLines = [...this.linkLines, value]
  }
}
