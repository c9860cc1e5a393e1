import type { ToolCall, ToolReply } from '../../../../common/assistant/app-tools.ts'
import { longformProfileOf } from '../../../../common/longform/longform-profile.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { missingPresetMessage, threadPresetBinding } from '../presets/preset-binding.ts'
import { presetsStore } from '../presets/preset-store.ts'
import { type AppToolsContext, refusal } from './app-tools-context.ts'
import { editGuideline } from './edit-guideline.ts'
import { makeVideoFromThread, makeVideoReply, withdrawOrder } from './make-video.ts'
import { productionSettingsText, saveProductionSettings } from './preset-tools.ts'
import { productionFields } from './tool-arguments.ts'

/** The tools of the application that the agent calls while it works. Every call gets an answer that the agent reads. */

export async function answerToolCall(context: AppToolsContext, call: ToolCall): Promise<void> {
  const reply = await runAppTool(context, call).catch((error: unknown) =>
    refusal(`앱에서 막혔어요 — ${taskErrorText(error).text}`),
  )
  await context.bridge.pobbinToolReply(call.id, reply).catch(() => {
    // The service ends the call itself when no answer comes.
  })
}

/** The agent no longer waits for that call. Only a video is worth stopping. */
export function withdrawToolCall(context: AppToolsContext, callId: string): void {
  withdrawOrder(context, callId)
}

async function runAppTool(context: AppToolsContext, call: ToolCall): Promise<ToolReply> {
  const { name, args, cwd, threadId, prodPreset } = call
  const edition = context.editionOf(cwd) ?? context.desk()
  const binding = () => threadPresetBinding(presetsStore.get(), prodPreset)
  const bound = binding()
  const { preset } = bound
  if (name === 'save_production_settings') return saveProductionSettings(context, call, bound)
  if (bound.missing) return refusal(missingPresetMessage(bound))
  switch (name) {
    case 'production_settings':
      return { text: productionSettingsText(preset, await readVoice(context), edition) }
    case 'make_video': {
      const order = { callId: call.id, folder: cwd, fields: productionFields(args), preset }
      return makeVideoReply(await makeVideoFromThread(context, order))
    }
    case 'edit_guideline':
      return editGuideline(context, { threadId, args, edition, binding })
  }
}

async function readVoice({ bridge }: AppToolsContext): Promise<string> {
  return longformProfileOf(await bridge.getLongformProfile('marlo').catch(() => null))?.voiceId ?? ''
}
