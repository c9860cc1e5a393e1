import type { ToolCall, ToolReply } from '../../../../common/assistant/app-tools.ts'
import { assistantCaller } from '../../../../common/assistant/assistant-calls.ts'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import { withObjectParticle } from '../../../../common/korean-particles.ts'
import { twoDigits } from '../../../../common/local-time-stamps.ts'
import { editionCatalog } from '../edition-catalogue.ts'
import { createPreset, storePreset } from '../presets/preset-actions.ts'
import { missingPresetMessage, type PresetBinding } from '../presets/preset-binding.ts'
import { presetSummary } from '../presets/preset-texts.ts'
import type { ProductionPreset } from '../presets/production-preset.ts'
import { type AppToolsContext, refusal } from './app-tools-context.ts'
import { productionFields, saveModeOf } from './tool-arguments.ts'

/** The agent reads the settings of a conversation's videos, and saves what the user wants changed. */

const shownEdits = 5

export function productionSettingsText(
  preset: ProductionPreset | null,
  voiceId: string,
  edition: AssistantEdition | null,
): string {
  const shown = edition && editionCatalog[edition]
  const voice = voiceId.trim() || '아직 안 정함 — 「롱폼 해외반응」 탭 녹음실에서 정해야 뽑을 수 있어요'
  return [
    `이 대화: ${shown ? `${shown.name}(${shown.edition})` : '버전 없음'} — 대본 말은 앱 왼쪽 탭이 정한다.`,
    ...(preset
      ? [`이 대화의 제작 프리셋 「${preset.name}」 — ${presetSummary(preset)}`, presetMemorySummary(preset)]
      : ['이 대화의 제작 프리셋이 없어요 — 채널명·화자 이름·연락처·내보내기(캡컷/프리미어)를 대표님께 여쭤 주세요.']),
    `목소리: ${voice}(녹음실)`,
  ].join('\n')
}

function presetMemorySummary({ edits }: ProductionPreset): string {
  if (edits.length === 0) {
    return '기억: 아직 없어요 — 우리 지침서 그대로예요. 대화로 대본 디테일을 고치고 저장하면 여기 쌓여요.'
  }
  const latest = edits.slice(-shownEdits).reverse()
  return [
    `기억(대화로 고친 지침서 대목) ${edits.length}개 — 이 프리셋으로 연 대화의 지침서(CLAUDE.md)엔 그 대화를 열 때까지의 기억이 이미 얹혀 있어요. 최근 것부터:`,
    ...latest.map(({ at, why, changes }) => {
      const reason = why ? `「${why.slice(0, 80)}」` : '(이유 없음)'
      return `  · ${memoryDate(at)} ${reason} — 지침서 ${changes.length}곳`
    }),
    ...(edits.length > shownEdits
      ? [`  · …그 밖에 ${edits.length - shownEdits}개(전부는 앱 화면 프리셋 카드의 「기억 ${edits.length}」)`]
      : []),
  ].join('\n')
}

/** "03-07" */
function memoryDate(ms: number): string {
  if (!(ms > 0)) return '날짜 모름'
  const at = new Date(ms)
  return `${twoDigits(at.getMonth() + 1)}-${twoDigits(at.getDate())}`
}

export async function saveProductionSettings(
  context: AppToolsContext,
  { args, threadId }: ToolCall,
  binding: PresetBinding,
): Promise<ToolReply> {
  const { preset } = binding
  const fields = productionFields(args)
  switch (saveModeOf(args.mode)) {
    case 'overwrite': {
      if (binding.missing) return refusal(missingPresetMessage(binding))
      if (!preset) return refusal('덮어쓸 제작 프리셋이 없어요 — mode new 로 새로 만들어 주세요.')
      const stored = storePreset(context, { ...preset, ...fields }, false)
      return { text: `제작 프리셋 「${stored.name}」에 덮어썼어요 — ${presetSummary(stored)}` }
    }
    case 'new': {
      const created = createPreset(context, { ...preset, ...fields })
      const bound = await bindThreadPreset(context, threadId, created)
      return {
        text: `새 제작 프리셋 ${withObjectParticle(`「${created.name}」`)} 만들고 골랐어요 — ${presetSummary(created)}${bound}`,
      }
    }
    default:
      return refusal('mode 는 overwrite(덮어쓰기) 또는 new(새 프리셋) 중 하나여야 해요.')
  }
}

/** Has the conversation go on with the preset. Returns what to add to the reply. */
export async function bindThreadPreset(
  context: AppToolsContext,
  threadId: string,
  { id, name }: ProductionPreset,
): Promise<string> {
  const call = assistantCaller(context.bridge)
  const answer = await call('work', 'pobbin/thread/bind', { threadId, prodPreset: id }).catch(() => null)
  if (!answer?.ok) {
    return ' (이 대화는 그대로 원래 프리셋으로 이어져요 — 새 프리셋으로 하려면 새 대화를 열어 주세요.)'
  }
  context.followPreset(threadId, id)
  return ` 이 대화도 이제 「${name}」 프리셋으로 이어져요.`
}
