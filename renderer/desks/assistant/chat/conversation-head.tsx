/*
 * Draws the head of an open conversation: its edition, its production preset, and the buttons for
 * its folder and for a new conversation. The preset noted in the thread is matched with the
 * present presets into a binding, which chipOf turns into words, a look and a tooltip. The rail's
 * pick travels beside it, because it may differ from the bound preset and the user should then
 * know which one comes next. The edition's line also serves the welcome of the chat panel.
 */
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { useStore } from '../../../kit/use-store.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { editionCatalog } from '../edition-catalogue.ts'
import { type PresetBinding, threadPresetBinding } from '../presets/preset-binding.ts'
import { presetsStore } from '../presets/preset-store.ts'
import { type ProductionPreset, pickPreset } from '../presets/production-preset.ts'
import type { AssistantThread } from '../store/assistant-records.ts'
import { shownTalk, useAssistantStore } from '../store/assistant-state.ts'
import { beginConversation, openWorkFolder, runningTurnId } from '../store/conversation.ts'
import styles from './conversation-head.module.css'

/** To which country's edition the conversation belongs, with which preset it works, and where its files lie. */
export function ConversationHead({ thread }: { readonly thread: AssistantThread }) {
  const { context } = useOfficeRoom()
  const presets = useStore(presetsStore)
  // Holds back "새 대화" while a message goes out or a turn of this thread runs. Both are asked, as
  // sending is a flag of the desk's talk and the turn is looked up by thread.
  const isBusy = useAssistantStore((state) => shownTalk(state).sending || runningTurnId(state, thread.id) !== null)
  const { cwd, preset, prodPreset } = thread
  return (
    <header className={styles.head}>
      {preset ? <EditionLine edition={preset} /> : <b>빈 대화</b>}
      <PresetBindingChip
        binding={threadPresetBinding(presets, prodPreset)}
        railPick={pickPreset(presets.presets, presets.activePresetId)}
      />
      <div className={styles.actions}>
        {cwd && (
          <Button
            look="quiet"
            title="Pobbin가 쓴 대본·제목 파일이 여기 쌓여요"
            onClick={() => void openWorkFolder(context, cwd)}
          >
            작업 폴더 열기
          </Button>
        )}
        <Button look="quiet" disabled={isBusy} onClick={beginConversation}>
          새 대화
        </Button>
      </div>
    </header>
  )
}

export function EditionLine({ edition }: { readonly edition: AssistantEdition }) {
  const entry = editionCatalog[edition]
  return (
    <>
      <EditionBadge edition={edition} />
      <b>{entry.name}</b>
      <span className={styles.edition}>{entry.edition}</span>
    </>
  )
}

function EditionBadge({ edition }: { readonly edition: AssistantEdition }) {
  const { code, badge } = editionCatalog[edition]
  return (
    <span className={styles.badge} style={{ color: badge.text, background: badge.tint, borderColor: badge.border }}>
      {code}
    </span>
  )
}

interface PresetBindingChipProps {
  readonly binding: PresetBinding
  /** With which the next conversation opens. */
  readonly railPick: ProductionPreset | null
}

function PresetBindingChip({ binding, railPick }: PresetBindingChipProps) {
  const { text, look, title } = chipOf(binding)
  // Speaks up only if the thread is bound to a preset that still exists and the rail holds
  // another. Bound to A with the rail on B gives the remark; with the rail on A, or on nothing,
  // there is none. An unbound conversation follows the rail anyway, so nothing can differ.
  const opensOther = binding.bound && binding.preset && railPick && railPick.id !== binding.preset.id
  return (
    <>
      <span className={classNames(styles.chip, styles[look])} title={title}>
        {text}
      </span>
      {opensOther && (
        <span className={styles.remark}>새 대화는 레일에서 고른 「{railPick.name}」 프리셋으로 열려요</span>
      )}
    </>
  )
}

/**
 * Serves both the preset in the trash and the one that is gone for good.
 */
const missingTitle =
  '이 대화를 연 제작 프리셋이 없어요 — 휴지통에서 되살리거나 새 대화에서 다른 프리셋을 골라 주세요(그 전엔 저장·뽑기를 막아요)'

/**
 * The order counts: a missing preset is named first, so that it isn't mistaken for one that was
 * never chosen. After the check for no preset at all, preset.name can be read without a guard. The
 * "as const" keeps look to the literal names by which the chip finds its class in the styles.
 */
function chipOf({ preset, bound, missing, name }: PresetBinding) {
  if (missing === 'trash') {
    // Only here does the name come from the binding itself. If that has none, the brackets stay
    // empty.
    return { text: `제작 프리셋 「${name ?? ''}」 휴지통에 있음`, look: 'missing', title: missingTitle } as const
  }
  if (missing === 'gone') return { text: '제작 프리셋 지워짐', look: 'missing', title: missingTitle } as const
  if (!preset) return { text: '제작 프리셋 없음', look: 'muted', title: '고른 제작 프리셋이 없어요' } as const
  const text = `제작 프리셋 「${preset.name}」`
  return bound
    ? ({
        text,
        look: 'bound',
        title:
          '이 대화는 열 때 고른 제작 프리셋으로 기억을 저장하고 영상을 뽑아요 — 레일에서 바꿔도 이 대화는 그대로예요',
      } as const)
    : ({ text, look: 'muted', title: '묶기 전에 연 대화라 레일에서 지금 고른 제작 프리셋을 따라가요' } as const)
}
