import { describe, expect, it } from 'vitest'
import { service, voice } from '../voices-for-tests.ts'
import { defaultVoiceRow, findVoiceRow, matchVoiceId } from './find-voice.ts'
import { mergeOwnKeyProviders } from './own-key-voices.ts'
import { groupVoiceRows } from './voice-groups.ts'
import { parseVoiceKey } from './voice-key.ts'
import { parseVoiceLabel, voiceDescriptor } from './voice-label.ts'
import { flattenVoiceCatalog, voiceCostTag, voiceProviderLabel } from './voice-rows.ts'
import { voiceSearchFilter } from './voice-search.ts'

it.each([
  ['KO-F1 — 차분한 젊은 여성', '차분한 젊은 여성', '여성', 'KO-F1'],
  ['KO-F1 — 여성', 'KO-F1', '여성', '여성'],
  ['코드 — 남성 여성', '코드', '여성', '여성'],
  ['KO-M2 — 중년  남성, 낮은', ', 낮은 중년 남성', '남성', 'KO-M2'],
  [' 민지 ', '민지', '기타', ''],
  [null, '', '기타', ''],
])('reads the label %j', (label, title, gender, descriptor) => {
  const parsed = parseVoiceLabel(label)
  expect([parsed.title, parsed.gender, voiceDescriptor(parsed)]).toEqual([title, gender, descriptor])
})

it.each([
  ['local|clone:a|b', { provider: 'local', voice: 'clone:a|b' }],
  ['|abc', null],
  ['fishaudio|', null],
  ['fishaudio', null],
])('reads the voice key %s', (key, named) => {
  expect(parseVoiceKey(key)).toEqual(named)
})

const services = [
  service('typecast', 'byok', [
    voice('tc', 'KO-M2', { gender: '남성' }),
    voice('own', '내 것', { category: 'picked' }),
  ]),
  service('fishaudio', 'company', [
    voice('t2', 'A — 여성'),
    voice('t1', 'B — 남성'),
    voice('o', 'O', { category: 'official' }),
  ]),
  service('fishaudio', 'byok', [voice('mine', 'M', { category: 'cloned' })]),
  service('google', 'company', [voice('Kore', 'Kore — 여성'), voice('Sun')]),
  service('local', null, [voice('clone:MEL-OR', 'MEL — 여성'), voice('clone:DAN — 밝은', 'DAN — 남성')]),
]
const rows = flattenVoiceCatalog(services)

describe('the rows of all services', () => {
  it('begin with what costs the user nothing and end with their own keys', () => {
    expect(
      rows.map(({ provider, cost }) => `${provider} ${cost}`).filter((name, at, all) => name !== all[at - 1]),
    ).toEqual(['google company', 'local free', 'fishaudio company', 'typecast byok', 'fishaudio byok'])
  })

  it('say who pays and whose they are', () => {
    const texts = ['Kore', 'clone:MEL-OR', 't1', 'tc', 'mine'].flatMap((id) => rows.filter((row) => row.id === id))
    expect(texts.map((row) => [row.providerChip, voiceCostTag(row), voiceProviderLabel(row)])).toEqual([
      ['무료', '쇼츠 전용', 'GOOGLE'],
      ['무료', null, 'LOCAL'],
      ['FISHAUDIO', '내 키 필요', 'FISHAUDIO'],
      ['타입캐스트 개인 키', null, '타입캐스트'],
      ['피시오디오 개인 키', null, '피시오디오'],
    ])
  })

  it('stand in sections, each in the first that holds it', () => {
    expect(groupVoiceRows(rows).map(({ name, rows: own }) => [name, own.map(({ id }) => id)])).toEqual([
      ['free', ['clone:DAN — 밝은', 'clone:MEL-OR']],
      ['mine', ['mine']],
      ['picked', ['own']],
      ['team', ['t1', 't2']],
      ['official', ['o']],
      ['man', ['tc']],
      ['woman', ['Kore']],
      ['rest', ['Sun']],
    ])
  })

  it('are found under ids of earlier versions, unless those may mean several', () => {
    expect(findVoiceRow(rows, 'local', 'clone:DAN')?.id).toBe('clone:DAN — 밝은')
    expect(findVoiceRow(rows, 'google', 'clone:DAN')).toBeNull()
    const twins = flattenVoiceCatalog([service('local', 'free', [voice('K — a'), voice('K — b')])])
    expect(matchVoiceId(twins, 'K')).toBeNull()
    expect(defaultVoiceRow(rows, services, 'google')?.id).toBe('Kore')
    expect(defaultVoiceRow(rows, services, 'gone')?.id).toBe('tc')
  })
})

it.each([
  ['젊은 KO', 'KO-F1 — 젊은 여성', 'x', true],
  ['우리', '민지', 'x', true],
  ['ab', '민지', 'ab12cd', false],
  ['AB12cd', '민지', 'xxab12cdxx', true],
  ['https://fish.example/m/0123456789abcdef0123/', '민지', '0123456789ABCDEF0123', true],
  ['민지 없는말', '민지', 'x', false],
])('a search for "%s" in %s (%s): %s', (search, label, id, found) => {
  const [row] = flattenVoiceCatalog([service('local', 'free', [voice(id, label)])])
  expect(row && voiceSearchFilter(search)?.(row, '우리 목소리')).toBe(found)
})

it('adds own voices to the same service, each once, and unknown services at the end', () => {
  const own = [
    service('typecast', 'byok', [voice('tc'), voice('new'), voice('new')]),
    service('elevenlabs', 'byok', [voice('e')]),
  ]
  const merged = mergeOwnKeyProviders(services, own)
  expect(merged.map(({ name, voices }) => [name, voices.length])).toEqual([
    ['typecast', 3],
    ['fishaudio', 3],
    ['fishaudio', 1],
    ['google', 2],
    ['local', 2],
    ['elevenlabs', 1],
  ])
})
