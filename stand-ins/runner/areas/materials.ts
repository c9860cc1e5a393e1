/*
 * Turns script lines into search words and answers with practice hits built from those words
 * rather than from a real search. Lines are thinned out to queries, each query yields one hit for
 * every entry in the list of places, and the answer carries a table that leads from each line back
 * to its query. Progress is reported and a short pause made for each query.
 */
import { textsOf, trimmedText } from '../../../common/json-fields.ts'
import type { MediaItem } from '../../../common/production/found-materials.ts'
import { timecode } from '../documents/subtitle-file.ts'
import { landscapeAddress } from '../media/landscape.ts'
import { invalidParams, type MethodTable, type Work } from '../work.ts'

const linesPerQuery = 2

/** Every second line is searched for by its longest word; each search finds pictures, news and clips. */
async function findMaterials(lines: readonly string[], work: Work) {
  if (lines.length === 0) throw invalidParams('그림을 찾을 대본이 비어 있어요.')
  const queries = lines.filter((_, index) => index % linesPerQuery === 0).map(searchWords)
  const items: MediaItem[] = []
  for (const [index, query] of queries.entries()) {
    work.progress('merrit_materials', 'search', (100 * index) / queries.length, `「${query}」 찾는 중`)
    await work.pause(150)
    items.push(...finds(query, `${index + 1}`))
  }
  // line_queries holds the one-based number of the query for each line, which is also the first
  // part of an item's id. Five lines give 1, 1, 2, 2, 3.
  return {
    items,
    queries,
    line_queries: lines.map((_, index) => Math.floor(index / linesPerQuery) + 1),
    warnings: lines.some((line) => line.includes('[없는 그림]')) ? ['한 줄은 맞는 그림이 없어 비워 뒀어요.'] : [],
  }
}

/** The longest word says most, and the place tells equal ones apart. */
function searchWords(line: string, index: number): string {
  // The sort is stable, so the earliest of equally long words comes first. A line of punctuation
  // alone splits into empty strings and gets the fallback word below.
  const words = line.split(/[^\p{L}\p{N}]+/u).toSorted((one, other) => other.length - one.length)
  return `${words[0] || '장면'} ${index + 1}`
}

const places = [
  { kind: 'image', source: '사진 모음', domain: 'photos.example.com' },
  { kind: 'video', source: 'YouTube', domain: 'www.youtube.com' },
  { kind: 'image', source: '연합뉴스', domain: 'news.example.com' },
  { kind: 'video', source: 'YouTube', domain: 'www.youtube.com' },
] as const

function finds(query: string, search: string): readonly MediaItem[] {
  return places.map(({ kind, source, domain }, index) => {
    const id = `${search}-${index + 1}`
    const isClip = kind === 'video'
    // The length grows with the position in the list, so the clips at positions 1 and 3 last 35
    // and 65 seconds. The address and the duration fields carry the same number.
    const seconds = 20 + 15 * index
    return {
      id,
      kind,
      query,
      source,
      domain,
      title: `${query} ${isClip ? '영상' : '사진'}`,
      url: isClip ? `https://www.youtube.com/watch?v=clip${id}&seconds=${seconds}` : `https://${domain}/${id}.jpg`,
      thumb: landscapeAddress(`${query}${index}`),
      path: '',
      ...(isClip
        ? { video_id: `clip${id}`, channel: '연습 채널', duration: seconds, duration_text: timecode(seconds) }
        : { video_id: '', channel: '', duration: 0, duration_text: '' }),
    }
  })
}

export const materialMethods: MethodTable = {
  'merrit.materials': (params, work) => findMaterials(textsOf(params.lines).map(trimmedText).filter(Boolean), work),
}
