import { defaultTargetMinutes } from '../../../../common/longform/length-targets.ts'
import { patchStore } from '../../../../common/store.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useStore } from '../../../kit/use-store.ts'
import { KeyPrep } from '../../../longform/style/key-prep.tsx'
import { LongformStyleDialog } from '../../../longform/style/longform-style-dialog.tsx'
import { NarratorList } from '../../../longform/style/narrator-list.tsx'
import { namesText, StyleButton, SummaryBar, styleBarTitle } from '../../../longform/style/style-bar.tsx'
import type { SaveProfile } from '../../../longform/style/style-dials.ts'
import { openStyle, roomView } from '../room-view.ts'
import { noteLength, notWrittenDown, tasteNotes } from '../taste/taste-notes.ts'
import type { ChatSetup } from './use-chat-setup.ts'

const claudeKeyStart = 'sk-ant-'
const claudeKeysPage = 'https://console.anthropic.com/settings/keys'

interface ChatSetupBarProps {
  readonly setup: ChatSetup
  readonly locked: boolean
  /** The user is done with the dialog, and has not gone elsewhere from it. */
  readonly onDone: () => void
}

/** How the chat PD's videos will sound and be signed, with her keys and the whole style behind it. */
export function ChatSetupBar({ setup, locked, onDone }: ChatSetupBarProps) {
  const desktop = useDesktop()
  const layer = useStore(roomView, ({ styleLayer }) => styleLayer)
  // A length in her notes counts before the style's, so that one is shown and set.
  const notedMinutes = useStore(tasteNotes, (notes) => notes?.targetMinutes ?? null)
  const { voices, voice, hasKey, savedKeys } = setup
  const profile = notedMinutes === null ? setup.profile : { ...setup.profile, targetMinutes: notedMinutes }
  const saveProfile: SaveProfile = async ({ targetMinutes, ...patch }) => {
    if (targetMinutes === undefined) return setup.saveProfile(patch)
    if (notedMinutes === null) return setup.saveProfile({ ...patch, targetMinutes })
    if (!(await noteLength(desktop, targetMinutes ?? defaultTargetMinutes))) showToast(notWrittenDown)
  }
  const keyCount = Object.values(savedKeys).filter(Boolean).length
  const keySummary =
    hasKey === null
      ? '확인 중'
      : hasKey
        ? `클로드 키 · ${keyCount > 0 ? `목소리 키 ${keyCount}개` : '무료 목소리'}`
        : '클로드 키 필요'
  const unknownVoice = voices.loaded && !voices.failure ? '목소리 다시 골라야 해요' : '목소리 확인 중'
  const voiceText = voice.label ?? (profile.voiceId ? unknownVoice : '목소리 미설정')
  const [summary, details] =
    hasKey === false ? ['⚠ API 키부터 등록해 주세요', keySummary] : [`🎙 ${voiceText}`, namesText(profile)]
  const close = () => patchStore(roomView, { styleLayer: null })
  return (
    <>
      <SummaryBar
        title={styleBarTitle}
        summary={summary}
        details={details}
        isIncomplete={hasKey === false || !voice.isUsable || profile.channelName.trim() === ''}
        action={<StyleButton locked={locked} onOpen={() => openStyle(hasKey === false ? 'prep' : 'voice')} />}
      />
      {layer && !locked && (
        <LongformStyleDialog
          // The conversation may lead to another layer than the one that is open.
          key={layer}
          who="Sabeth PD"
          kept={{ ...setup.kept, profile }}
          saveProfile={saveProfile}
          voiceLabel={profile.voiceId ? voiceText : null}
          note={setup.note}
          initialLayer={layer}
          onClose={() => {
            close()
            onDone()
          }}
          voiceList={
            <NarratorList
              profile={profile}
              voices={voices}
              onPick={(patch) => void setup.saveProfile(patch).catch(() => {})}
            />
          }
          prep={{
            summary: keySummary,
            ok: hasKey === true,
            node: (
              <KeyPrep
                title="📝 대본 — 클로드(Claude) API 키"
                note={
                  <>
                    Sabeth는 <b>클로드 키</b>로 대본을 쓰고, 비용도 그 키로 나가요. 여기서 넣어도 되고, 경영지원 ·
                    Hadric 화면에서 넣어도 같은 키예요.
                  </>
                }
                keyKind="anthropic"
                keyName="클로드(Claude) API 키"
                keyLabel="클로드 API 키"
                placeholder={`${claudeKeyStart}…`}
                issueUrl={claudeKeysPage}
                hasKey={hasKey}
                saveKey={setup.saveClaudeKey}
                problemOf={(typed) =>
                  typed === '' || typed.startsWith(claudeKeyStart)
                    ? null
                    : `클로드 키는 ${claudeKeyStart} 로 시작해요 — 다른 회사 키가 아닌지 확인해 주세요.`
                }
                speechPlaces="여기 넣은 키는 녹음실·Marlo에서도 그대로 쓰여요."
                savedKeys={savedKeys}
                onSaved={setup.setSavedKey}
                say={setup.flash}
                onLeave={close}
              />
            ),
          }}
        />
      )}
    </>
  )
}
