import { useState } from 'react'
import {
  isLegacyGeminiKey,
  legacyGeminiKeyMessage,
  legacyGeminiKeySavedMessage,
} from '../../../api-keys/gemini-key-format.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { KeyPrep } from '../../../longform/style/key-prep.tsx'
import { LongformStyleDialog } from '../../../longform/style/longform-style-dialog.tsx'
import { NarratorList } from '../../../longform/style/narrator-list.tsx'
import { namesText, StyleButton, SummaryBar, styleBarTitle } from '../../../longform/style/style-bar.tsx'
import type { StyleLayerId } from '../../../longform/style/style-layers.ts'
import type { LongformSetup } from './use-longform-setup.ts'

/** Whether the vlog desk can begin, in one line, with its style behind it. */
export function LongformSetupBar({ setup, locked }: { readonly setup: LongformSetup; readonly locked: boolean }) {
  const desktop = useDesktop()
  const [layer, setLayer] = useState<StyleLayerId | null>(null)
  const { profile, isSaved, isLoaded, voice, hasScriptKey, hasVoiceKey, gemini, savedKeys } = setup
  const isPrepared = hasScriptKey && hasVoiceKey
  const keyCount = Object.values(savedKeys).filter(Boolean).length
  const voiceKeys = keyCount > 0 ? `목소리 키 ${keyCount}개` : voice.provider === 'local' ? '무료 목소리' : '목소리 키'
  const prepSummary = hasScriptKey
    ? hasVoiceKey
      ? `제미나이 키 · ${voiceKeys}`
      : '목소리 키 필요'
    : gemini?.isLegacy
      ? '제미나이 키 교체 필요'
      : '제미나이 키 필요'
  const close = () => setLayer(null)
  const [summary, details] = !isLoaded
    ? ['준비물 확인 중…', null]
    : !isPrepared
      ? ['⚠ API 키부터 등록해 주세요', prepSummary]
      : !isSaved
        ? ['⚠ 채널 설정을 저장해 주세요', '채널명을 넣거나 목소리를 고르면 시작할 수 있어요']
        : [`🎙 ${voice.label ?? '목소리 미설정'}`, namesText(profile)]
  return (
    <>
      <SummaryBar
        title={styleBarTitle}
        summary={summary}
        details={details}
        isIncomplete={isLoaded && !(isPrepared && isSaved)}
        action={
          isLoaded && (
            <StyleButton locked={locked} onOpen={() => setLayer(!isPrepared ? 'prep' : isSaved ? 'voice' : 'name')} />
          )
        }
      />
      {layer && !locked && (
        <LongformStyleDialog
          who="Marlo PD"
          kept={setup.kept}
          saveProfile={setup.saveProfile}
          voiceLabel={voice.label}
          note={setup.note}
          initialLayer={layer}
          onClose={close}
          voiceList={
            <NarratorList
              profile={profile}
              voices={setup.voices}
              onPick={(patch) => void setup.saveProfile(patch).catch(() => {})}
            />
          }
          prep={{
            summary: prepSummary,
            ok: isPrepared,
            node: (
              <KeyPrep
                title="📝 대본 — 제미나이(Gemini) API 키"
                note={
                  <>
                    대본은 대표님 <b>개인 제미나이 키</b>로 쓰고, 비용도 그 키로 나가요. 키는 이 PC 에만 저장돼요. 예전
                    형식의 키는 구글이 받지 않아요.
                  </>
                }
                keyKind="longform-gemini"
                keyName="제미나이(Gemini) API 키"
                keyLabel="제미나이 API 키"
                placeholder="AQ.…"
                issueUrl="https://aistudio.google.com/apikey"
                hasKey={gemini && hasScriptKey}
                saveKey={async (key) => {
                  await desktop.setLongformGeminiKey(key)
                  setup.setGemini({ isStored: true, isLegacy: false })
                }}
                problemOf={(typed) => {
                  if (isLegacyGeminiKey(typed)) return legacyGeminiKeyMessage
                  return typed === '' && gemini?.isLegacy ? legacyGeminiKeySavedMessage : null
                }}
                speechPlaces="여기 넣은 키는 녹음실에서도 그대로 쓰여요."
                savedKeys={savedKeys}
                onSaved={setup.setSavedKey}
                say={setup.say}
                onLeave={close}
              />
            ),
          }}
        />
      )}
    </>
  )
}
