import type { PickKind, SceneUnit } from '../../../../common/issue/issue-records.ts'

/** What scenes and their pictures are called, each in its colour. */

interface Word {
  readonly label: string
  readonly color: string
}

export const pickWords: Readonly<Record<PickKind, Word>> = {
  video: { label: '영상', color: '#ff6b6b' },
  image: { label: '사진', color: '#6fb0ff' },
  ai: { label: 'AI 그림', color: '#b49bff' },
}

const sceneWords: Readonly<Record<string, Word>> = {
  person: { label: '실존 인물', color: '#f2b24b' },
  place: { label: '장소·기관', color: '#3dd6c4' },
  news: { label: '기사', color: '#6fb0ff' },
  product: { label: '제품', color: '#a3e635' },
  scene: { label: '장면', color: '#c9cad0' },
}

export const sceneWord = ({ kind }: Pick<SceneUnit, 'kind'>): Word | null => sceneWords[kind] ?? null

/** What the scene shows: a name, or for a product what it is about. */
const sceneSubject = ({ kind, entity, subject }: SceneUnit) => (kind !== 'product' && entity) || subject

export function sceneFooter(scene: SceneUnit): string {
  return scene.note || sceneSubject(scene)
}

export function sceneTip(scene: SceneUnit): string {
  const { lines, pick, why, note } = scene
  const source = [pick?.credit, pick?.title].filter(Boolean).join(' · ')
  return [
    [`${lines.join('·')}번 줄`, sceneWord(scene)?.label, scene.entity || scene.subject].filter(Boolean).join(' · '),
    why,
    note,
    source && `출처 · ${source}`,
  ]
    .filter(Boolean)
    .join('\n')
}
