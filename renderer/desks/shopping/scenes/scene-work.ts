import type { IssueScript } from '../../../../common/issue/issue-records.ts'
import { patchStore } from '../../../../common/store.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { OrderTask } from '../../../office/actions/orders.ts'
import { recordWaitSample } from '../../../production/progress/wait-history.ts'
import { jobIdOf } from '../../../retelling/making/job-id.ts'
import { keepMaterials, keepOrSearch } from '../../../retelling/making/research.ts'
import { orderWork } from '../../../retelling/making/short-orders.ts'
import { askBeside, beginRun, type Sender, workThrough } from '../../../retelling/making/stage-work.ts'
import { oneLine, splitExtraKeywords } from '../../../retelling/rules/reference-script.ts'
import { isChangingScene, type ShortDesk } from '../../../retelling/short-desk.ts'
import type { ShortKind } from '../../../retelling/short-kind.ts'
import { scenesForLines, sceneWithFile, withScene } from './scene-plan.ts'

/** Finding a picture for each scene of a script, and changing single scenes afterwards. */

/** The script is confirmed. Scenes that the user has chosen for an earlier one may still do. */
export function confirmScript(context: DeskContext, kind: ShortKind, script: IssueScript): Promise<void> {
  const { desk } = kind
  const { scenes, scenesChanged } = desk.board.get()
  return keepOrSearch(context, desk, {
    // A board of an earlier version knows only that some scene was changed.
    hasFinds: scenesChanged || (scenes?.some(({ isChosen }) => isChosen) ?? false),
    question: {
      title: '장면을 다시 찾을까요?',
      body: '찾아서 골라 둔 장면이 있어요. 다시 찾으면 직접 넣은 파일까지 새 장면으로 바뀌어요.',
      keepLabel: '지금 장면 그대로',
    },
    keep: () => keepScenes(context, desk, script),
    search: () => void searchScenes(context, kind, script),
  })
}

function keepScenes(context: DeskContext, desk: ShortDesk, script: IssueScript): void {
  const { scenes, script: before } = desk.board.get()
  const linesOf = (one: IssueScript | null) => one?.lines.map(({ text }) => text) ?? []
  keepMaterials(context, desk, script)
  patchStore(desk.board, { scenes: scenes && scenesForLines(scenes, linesOf(before), linesOf(script)) })
}

/** Has scenes looked for that go with the script. */
export async function searchScenes(context: DeskContext, kind: ShortKind, script: IssueScript): Promise<void> {
  const { card, workDir } = kind.desk.board.get()
  if (!card || !workDir) return
  keepScenes(context, kind.desk, script)
  await orderWork(context, kind, 'research')
}

/** Cuts the script into scenes and finds what they show. Those that lie there stay until the new ones have come. */
export async function findScenes(context: DeskContext, desk: ShortDesk, task: OrderTask<'shortWork'>): Promise<void> {
  const { board } = desk
  const { startedAt } = task
  const isFound = await workThrough(context, desk, beginRun(desk, task), {
    stage: 'scenes',
    startedAt,
    work: async (call) => {
      const extra_queries = splitExtraKeywords(board.get().addText)
      const card = board.get().card ?? {}
      const found = await call((sender) =>
        context.bridge.shoppingScenes({ ...aboutScript(desk, sender), card, extra_queries }),
      )
      const { units, look, articles, warnings } = found
      if (units.length === 0) throw new Error(warnings[0] ?? '대본을 장면으로 나누지 못했어요 — 다시 찾아 주세요.')
      return {
        scenes: units,
        sceneLook: look,
        sceneArticles: articles,
        scenesChanged: false,
        warnScenes: warnings,
        // What was found while there were no scenes has had its turn.
        clipPool: null,
        clipOn: [],
        clipSplit: 0,
      }
    },
  })
  if (isFound) recordWaitSample('shopScenes', (context.now() - startedAt) / 1_000)
}

/** What every request about scenes says. Which desk it comes from is clear but for the second one. */
function aboutScript({ board }: ShortDesk, { family: _shopping, ...sender }: Sender) {
  const { workDir, script, reference, url } = board.get()
  return {
    ...sender,
    work_dir: workDir ?? '',
    lines: script?.lines.map(({ text }) => text) ?? [],
    job_id: jobIdOf(workDir),
    reference_url: reference?.url || url,
  }
}

