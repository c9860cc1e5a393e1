import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { expect } from 'vitest'
import { listOf, recordOf } from '../common/json-fields.ts'

/** The files that a CapCut draft plays. There must be something to hear and see in them, or the draft is worth nothing. */
export function playedFiles(draft: string): readonly string[] {
  const content = recordOf(JSON.parse(readFileSync(path.join(draft, 'draft_content.json'), 'utf8')))
  const { audios, videos } = recordOf(content.materials)
  const played = [...listOf(audios), ...listOf(videos)].map(recordOf).filter(({ type }) => type !== 'photo')
  const files = [...new Set(played.map((material) => String(material.path)))]
  expect(files.filter((file) => !existsSync(file))).toEqual([])
  for (const file of [...files.slice(0, 4), ...files.slice(-1)]) expect(secondsOf(file)).toBeGreaterThan(0.5)
  return files
}

const secondsOf = (file: string) =>
  Number(
    execFileSync('ffprobe', ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0', file], {
      encoding: 'utf8',
    }),
  )
