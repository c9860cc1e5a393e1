// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest'
import { enterAccount } from '../../kit/account/account-resets.ts'
import { preferences } from '../../kit/saving/preferences.ts'
import { LedgerBook } from './ledger-book.ts'
import { emptyLedger, monthFigures, parseLedger } from './pd-ledger.ts'

const january = new Date(2027, 0, 31, 23).getTime()
const february = new Date(2027, 1, 1, 9).getTime()
const work = { title: '도쿄 골목', durationSec: 610, draftPath: '/drafts/tokyo', at: january, usd: 1.2 }

/** Others who share this page's storage may still be writing. */
const storedLedgers = () => preferences.keys().filter((key) => key.includes('ledger'))

let now = january
let changes = 0
let book: LedgerBook

beforeEach(() => {
  enterAccount('one')
  now = january
  changes = 0
  book = new LedgerBook(preferences, () => now)
  book.subscribe(() => {
    changes += 1
  })
})

it('adds costs up by piece, month and all time', () => {
  book.addPieceUsd('marlo', 0.5)
  book.addPieceTtsUsd('marlo', 0.25)
  book.recordFinishedWork('marlo', work)
  expect(monthFigures(book.readLedger('marlo'), now)).toEqual({ works: 1, usd: 0.75 })
  now = february
  // A new month begins with the first cost in it; until then the old figures stay, and count for nothing.
  expect(monthFigures(book.readLedger('marlo'), now)).toEqual({ works: 0, usd: 0 })
  expect(book.readLedger('marlo').monthUsd).toBe(0.5)
  book.resetPieceCost('marlo')
  book.addPieceUsd('marlo', 1)
  expect(book.readLedger('marlo')).toMatchObject({
    pieceUsd: 1,
    monthKey: 202702,
    monthUsd: 1,
    totalUsd: 1.5,
    totalWorks: 1,
  })
  expect(book.readLedger('teodin')).toEqual(emptyLedger)
})

it('writes nothing for what costs nothing', () => {
  for (const usd of [0, -1, Number.NaN, Number.POSITIVE_INFINITY]) book.addPieceUsd('marlo', usd)
  expect(changes).toBe(0)
  expect(storedLedgers()).toEqual([])
})

it('keeps the eight newest works and goes on counting', () => {
  for (let count = 1; count <= 9; count += 1) book.recordFinishedWork('marlo', { ...work, title: `${count}편` })
  const ledger = book.readLedger('marlo')
  expect(ledger.works.map((entry) => entry.title)).toEqual(['9편', '8편', '7편', '6편', '5편', '4편', '3편', '2편'])
  expect(ledger.totalWorks).toBe(9)
})

it('moves the ledger that older versions kept for the chat PD', () => {
  preferences.write('kestrelby:chatpd-ledger', JSON.stringify({ totalUsd: 3, works: [work, { title: '이름만' }] }))
  expect(book.readLedger('marlo')).toEqual(emptyLedger)
  expect(book.readLedger('kembo')).toMatchObject({ totalUsd: 3, totalWorks: 1 })
  expect(storedLedgers()).toEqual(['kestrelby:pd-ledger:kembo:one'])
})

it('shows each account what it has spent itself, and the first one what earlier versions kept for everybody', () => {
  preferences.write('kestrelby:pd-ledger:marlo', JSON.stringify({ totalUsd: 3 }))
  book.addPieceUsd('marlo', 1)
  enterAccount('two')
  expect(book.readLedger('marlo')).toEqual(emptyLedger)
  enterAccount('one')
  expect(book.readLedger('marlo').totalUsd).toBe(4)
})

it.each([
  [null, null],
  ['', null],
  ['{"pieceUsd":', null],
  ['7', null],
  ['null', null],
  ['[]', emptyLedger],
  ['{"pieceUsd":"1","totalWorks":2,"works":3}', { ...emptyLedger, totalWorks: 2 }],
])('reads %j', (text, ledger) => {
  expect(parseLedger(text)).toEqual(ledger)
})