/** Has one scene show something else. One at a time. */
export async function changeScene(context: DeskContext, desk: ShortDesk, task: OrderTask<'shortWork'>): Promise<void> {
  const { board, side } = desk
  const { scene } = task.facts
  if (!scene) return
  const { unit, action, key } = scene
  patchStore(side, { changingScene: unit })
  const redo = { unit, action, ...(key !== null && { key }) }
  const send = (sender: Sender) => context.bridge.shoppingScenes({ ...aboutScript(desk, sender), redo })
  const answer = await askBeside(context, desk, send, task.id)
  if (answer.kind === 'stale') return
  patchStore(side, { changingScene: null })
  if (answer.kind === 'answer') {
    const { units, warnings: warnScenes } = answer.value
    const changed = units.find(({ index }) => index === unit)
    if (changed) patchStore(board, { scenes: withScene(board.get().scenes, changed), scenesChanged: true, warnScenes })
    patchStore(side, { foundScenes: side.get().foundScenes.filter((candidate) => candidate.key !== key) })
  } else if (action === 'use') {
    patchStore(side, { sceneMessage: `${unit + 1}번 장면에 넣지 못했어요 — ${answer.error}` })
  } else {
    const failure = `${unit + 1}번 장면 다시 하기가 실패했어요 — ${answer.error}`
    patchStore(board, { warnScenes: [...board.get().warnScenes, failure] })
  }
}

const canChange = ({ board, side }: ShortDesk) => {
  const { workDir, script } = board.get()
  return workDir !== null && script !== null && !isChangingScene(side.get())
}

/** The next find that passed the tests, or a drawing. */
export async function redoSceneUnit(
  context: DeskContext,
  kind: ShortKind,
  unit: number,
  action: 'next' | 'ai',
): Promise<void> {
  if (canChange(kind.desk)) await orderWork(context, kind, 'scene', { scene: { unit, action, key: null } })
}

export async function pickOwnSceneFile(context: DeskContext, desk: ShortDesk, unit: number): Promise<void> {
  const { board, boards } = desk
  const current = boards.current
  const [path] = await context.bridge.issuePickMedia({ kind: 'image' }).catch(() => [])
  const scene = board.get().scenes?.find(({ index }) => index === unit)
  if (!path || !scene || boards.isStale(current)) return
  patchStore(board, { scenes: withScene(board.get().scenes, sceneWithFile(scene, path)), scenesChanged: true })
}

/** Looks for more with the user's own words; nothing is downloaded yet. Tells whether anything was found. */
export async function findSceneCandidates(context: DeskContext, desk: ShortDesk, text: string): Promise<boolean> {
  const { side } = desk
  const query = oneLine(text)
  if (!query || !canChange(desk) || side.get().searchingScenes) return false
  patchStore(side, { searchingScenes: true, sceneMessage: null })
  const redo = { unit: 0, action: 'find', query }
  const answer = await askBeside(context, desk, (sender) =>
    context.bridge.shoppingScenes({ ...aboutScript(desk, sender), redo }),
  )
  if (answer.kind === 'stale') return false
  if (answer.kind === 'failure') {
    patchStore(side, { searchingScenes: false, sceneMessage: answer.error })
    return false
  }
  const { found } = answer.value
  const keys = new Set(found.map(({ key }) => key))
  patchStore(side, {
    searchingScenes: false,
    foundScenes: [...found, ...side.get().foundScenes.filter(({ key }) => !keys.has(key))],
    sceneMessage:
      found.length > 0
        ? `「${query}」로 ${found.length}개 찾았어요 — 장면을 고른 채로 후보의 「＋ 넣기」를 누르면 그 장면에 들어가요.`
        : `「${query}」로 찾은 영상·사진이 없어요 — 다른 말로 찾아 보세요.`,
  })
  return found.length > 0
}

/** Downloads a find into the chosen scene. */
export async function placeSceneCandidate(context: DeskContext, kind: ShortKind, key: string): Promise<void> {
  const { side } = kind.desk
  const { scene: unit } = side.get()
  if (unit === null) {
    patchStore(side, {
      sceneMessage: '넣을 장면을 아래에서 먼저 눌러 골라 주세요 — 그다음 후보의 「＋ 넣기」를 눌러요.',
    })
    return
  }
  if (canChange(kind.desk)) await orderWork(context, kind, 'scene', { scene: { unit, action: 'use', key } })
}
