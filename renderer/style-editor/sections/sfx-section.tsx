import { useState } from 'react'
import { Button } from '../../kit/button.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import {
  builtinSfxPrefix,
  defaultSfxFiles,
  defaultSfxGains,
  isDefaultSfxSet,
  maxSfxFiles,
  maxSfxGainDb,
  minSfxGainDb,
  sfxLabel,
} from '../sound-effects.ts'
import type { StyleDesk } from '../style-desk.ts'
import styles from './sfx-section.module.css'
import { putSfx, removeSfx, setSfxGain } from './sfx-slots.ts'

function slotTitle(file: string | undefined): string {
  if (!file) return '비어 있음 — 고르면 컷마다 차례로 나요'
  return file.startsWith(builtinSfxPrefix) ? '앱에 들어 있는 기본 소리' : file
}

export function SfxSection({ desk: { style, change } }: { readonly desk: StyleDesk }) {
  const desktop = useDesktop()
  const { sfxFiles, sfxGainDb } = style
  const pick = async (slot: number) => {
    const [file] = await desktop.issuePickMedia({ kind: 'audio' }).catch(() => [])
    if (file) change((latest) => putSfx(latest, slot, file))
  }
  // Every file, and one free slot after them.
  const slots = Array.from({ length: Math.min(maxSfxFiles, sfxFiles.length + 1) }, (_, slot) => slot)
  return (
    <>
      {slots.map((slot) => {
        const file = sfxFiles[slot]
        const label = `소리 ${slot + 1}`
        return (
          <div key={slot} className={styles.slot}>
            <span className={styles.label}>{label}</span>
            <span className={styles.name} title={slotTitle(file)}>
              {file ? sfxLabel(file) : '없음'}
            </span>
            {file && (
              <GainField
                label={`${label} 볼륨`}
                gainDb={sfxGainDb[slot] ?? 0}
                onChange={(gainDb) => change(setSfxGain(style, slot, gainDb))}
              />
            )}
            <Button look="quiet" label={`${label} ${file ? '바꾸기' : '파일'}`} onClick={() => void pick(slot)}>
              {file ? '바꾸기' : '파일'}
            </Button>
            {file && (
              <Button
                look="quiet"
                title="이 소리 빼기"
                label={`${label} 빼기`}
                onClick={() => change(removeSfx(style, slot))}
              >
                ✕
              </Button>
            )}
          </div>
        )
      })}
      {!isDefaultSfxSet(sfxFiles, sfxGainDb) && (
        <button
          type="button"
          className={styles.reset}
          title="앱에 들어 있는 기본 소리 넷과 그 볼륨으로 되돌려요"
          onClick={() => change({ sfxFiles: defaultSfxFiles, sfxGainDb: defaultSfxGains })}
        >
          기본 소리로 되돌리기
        </button>
      )}
    </>
  )
}

interface GainFieldProps {
  readonly label: string
  readonly gainDb: number
  readonly onChange: (gainDb: number) => void
}

function GainField({ label, gainDb, onChange }: GainFieldProps) {
  // A number is no number while it is being typed.
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <label className={styles.gain} title="이 소리의 볼륨 — 캡컷에서 맞춰 본 dB 값을 그대로 적어요(0 = 파일 그대로)">
      <input
        type="number"
        aria-label={label}
        step={0.5}
        min={minSfxGainDb}
        max={maxSfxGainDb}
        value={typed ?? gainDb}
        onChange={({ target }) => {
          setTyped(target.value)
          if (Number.isFinite(target.valueAsNumber)) onChange(target.valueAsNumber)
        }}
        onBlur={() => setTyped(null)}
      />
      dB
    </label>
  )
}
