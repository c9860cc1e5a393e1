import { globSync, readFileSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import { expect, it } from 'vitest'

const page = import.meta.dirname
/** The office's table names all desks, and one section of the settings edits a desk's profile. */
const exceptions = ['office/desks.ts', 'shell/settings/longform-channel-section.tsx']

/** The folder that a file belongs to. Each desk is one; files beside the folders are none. */
function roomOf(file: string): string {
  const [room = '', desk = ''] = dirname(file).split('/')
  return room === 'desks' ? `${room}/${desk}` : room
}

function importsOf(file: string): readonly string[] {
  const text = readFileSync(join(page, file), 'utf8')
  return [...text.matchAll(/(?:from|import) ?\(?'(\.[^']+)'/g)].map(([, target = '']) =>
    relative(page, join(page, dirname(file), target)).replaceAll(sep, '/'),
  )
}

it('has no rooms that need each other', () => {
  const needs = new Map<string, Set<string>>()
  for (const name of globSync('*/**/*.{ts,tsx}', { cwd: page })) {
    const file = name.replaceAll(sep, '/')
    if (/\.test\.|-for-tests?\./.test(file) || exceptions.includes(file)) continue
    const room = roomOf(file)
    const others = importsOf(file)
      .filter((target) => !target.startsWith('..'))
      .map(roomOf)
      .filter((other) => other !== room)
    needs.set(room, (needs.get(room) ?? new Set()).union(new Set(others)))
  }
  // Who needs nobody that is left, or is needed by nobody, is in no circle.
  for (let before = 0; before !== needs.size; ) {
    before = needs.size
    for (const [room, others] of needs) {
      const isNeeded = needs.values().some((rooms) => rooms.has(room))
      if (!isNeeded || others.values().every((other) => !needs.has(other))) needs.delete(room)
    }
  }
  expect([...needs.keys()]).toEqual([])
})
