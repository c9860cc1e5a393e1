/*
 * Offers the ways of making shorts as pressable cards and writes the picked one into the wizard's
 * store. The store's mode is the single source of the choice: a click patches it, the record hook
 * reads it back, and the card whose id matches is drawn as pressed. No choice is kept here, so
 * coming back to the step shows what the store holds. Each card carries one of two small drawings,
 * coloured by the band around it.
 */
import { patchStore } from '../../../../common/store.ts'
import { classNames } from '../../../kit/class-names.ts'
import { Badge, PageTitle, Paragraph } from '../../../kit/classic/surface.tsx'
import { lightTheme } from '../../../kit/classic/theme.ts'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import styles from './wizard-steps.module.css'

/**
 * The ids are written into the record as its mode, and `as const` keeps them as the literals 'B'
 * and 'C' instead of plain strings. A mode without a card, such as 'A', leaves both cards
 * unpressed. The colours have to be six-digit hex, because the band's background appends 18 as an
 * alpha byte: 24 of 255, about 9 percent.
 */
const modeCards = [
  {
    id: 'B',
    title: 'AI에게 통째로 맡기기',
    sub: '원본 영상만 주면, AI가 후킹 강한 부분을 골라 1~3분짜리 쇼츠 여러 개를 자동으로 큐레이션해요',
    tag: '자동 큐레이션',
    color: lightTheme.curateColor,
    bullets: ['레퍼런스 없이도 가능', '여러 개를 한 번에', 'Gemini API 키 필요'],
  },
  {
    id: 'C',
    title: '바이럴 쇼츠를 다양하게 리메이크',
    sub: '1~3분짜리 바이럴 쇼츠를 5가지 축으로 분석해 전혀 다른 컨셉의 리메이크 영상 여러 개를 만들어요',
    tag: '리메이크',
    color: lightTheme.remixColor,
    bullets: ['5축 멀티모달 분석', '최대 10개 리메이크 변형', 'Gemini API 키 필요'],
  },
] as const

export function ModePicker() {
  const { store } = useWizardRoom().wizard
  const mode = useWizardRecord((record) => record.mode)
  return (
    <section className={styles.page}>
      <PageTitle>어떻게 만들어볼까요?</PageTitle>
      <Paragraph>두 가지 방식 중 하나를 골라주세요. 나중에 언제든 바꿀 수 있어요.</Paragraph>
      <div className={styles.modes}>
        {modeCards.map(({ id, title, sub, tag, color, bullets }) => (
          <button
            key={id}
            type="button"
            aria-pressed={mode === id}
            className={classNames(styles.mode, mode === id && styles.chosen)}
            onClick={() => patchStore(store, { mode: id })}
          >
            <span className={styles.band} style={{ background: `${color}18`, color }}>
              {id === 'B' ? <AutoDiagram /> : <RemixDiagram />}
            </span>
            <span className={styles.modeHead}>
              <Badge color={color}>{tag}</Badge>
              <span className={styles.dot} />
            </span>
            <b>{title}</b>
            <span className={styles.sub}>{sub}</span>
            {bullets.map((bullet) => (
              <span key={bullet} className={styles.bullet}>
                <Icon path={iconPaths.check} size={14} stroke={color} strokeWidth={2.2} />
                {bullet}
              </span>
            ))}
          </button>
        ))}
      </div>
    </section>
  )
}

/** A long strip out of which a few pieces are taken. */
function AutoDiagram() {
  // Lines and fills use currentColor, which the band sets to the card's colour, so no colour has
  // to be passed in. The three pieces start 19 units apart and are 14 high, which leaves gaps of
  // 5: 6 to 20, 25 to 39, 44 to 58.
  return (
    <svg
      viewBox="0 0 200 64"
      width="200"
      height="64"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      aria-hidden="true"
    >
      <rect x="6" y="22" width="92" height="20" rx="4" strokeDasharray="5 4" />
      <path d="M118 24v6M118 34v6M110 32h6M120 32h6" strokeLinecap="round" />
      {[6, 25, 44].map((y) => (
        <rect key={y} x="146" y={y} width="34" height="14" rx="3" fill="currentColor" fillOpacity="0.16" />
      ))}
    </svg>
  )
}

/** One clip that becomes several. */
function RemixDiagram() {
  // The four bars narrow by 8 units each, to widths of 54, 46, 38 and 30. Their tops are 13 apart
  // at a height of 9, so gaps of 4 remain between them.
  return (
    <svg
      viewBox="0 0 200 64"
      width="200"
      height="64"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      aria-hidden="true"
    >
      <rect x="26" y="10" width="28" height="44" rx="5" />
      <path d="M36 26v12l9-6z" fill="currentColor" />
      <path d="M92 24v6M92 34v6M84 32h6M94 32h6" strokeLinecap="round" />
      {[8, 21, 34, 47].map((y, index) => (
        <rect key={y} x="126" y={y} width={54 - index * 8} height="9" rx="3" fill="currentColor" fillOpacity="0.16" />
      ))}
    </svg>
  )
}
