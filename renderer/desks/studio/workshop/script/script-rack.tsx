import { type ReactNode, useState } from 'react'
import { groupedNumber } from '../../../../../common/number-text.ts'
import { Button } from '../../../../kit/button.tsx'
import { useFlashText } from '../../../../kit/notices/flash-text.ts'
import { parseVoiceKey } from '../../../../voice/catalogue/voice-key.ts'
import { isPickedVoice } from '../../../../voice/catalogue/voice-rows.ts'
import { favoriteSpeed } from '../../../../voice/favorites/favorite-speed.ts'
import { VoicePickerDialog } from '../../../../voice/voice-picker-dialog.tsx'
import { PickedVoicePanel } from '../account-voices/picked-voice-panel.tsx'
import { pickedVoiceTexts } from '../account-voices/picked-voice-texts.ts'
import lines from '../lines.module.css'
import { Rack } from '../rack.tsx'
import { editScript } from '../recording/recordings.ts'
import type { Workshop } from '../use-workshop.ts'
import { ParagraphCard, undoMs } from './paragraph-card.tsx'
import {
  addParagraph,
  changeParagraph,
  insertParagraph,
  maxParagraphs,
  removeParagraph,
  type StudioParagraph,
} from './script.ts'
import styles from './script-rack.module.css'
import { useParagraphSound } from './use-paragraph-sound.ts'
import type { StarDesk } from './use-star-desk.ts'

interface ScriptRackProps {
  readonly workshop: Workshop
  readonly stars: StarDesk
  readonly onManageKey: (() => void) | null
}

/** The script, paragraph by paragraph, each with its own voice. */
export function ScriptRack({ workshop, stars, onManageKey }: ScriptRackProps) {
  const { tab, script, usualVoice } = workshop
  const sound = useParagraphSound(workshop)
  const [picking, setPicking] = useState<number | null>(null)
  const picked = script.find(({ id }) => id === picking)
  const characters = script.reduce((sum, { text }) => sum + text.trim().length, 0)
  const [removed, setRemoved] = useState<{ readonly paragraph: StudioParagraph; readonly place: number } | null>(null)
  const [removedName, removal] = useFlashText()
  const remove = (paragraph: StudioParagraph, place: number) => {
    editScript(tab.id, removeParagraph(paragraph.id))
    if (!paragraph.text.trim()) return
    setRemoved({ paragraph, place })
    removal.flash(`단락 ${place + 1}`, undoMs)
  }
  const pick = (key: string) => {
    const voice = parseVoiceKey(key)
    if (!voice || !picked) return
    editScript(tab.id, changeParagraph(picked.id, { voice: key }))
    workshop.setSpeed(favoriteSpeed(voice.provider, voice.voice))
  }
  const cards: readonly ReactNode[] = script.map((paragraph, index) => (
    <ParagraphCard
      key={paragraph.id}
      workshop={workshop}
      paragraph={paragraph}
      number={index + 1}
      stars={stars}
      sound={sound}
      onPickVoice={() => {
        sound.stop()
        setPicking(paragraph.id)
      }}
      onRemove={script.length > 1 ? () => remove(paragraph, index) : null}
      onManageKey={onManageKey}
    />
  ))
  /** Stands where the paragraph stood: below a long script nobody would see it in time. */
  const wayBack = removed && removedName && (
    <li key="removed" className={lines.note}>
      <span role="status">{`${removedName} 대본을 지웠어요`}</span>
      <Button
        look="tiny"
        title="방금 지운 단락을 되살려요"
        onClick={() => {
          editScript(tab.id, insertParagraph(removed.paragraph, removed.place))
          removal.clear()
        }}
      >
        ↩ 단락 되살리기
      </Button>
    </li>
  )
  return (
    <Rack title="🎙 목소리 제작" head={<span>{`단락 ${script.length}개 · ${groupedNumber(characters)}자`}</span>}>
      <ol className={styles.paragraphs}>{cards.toSpliced(removed?.place ?? 0, 0, wayBack)}</ol>
      {script.length < maxParagraphs && (
        <button type="button" className={styles.add} onClick={() => editScript(tab.id, addParagraph(usualVoice))}>
          ＋ 단락 추가 — 단락마다 파일이 따로 나와요
        </button>
      )}
      {picked && (
        <VoicePickerDialog
          providers={workshop.providers}
          value={picked.voice || usualVoice}
          speed={workshop.speed}
          title="성우 고르기"
          studioHint={false}
          onPick={pick}
          onClose={() => setPicking(null)}
          {...pickingExtras(workshop)}
        />
      )}
    </Rack>
  )
}

/** Where voices of the service's web site can be added, the list has a way in and out for them. */
function pickingExtras({ accountVoices, own, account }: Workshop) {
  if (!accountVoices?.picks) return {}
  const { title } = pickedVoiceTexts[accountVoices.picks]
  return {
    focus: own.focus,
    canRemove: isPickedVoice,
    onRemove: ({ id }: { readonly id: string }) => accountVoices.remove([id]),
    emptyHint: `목록에 없는 목소리라면 아래 「${title}」에 ID 나 주소를 붙여넣어 보세요.`,
    extra: <PickedVoicePanel voices={accountVoices} provider={accountVoices.picks} account={account} />,
  }
}
