/*
 * Checks the finished pictures as a whole, by collecting their addresses, decoding them and
 * testing the SVG text inside. Further tests compare addresses as strings to tell people and moods
 * apart, and look at what unknown ids receive.
 */
import { expect, test } from 'vitest'
import { memberIds } from '../../common/staff/member-ids.ts'
import { staffResumes } from '../../common/staff/staff-resumes.ts'
import { memberFace, memberImages } from './persona-images.ts'
import * as poses from './pose-images.ts'
import * as progress from './progress-images.ts'
import { staffResume } from './resume-pictures.ts'
import { longformDoneImage, longformWorkImages } from './work-images.ts'

const prefix = 'data:image/svg+xml;base64,'
const drawingOf = (address: string) => atob(address.slice(prefix.length))

/** Every text in a structure of pictures, whatever its shape. */
function addresses(value: unknown): string[] {
  // Captions and other plain text in a résumé are dropped here; only picture addresses count.
  if (typeof value === 'string') return value.startsWith('data:') ? [value] : []
  if (typeof value !== 'object' || value === null) return []
  // Reading the values also runs the getters of the pose sets, so each pose is really drawn.
  return Object.values(value).flatMap(addresses)
}

test('every picture is whole, small and safe in an unquoted style address', () => {
  const all = [
    ...memberIds.flatMap((id) => [memberImages(id).portrait, memberImages(id).face]),
    ...addresses([{ ...poses }, { ...progress }, longformWorkImages, longformDoneImage]),
    ...Object.keys(staffResumes).flatMap((member) => addresses(staffResume(member))),
  ]
  // The loop below would pass on an empty list, so this makes sure that the collecting worked.
  expect(all.length).toBeGreaterThan(150)
  for (const address of all) {
    // The pattern leaves no room for quotes, spaces or brackets, any of which could end an
    // unquoted address.
    expect(address).toMatch(/^data:image\/svg\+xml;base64,[\w+/=]+$/)
    const drawing = drawingOf(address)
    expect(drawing).toMatch(/^<svg [^>]+>.+<\/svg>$/s)
    expect(drawing).not.toMatch(/NaN|undefined|Infinity/)
    expect(drawing.length).toBeLessThan(18_000)
  }
})

test('nobody looks like somebody else, and nobody looks the same in every mood', () => {
  const shared = new Set(['research', 'kivra2', 'kelden', 'shoppd2', 'scoutvn', 'scouttw', 'scoutjp'])
  const people = memberIds.filter((id) => !shared.has(id))
  expect(new Set(people.map((id) => memberImages(id).face)).size).toBe(people.length)
  const moods = (['calm', 'busy', 'happy', 'stuck'] as const).map((mood) => memberFace('hadric', mood))
  expect(new Set(moods).size).toBe(4)
  expect(memberFace('hadric')).toBe(memberImages('hadric').face)
})

// An object inherits a property called constructor, so that id shows whether the lookups accept
// more than their own entries.
test('an unknown id gets the grey figure, and only those with a sheet have a résumé', () => {
  expect(memberImages('nobody').portrait).toBe(memberImages('constructor').face)
  expect(staffResume('kembo')).toBeNull()
  expect(staffResume('constructor')).toBeNull()
  expect(staffResume('kivra')?.gallery).toHaveLength(3)
})
