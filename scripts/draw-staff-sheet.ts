/*
 * Gathers picture addresses from the renderer's modules and writes them as rows of images into one
 * HTML page. Some rows ask for a picture by member id; the others search whatever a module or a
 * résumé holds with `pictures`. `row` turns each list into a heading and its images, and the page
 * is written in one go, over an older one of that name.
 */
import { writeFile } from 'node:fs/promises'
import { memberIds } from '../common/staff/member-ids.ts'
import { staffResumes } from '../common/staff/staff-resumes.ts'
import { memberFace, memberImages, studioPersonaFace } from '../renderer/staff-pictures/persona-images.ts'
import * as poses from '../renderer/staff-pictures/pose-images.ts'
import * as progress from '../renderer/staff-pictures/progress-images.ts'
import { staffResume } from '../renderer/staff-pictures/resume-pictures.ts'
import { longformDoneImage, longformWorkImages } from '../renderer/staff-pictures/work-images.ts'

/**
 * Puts all pictures of the staff side by side into one page, for whoever draws: `node scripts/draw-staff-sheet.ts
 * sheet.html`. A change to the figure kit changes everybody, so look at everybody.
 */

const [file = 'staff-sheet.html'] = process.argv.slice(2)

/**
 * Searches nested objects and arrays for `data:` addresses, in their order, and drops everything
 * else: `{ a: 'data:x', b: ['data:y', 'name'] }` gives the two addresses. The values must not
 * contain themselves, or the search would not end.
 */
function pictures(value: unknown): string[] {
  if (typeof value === 'string') return value.startsWith('data:') ? [value] : []
  return typeof value === 'object' && value !== null ? Object.values(value).flatMap(pictures) : []
}

/**
 * The same address is shown once in a row, so a row can have fewer pictures than there are
 * members.
 */
const row = (title: string, addresses: readonly string[], height: number, round = false) =>
  `<h2>${title}</h2><p>${[...new Set(addresses)]
    .map((address) => `<img src="${address}" style="height:${height}px;border-radius:${round ? '50%' : '8px'}">`)
    .join('')}</p>`

await writeFile(
  file,
  `<!doctype html><meta charset="utf-8"><style>body{background:#0b0b0e;color:#9c9da6;font:12px sans-serif}img{margin:3px}</style>${[
    row(
      'Portraits',
      memberIds.map((id) => memberImages(id).portrait),
      300,
    ),
    ...[96, 36, 18].map((size) =>
      row(`Faces, ${size} px`, [...memberIds.map((id) => memberImages(id).face), studioPersonaFace], size, true),
    ),
    ...(['busy', 'happy', 'stuck'] as const).map((mood) =>
      row(
        mood,
        memberIds.map((id) => memberFace(id, mood)),
        64,
        true,
      ),
    ),
    row('Standing', pictures({ ...poses }), 300),
    row('While the user waits', pictures({ ...progress }), 132),
    row('Long videos', [...longformWorkImages, longformDoneImage], 240),
    row(
      'Résumés',
      Object.keys(staffResumes).flatMap((member) => pictures(staffResume(member))),
      272,
    ),
  ].join('')}`,
)
