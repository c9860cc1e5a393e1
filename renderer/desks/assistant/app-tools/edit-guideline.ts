import type { ToolReply } from '../../../../common/assistant/app-tools.ts'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import { fitsEditLimits, guidelineEditLimits, type PresetEdit } from '../../../../common/assistant/guideline-edits.ts'
import type { JsonRecord } from '../../../../common/json-fields.ts'
import { withDirectionParticle, withTopicParticle } from '../../../../common/korean-particles.ts'
import { checkGuideline, createPreset, storePreset } from '../presets/preset-actions.ts'
import { missingPresetMessage, type PresetBinding } from '../presets/preset-binding.ts'
import { appendPresetEdit, newPresetEditId, type ProductionPreset } from '../presets/production-preset.ts'
import { type AppToolsContext, refusal } from './app-tools-context.ts'
import { bindThreadPreset } from './preset-tools.ts'
import { normaliseGuidelineEdit } from './tool-arguments.ts'

interface EditCall {
  readonly threadId: string
  readonly args: JsonRecord
  readonly edition: AssistantEdition | null
  /** As it is at that moment. */
  readonly binding: () => PresetBinding
}

/** Has a preset remember a changed passage of the guideline, once it is certain that the passage can be found. */
export async function editGuideline(
  context: AppToolsContext,
  { threadId, args, edition, binding }: EditCall,
): Promise<ToolReply> {
  const request = normaliseGuidelineEdit(args)
  if (!request) return refusal('changes 에 old·new 를 한 쌍 이상 넣어 주세요.')
  const { mode, name, why, changes } = request
  if (!mode) {
    return refusal(
      '어디에 저장할지(mode) 몰라요 — 대표님께 「지금 프리셋에 저장할까요, 다른 이름으로 저장할까요?」를 묻고 답대로 넣어 주세요.',
    )
  }
  if (mode === 'new' && !name) return refusal('새 프리셋 이름(name)이 없어요 — 대표님께 이름을 여쭤 주세요.')
  if (!binding().preset) {
    return refusal(
      '이 대화의 제작 프리셋이 없어요 — 대표님께 왼쪽에서 프리셋을 고르고 새 대화를 열어 달라고 해 주세요.',
    )
  }
  if (!edition) return refusal('이 대화가 어느 버전인지 몰라 지침서를 맞춰 보지 못했어요.')
  if (!fitsEditLimits(changes)) return refusal(tooLong)

  const at = context.timers.now()
  const edit: PresetEdit = { id: newPresetEditId(at), at, why, changes }
  for (;;) {
    const before = binding()
    if (!before.preset) return refusal(missingPresetMessage(before))
    const check = await checkGuideline(context.bridge, edition, [...before.preset.edits, edit])
    if (!check) return refusal('지침서를 맞춰 보지 못했어요 — 잠시 뒤 다시 불러 주세요.')
    const result = check.results.find(({ id }) => id === edit.id)
    if (result?.status !== 'applied') return refusal(notFound(result?.problems ?? []))
    const { preset } = binding()
    // What was learned in the meantime may have changed the same passage.
    if (preset?.edits !== before.preset.edits) continue
    const placed = changes.map((change, index) => ({
      ...change,
      ...(result.pieces[index] && { piece: result.pieces[index] }),
    }))
    const taught = appendPresetEdit(preset, { ...edit, changes: placed })
    return save(context, { threadId, preset, taught, newName: mode === 'new' ? name : null })
  }
}

const { changes: mostChanges, text: mostChars } = guidelineEditLimits
const tooLong = `한 번에 고칠 수 있는 건 ${mostChanges}곳까지, old·new 는 각각 ${mostChars.toLocaleString('ko-KR')}자까지예요 — 아무것도 남기지 않았어요. 나누어 다시 불러 주세요.`

const notFound = (problems: readonly string[]) =>
  [
    '지침서를 못 고쳤어요 — 아무것도 남기지 않았어요.',
    ...problems.map((problem) => `- ${problem}`),
    'old 를 CLAUDE.md 에서 그대로(한 곳에만 있을 만큼 길게) 다시 베껴 불러 주세요.',
  ].join('\n')

interface TaughtPreset {
  readonly threadId: string
  readonly preset: ProductionPreset
  /** The preset with the edit as its last. */
  readonly taught: ProductionPreset
  /** Null where the preset itself learns it. */
  readonly newName: string | null
}

async function save(context: AppToolsContext, { threadId, preset, taught, newName }: TaughtPreset): Promise<ToolReply> {
  const { why = '', changes = [] } = taught.edits.at(-1) ?? {}
  const summary = `${why ? `「${why}」` : '고침'} — 지침서 ${changes.length}곳`
  if (newName === null) {
    storePreset(context, taught, false)
    return { text: `제작 프리셋 「${preset.name}」에 저장했어요 — ${summary}. 다음 대화부터 이 지침서로 열려요.` }
  }
  const created = createPreset(context, { ...taught, name: newName })
  const bound = await bindThreadPreset(context, threadId, created)
  return {
    text: `새 제작 프리셋 ${withDirectionParticle(`「${created.name}」`)} 저장하고 골랐어요 — ${summary}. ${withTopicParticle(`「${preset.name}」`)} 그대로예요. 다음 대화부터 「${created.name}」 지침서로 열려요.${bound}`,
  }
}
