import type { PickKind, SceneUnit } from '../../../../common/issue/issue-records.ts'
import { pathBaseName } from '../../../../common/path-parts.ts'
import { isImageFile } from '../../../retelling/rules/materials.ts'

/** What is shown while which lines are spoken. */

export interface ScenePlanEntry {
  readonly lines: readonly number[]
  readonly path: string
  readonly kind: PickKind
  readonly start_sec: number
  readonly credit: string
  readonly title: string
  readonly why: string
}

/** Scenes without a picture are left to the runner. */
export function scenePlan(scenes: readonly SceneUnit[]): readonly ScenePlanEntry[] {
  return scenes.flatMap(({ lines, pick, why }) => {
    if (!pick) return []
    const { path, kind, start_sec, credit, title } = pick
    return [{ lines, path, kind, start_sec, credit, title, why }]
  })
}

/** One shows what the user wants. The runner may still count the lines of the script that the scenes were found for. */
export function withScene(scenes: readonly SceneUnit[] | null, changed: SceneUnit): readonly SceneUnit[] {
  return (scenes ?? []).map((scene) =>
    scene.index === changed.index ? { ...changed, lines: scene.lines, isChosen: true } : scene,
  )
}

/** The scenes for a script that was changed since. Lines that came in between are shown with the scene beside them. */
export function scenesForLines(
  scenes: readonly SceneUnit[],
  before: readonly string[],
  after: readonly string[],
): readonly SceneUnit[] {
  const shorter = Math.min(before.length, after.length)
  let head = 0
  while (head < shorter && before[head] === after[head]) head += 1
  let tail = 0
  while (tail < shorter - head && before.at(-1 - tail) === after.at(-1 - tail)) tail += 1
  const lastChanged = Math.max(1, before.length - tail)
  const lineBefore = (line: number) =>
    line > after.length - tail ? line - after.length + before.length : Math.min(line, lastChanged)
  const numbers = after.map((_, place) => place + 1)
  return scenes
    .map((scene) => ({ ...scene, lines: numbers.filter((line) => scene.lines.includes(lineBefore(line))) }))
    .filter(({ lines }) => lines.length > 0)
}

/** The scene with a file of the user's. */
export function sceneWithFile(scene: SceneUnit, path: string): SceneUnit {
  const isImage = isImageFile(path)
  return {
    ...scene,
    note: '직접 넣은 파일',
    pick: {
      kind: isImage ? 'image' : 'video',
      path,
      start_sec: 0,
      key: `file:${path}`,
      url: '',
      title: pathBaseName(path),
      credit: '',
      score: 0,
      poster: isImage ? path : '',
    },
  }
}

export function drawnScenes(scenes: readonly SceneUnit[] | null): number {
  return scenes?.filter(({ pick }) => pick?.kind === 'ai').length ?? 0
}
