import { useState } from 'react'
import { clampTargetMinutes, defaultTargetMinutes, lengthTargets } from '../../../common/longform/length-targets.ts'
import {
  clampSubtitleSize,
  defaultSubtitleSize,
  maxSubtitleSize,
  minSubtitleSize,
} from '../../../common/longform/logo-place.ts'
import {
  defaultSubtitleColor,
  defaultVoiceSubtitleColor,
  hexToHsl,
  hslToHex,
  maxPaletteLightness,
  minPaletteLightness,
  normalizeHexColor,
  paletteColor,
  paletteSaturation,
} from '../../../common/longform/subtitle-colors.ts'
import { Range } from '../../style-editor/controls/range.tsx'
import { Choices, DialButton, DialRow } from './dial-row.tsx'
import styles from './longform-style-dialog.module.css'
import type { StyleDials } from './style-dials.ts'
import { toneOf } from './style-layers.ts'

const tone = toneOf('sub')

const targetLengthChoices = [
  [8, '8분'],
  [10, '10분'],
  [12, '12분'],
  [15, '15분'],
] as const

const colorFields = [
  ['subtitleColor', '나레이션 자막 색', defaultSubtitleColor],
  ['voiceSubtitleColor', '육성 자막 색', defaultVoiceSubtitleColor],
] as const
type ColorField = (typeof colorFields)[number][0]

export function SubtitleLayer({ dials }: { readonly dials: StyleDials }) {
  const { profile, save } = dials
  const [openPalette, setOpenPalette] = useState<ColorField | null>(null)
  const size = clampSubtitleSize(profile.subtitleSize)
  const { targetMinutes } = profile
  const target = lengthTargets(targetMinutes)
  return (
    <>
      <DialRow label="자막 크기" hint="캡컷·프리미어 둘 다 같은 비율로 나가요 — 위 미리보기가 기준이에요">
        <Range
          label="자막 크기"
          min={minSubtitleSize * 10}
          max={maxSubtitleSize * 10}
          value={Math.round(size * 10)}
          tone={tone}
          mark={{
            value: defaultSubtitleSize * 10,
            label: `기본 ${defaultSubtitleSize}`,
            onPress: () => save({ subtitleSize: null }),
          }}
          onChange={(value) => save({ subtitleSize: clampSubtitleSize(value / 10) })}
        />
        <output>{size.toFixed(1)}</output>
        <DialButton disabled={!profile.subtitleSize} onClick={() => save({ subtitleSize: null })}>
          {`기본 ${defaultSubtitleSize}로`}
        </DialButton>
      </DialRow>
      {colorFields.map(([field, label, usual]) => (
        <ColorRow
          key={field}
          label={label}
          stored={profile[field]}
          usual={usual}
          isOpen={openPalette === field}
          onToggle={() => setOpenPalette(openPalette === field ? null : field)}
          onColor={(color) => save({ [field]: color === usual ? null : color })}
        />
      ))}
      <DialRow
        label="대본 길이"
        hint="고른 길이만큼 나레이션을 써요 — 완성 길이는 대본이 고른 육성 장면 양에 따라 목표보다 짧을 수 있어요."
      >
        <Choices
          options={targetLengthChoices}
          current={targetMinutes ?? defaultTargetMinutes}
          onChoose={(minutes) => save({ targetMinutes: minutes === defaultTargetMinutes ? null : minutes })}
        />
        <output style={{ color: tone }}>
          {`${clampTargetMinutes(targetMinutes)}분 — 나레이션 ${target.min}~${target.max}줄로 써요`}
        </output>
      </DialRow>
    </>
  )
}

const subtitlePalette = [
  ['#FFFFFF', '흰색'],
  ['#FFD84D', '노랑'],
  ['#7CD4FF', '하늘'],
  ['#9BE36B', '연두'],
  ['#FF8BA7', '분홍'],
  ['#FFA53D', '주황'],
] as const

interface ColorRowProps {
  readonly label: string
  readonly stored: string | null | undefined
  readonly usual: string
  readonly isOpen: boolean
  readonly onToggle: () => void
  readonly onColor: (color: string) => void
}

function ColorRow({ label, stored, usual, isOpen, onToggle, onColor }: ColorRowProps) {
  const color = normalizeHexColor(stored) ?? usual
  return (
    <DialRow label={label}>
      {subtitlePalette.map(([value, name]) => (
        <button
          key={value}
          type="button"
          className={styles.swatch}
          style={{ background: value }}
          title={name}
          aria-label={`${label} ${name}`}
          aria-pressed={color === value}
          onClick={() => onColor(value)}
        />
      ))}
      <button type="button" className={styles.choice} aria-expanded={isOpen} onClick={onToggle}>
        {`🎨 컬러 팔레트 ${isOpen ? '▴' : '▾'}`}
      </button>
      <output>{`${color}${color === usual ? ' (기본)' : ''}`}</output>
      {isOpen && <Palette color={color} onColor={onColor} onUsual={() => onColor(usual)} />}
    </DialRow>
  )
}

interface PaletteProps {
  readonly color: string
  readonly onColor: (color: string) => void
  readonly onUsual: () => void
}

function Palette({ color, onColor, onUsual }: PaletteProps) {
  const [working, setWorking] = useState(() => {
    const [hue, , lightness] = hexToHsl(color)
    return { hue, lightness: Math.min(maxPaletteLightness, Math.max(minPaletteLightness, lightness)) }
  })
  const work = (change: Partial<typeof working>) => {
    const next = { ...working, ...change }
    setWorking(next)
    onColor(paletteColor(next.hue, next.lightness))
  }
  const pure = hslToHex(working.hue, paletteSaturation, 0.5)
  return (
    <div className={styles.palette}>
      <label>
        <span>색상</span>
        <input
          type="range"
          className={styles.hue}
          min={0}
          max={359}
          value={working.hue}
          onChange={(event) => work({ hue: event.target.valueAsNumber })}
        />
      </label>
      <label>
        <span>밝기</span>
        <input
          type="range"
          style={{ background: `linear-gradient(90deg, #000, ${pure}, #fff)` }}
          min={minPaletteLightness * 100}
          max={maxPaletteLightness * 100}
          value={Math.round(working.lightness * 100)}
          onChange={(event) => work({ lightness: event.target.valueAsNumber / 100 })}
        />
      </label>
      <p>
        <span className={styles.swatch} style={{ background: color }} />
        {color}
        <DialButton onClick={onUsual}>기본색으로</DialButton>
      </p>
    </div>
  )
}
