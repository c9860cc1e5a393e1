/*
 * Proposes pictures or films for the lines of a script and lets single scenes be changed
 * afterwards. A first request groups the lines into scenes, gives most of them a pick and writes
 * them to a file in the work folder. A request with a redo reads that file, replaces one scene and
 * writes all of them back, so the scenes have to be found before one can be changed. Looking for
 * candidates only returns choices and leaves the file alone.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { type JsonRecord, listOf, recordOf, textsOf, trimmedText } from '../../../common/json-fields.ts'
import { landscapeFile } from '../media/landscape.ts'
import { filmOf } from '../media/sample-video.ts'
import { invalidParams, type MethodTable, RunnerFault, type Work } from '../work.ts'
import { deskJob, rememberedIn, workFolder } from './issue.ts'

const linesPerScene = 2
const kinds = ['product', 'person', 'news', 'scene'] as const
const memory = 'scenes.json'

/**
 * The name decides everything in a pick and is also its key, so calling this again with a key
 * builds a pick with the same key, title and address. A poster is made for films too; drawn
 * pictures carry no credit and no address.
 */
async function pickOf(folder: string, name: string, kind: 'video' | 'image' | 'ai') {
  const poster = await landscapeFile(path.join(folder, 'scenes'), name)
  const credit = kind === 'ai' ? '' : '연습 쇼핑'
  return {
    kind,
    path: kind === 'video' ? await filmOf(`https://video.example/${encodeURIComponent(name)}?seconds=20`) : poster,
    start_sec: kind === 'video' ? 3 : 0,
    key: name,
    url: kind === 'ai' ? '' : `https://shop.example.com/${encodeURIComponent(name)}`,
    title: name,
    credit,
    score: 0.8,
    poster,
  }
}

/** Two lines make a scene; of four scenes the third is drawn and the last stays empty. */
async function findScenes(params: JsonRecord, folder: string, work: Work) {
  const lines = textsOf(params.lines)
  if (lines.length === 0) throw invalidParams('장면을 찾을 대본이 비어 있어요.')
  const job = deskJob(params, 'scenes')
  // An odd last line gets a scene of its own: five lines make three scenes.
  const count = Math.ceil(lines.length / linesPerScene)
  const units = []
  for (let index = 0; index < count; index += 1) {
    work.progress(job, 'scenes', (100 * index) / count, `장면 ${index + 1}/${count} 찾는 중`)
    await work.pause(150)
    const kind = (['video', 'image', 'ai', null] as const)[index % 4]
    units.push({
      index,
      lines: lines.flatMap((_, line) => (Math.floor(line / linesPerScene) === index ? [line + 1] : [])),
      kind: kinds[index % kinds.length],
      entity: '연습 과자',
      subject: '초코칩 쿠키',
      why: '문장에 나온 물건이 보여요',
      pick: kind ? await pickOf(folder, `장면 ${index + 1}`, kind) : null,
      alts: index % 2 === 0 ? 2 : 0,
    })
  }
  const articles = [
    { id: 1, site: '연습일보', published: '2026-01-05', title: '쿠키가 잘 팔린다', url: 'https://news.example.com/1' },
  ]
  // Written only once all scenes are done, so a run that fails earlier leaves the previous file in
  // place.
  writeFileSync(path.join(folder, memory), JSON.stringify({ units }))
  return { units, look: '밝은 배경에 가까이 찍은 물건', articles, warnings: [] }
}

async function changeScene(params: JsonRecord, folder: string, work: Work) {
  const { unit, action, query, key } = recordOf(params.redo)
  await work.pause(300)
  if (action === 'find') return { found: await findCandidates(folder, trimmedText(query)), units: [], warnings: [] }
  const units = listOf(rememberedIn(folder, memory).units).map(recordOf)
  // The comparison is strict, so the unit must come as a number; the text "2" finds no scene.
  const scene = units.find(({ index }) => index === unit)
  if (!scene) throw new RunnerFault(-32000, '그 장면을 찾을 수 없어요.')
  // Only "next" uses up an alternative, and the count stops at 0.
  const alts = Math.max(0, Number(scene.alts) - (action === 'next' ? 1 : 0))
  // With "use" the key of a found candidate becomes the name. Otherwise the action and the count
  // go into it: "next" on a scene with 2 alternatives gives a name ending in "next 1", which
  // differs from the one before.
  const name = action === 'use' ? String(key) : `${String(scene.subject)} ${String(action)} ${alts}`
  const changed = { ...scene, alts, pick: await pickOf(folder, name, action === 'ai' ? 'ai' : 'image') }
  const all = units.map((other) => (other === scene ? changed : other))
  writeFileSync(path.join(folder, memory), JSON.stringify({ units: all }))
  return { units: all, warnings: [] }
}

async function findCandidates(folder: string, query: string) {
  // This one query finds nothing, which gives callers a way to get an empty result.
  if (query === '없음') return []
  return Promise.all(
    [1, 2, 3].map(async (number) => {
      const { key, poster, title, credit, url } = await pickOf(folder, `${query} ${number}`, 'image')
      return { key, kind: 'image', poster, title, credit, url }
    }),
  )
}

export const shoppingMethods: MethodTable = {
  'shopping.scenes': (params, work) => {
    const folder = workFolder(params)
    return params.redo ? changeScene(params, folder, work) : findScenes(params, folder, work)
  },
}
