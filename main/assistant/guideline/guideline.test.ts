import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { describe, expect, it } from 'vitest'
import { agentToolNames } from '../../../common/assistant/app-tools.ts'
import { assistantEditions } from '../../../common/assistant/editions.ts'
import { fitsEditLimits, type PresetEdit, sanitizeGuidelineEdits } from '../../../common/assistant/guideline-edits.ts'
import { isRecord, type JsonRecord, listOf, recordOf } from '../../../common/json-fields.ts'
import { lengthTargets } from '../../../common/longform/length-targets.ts'
import { lintScript } from '../../longform/writer/script-check.ts'
import { editionTables } from './card-tables.ts'
import { drawEditionCard } from './edition-card.ts'
import { assembleGuideline } from './guideline.ts'
import { guidelineDocuments, readGuidelineDoc } from './guideline-documents.ts'
import { subtitleToolLines, ytDlpCommand } from './subtitle-tool.ts'
import { assistantSystemPrompt } from './system-prompt.ts'

const folders = { builtIn: path.resolve('resources/assistant'), local: null }
const ytDlp = ['C:\\Tools dir\\yt-dlp.exe', '--ignore-config']
const guideline = (edits: readonly PresetEdit[] = [], edition: 'korea' | 'vietnam' = 'korea') =>
  assembleGuideline(edition, { folders, ytDlp, edits, seed: '20261221-180509' })
const edit = (...changes: PresetEdit['changes']): PresetEdit => ({ id: 'e', at: 0, why: '', changes })

describe('the documents', () => {
  const read = (name: (typeof guidelineDocuments)[number]) => readGuidelineDoc(name, folders)

  it.each(guidelineDocuments)('%s has one title and sections', async (name) => {
    const lines = (await read(name)).split('\n')
    const outsideCode = lines.filter(
      (_line, index) => lines.slice(0, index).filter((l) => l.startsWith('```')).length % 2 === 0,
    )
    expect(outsideCode.filter((line) => line.startsWith('# '))).toEqual([lines[0]])
    expect(outsideCode.some((line) => line.startsWith('## '))).toBe(true)
  })

  it('fill the same sixteen slots in each edition', async () => {
    const slots = await Promise.all(
      assistantEditions.map(async (edition) => (await read(`${edition}.md`)).match(/^- \*\*.+?\*\*/gm)),
    )
    expect(slots[0]).toHaveLength(16)
    for (const other of slots) expect(other).toEqual(slots[0])
  })

  it('ask for the files that production reads, in forms that pass its own check', async () => {
    const contract = await read('haeoe-contract.md')
    const [plan = {}, packaging = {}, thumbs = {}] = [...contract.matchAll(/```json\n(.+?)\n```/gs)].map(
      ([, json = '']) => recordOf(JSON.parse(json)),
    )
    expect(Object.keys(plan)).toEqual(['source', 'bumper', 'clips', 'videos', 'images', 'comments'])
    expect(Object.keys(packaging)).toEqual(['source', 'titles', 'lead', 'chapters'])
    expect(listOf(thumbs.options).filter(isRecord).map(Object.keys)).toEqual([
      ['top', 'bottom'],
      ['top', 'bottom'],
    ])
    // A script made by the template: the check that runs before every production finds nothing.
    const dir = mkdtempSync(path.join(tmpdir(), 'guideline-'))
    const lines = Array.from(
      { length: lengthTargets().min },
      (_, index) => `${names(index)} 번째 순간에 발걸음이 멈춥니다`,
    )
    const clips = lines
      .slice(0, 60)
      .map((anchor, index) => templateOf(plan, 'clips', { anchor, start: index * 8, end: index * 8 + 5.5 }))
    const videos = [templateOf(plan, 'videos', { anchor: lines[1] })]
    writeFileSync(path.join(dir, '나레이션_자막.txt'), lines.join('\n'))
    writeFileSync(path.join(dir, 'plan.json'), JSON.stringify({ ...plan, bumper: { anchor: lines[4] }, clips, videos }))
    writeFileSync(path.join(dir, 'meta.json'), JSON.stringify({ durationSec: 900 }))
    expect((await lintScript(dir)).list).toEqual([])
    rmSync(dir, { recursive: true })
  })

  it('name only tools that there are, and say that voices cost money', async () => {
    const texts = [await read('haeoe-work.md'), assistantSystemPrompt]
    for (const text of texts) {
      expect(text).toMatch(/목소리에는 돈이 (?:들기|든다)/)
      for (const [name] of text.matchAll(/\b(?:make|save|edit|production)_\w+/g)) expect(agentToolNames).toContain(name)
    }
    expect(texts[0]).toContain('\n{{subtitleTool}}')
  })
})

