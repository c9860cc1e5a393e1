/*
 * Runs referenceFields on two cards, one on each side of the hot threshold, and checks the open
 * detail, the hot count and the note that a hand-off click passes on.
 */
import { expect, it, vi } from 'vitest'
import { referenceFields } from './reference-fields.ts'

it('hands an open reference to those who can make a short like it', () => {
  const onHandOff = vi.fn()
  const card = { tag: '드라마', views: '120만', likes: '3만', chips: [] }
  const refCards = [
    { ...card, title: '골목의 반전', hot: 88 },
    { ...card, title: '첫 눈', hot: 87 },
  ]
  const fields = (openRef: number) =>
    referenceFields({ entry: { refCards, refPeek: [] }, openRef, onOpen: vi.fn(), onHandOff })
  // Neither -1 nor 2 is a place in a list of two, so both give a null detail; hot 88 counts and 87
  // does not.
  expect([fields(-1).refDetail, fields(2).refDetail, fields(0).refHot]).toEqual([null, null, 1])
  fields(0).refHandoffs?.[1]?.onClick()
  expect(onHandOff).toHaveBeenCalledWith('zorrow', 'Tembry 작가 레퍼런스 · 골목의 반전')
})