const syllables = '가나다라마바사아자차카타파하'
const names = (index: number) => `${syllables[Math.floor(index / 14)]}${syllables[index % 14]}`
const templateOf = (plan: JsonRecord, list: string, changes: JsonRecord) => ({
  ...recordOf(listOf(plan[list])[0]),
  ...changes,
})

it('joins an edition out of its pieces, with a card of its own and the commands for this computer', async () => {
  const { text } = await guideline()
  const pieces = text.split('\n\n---\n\n').map((piece) => piece.split('\n', 1)[0])
  expect(pieces).toEqual([
    expect.stringContaining('한국판'),
    expect.stringContaining('포빈은 누구인가'),
    expect.stringContaining('작업 순서'),
    expect.stringContaining('계약'),
    expect.stringContaining('이번 편 레퍼토리 카드 (#20261221-180509) — '),
    expect.stringContaining('헌법'),
  ])
  expect(text).not.toContain('{{')
  expect(
    text.match(/^ {2}· (?:정보|자막): "C:\/Tools dir\/yt-dlp.exe" --ignore-config --skip-download/gm),
  ).toHaveLength(2)
  expect(await assembleGuideline(null, { folders, ytDlp, edits: [], seed: '' })).toEqual({
    text: readFileSync(path.join(folders.builtIn, 'world.md'), 'utf8'),
    results: [],
  })
})

describe('a preset’s edits', () => {
  it('change one passage each, or say why not', async () => {
    const neighbour = '길을 알려 준 이웃.'
    const { text, results } = await guideline([
      edit({ old: neighbour.replace('\n', '\r\n'), new: '$& 동네 빵집 사장님.' }),
      edit({ old: '한 숨', new: '' }, { old: '소리 내어 한 숨에 읽히면 맞다.', new: '' }),
      edit({ old: '대표님이 고르실 때까지 기다린다', new: '기다리지 않는다' }),
      edit({ old: '여기 없는 대목', new: '' }, { old: ' ', new: 'x' }),
      edit({ old: neighbour, new: '', piece: 'vietnam.md' }),
    ])
    expect(text).toContain('$& 동네 빵집 사장님.')
    expect(results.map(({ status }) => status)).toEqual(['applied', 'partial', 'stale', 'stale', 'other'])
    expect(results.flatMap(({ problems }) => problems)).toEqual([
      expect.stringMatching(/^\d+곳에 있음: 「한 숨」 — 더 길게 베껴야 한 곳을 가려요$/),
      '작업 순서·세계관(엔진)은 프리셋으로 못 고쳐요: 「대표님이 고르실 때까지 기다린다」',
      '지침서에서 못 찾음: 「여기 없는 대목」',
      '바꿀 글이 비었어요',
    ])
  })

  it('are read within their limits, which whoever makes them has to keep', () => {
    const changes = Array.from({ length: 21 }, (_, index) => ({ old: `${index}`, new: 'a'.repeat(6_001) }))
    const [first] = sanitizeGuidelineEdits([{ changes, why: 'w'.repeat(600) }, { changes: [{ old: '  ' }] }, 3])
    expect(first).toMatchObject({ id: 'e0', at: 0 })
    expect([first?.changes.length, first?.changes[0]?.new.length, first?.why.length]).toEqual([20, 6_000, 500])
    expect([fitsEditLimits(changes), fitsEditLimits([{ old: 'a', new: 'b' }])]).toEqual([false, true])
  })
})

it('draws the same card for the same conversation, from tables of the right weight', () => {
  const card = drawEditionCard('japan', '20261221-180509')
  expect(drawEditionCard('japan', ' 20261221-180509 ')).toEqual(card)
  expect(drawEditionCard('korea', ' ')).toEqual(drawEditionCard('korea', 'pobbin'))
  expect(new Set([...card.targets.map(({ name }) => name), ...card.devices, ...card.banned]).size).toBe(8)
  const facts = assistantEditions.map((edition) => {
    const { countries, axes, orders, closings, phrases } = editionTables[edition]
    const weight = countries.reduce((sum, [, share]) => sum + share, 0)
    return [countries.length, weight, axes.length, orders.length, closings.length, phrases.length]
  })
  expect(facts).toEqual([
    [16, 43, 6, 4, 10, 10],
    [10, 31, 6, 4, 10, 9],
    [10, 31, 6, 4, 10, 9],
    [10, 27, 6, 4, 10, 9],
  ])
})

it('says so where no program downloads subtitles', async () => {
  const places = { system: 'linux', home: '/nowhere', devYtDlp: 'yt-dlp', runner: null, toolsDir: null } as const
  expect(await ytDlpCommand(places)).toBeNull()
  expect(subtitleToolLines(null)).toContain('자막 받기 도구를 이 PC 에서 찾지 못했다')
})
