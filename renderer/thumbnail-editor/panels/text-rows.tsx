/*
 * Offers the proposed texts to choose from and one row of controls for each line of text on the
 * thumbnail. The rows join two sources: the scene gives the text, font and color as they are
 * shown, and the edit gives what the user has overridden. Changes go back as partial overrides
 * through the editor, from which both are read again at the next render. The panel itself
 * remembers just which row has its palette open.
 */
import { useRef, useState } from 'react'
import { Button } from '../../kit/button.tsx'
import { classNames } from '../../kit/class-names.ts'
import { useStore } from '../../kit/use-store.ts'
import { textInputId } from '../canvas/thumb-canvas.tsx'
import { hasOverrides, type TextOverrides, withTextLine } from '../document/thumb-edit.ts'
import { changeEdit, select, type ThumbEditor } from '../editor/editor.ts'
import { proposalsOf, sceneOf } from '../editor/editor-scene.ts'
import { chooseProposal } from '../editor/frame-actions.ts'
import { addTextLine, removeTextLine } from '../editor/layer-actions.ts'
import { isThumbFont, thumbFonts } from '../scene/fonts.ts'
import { type ThumbTextBlock, textElementId } from '../scene/scene.ts'
import { ColorPalette } from './color-palette.tsx'
import { textColorPresets } from './colors.ts'
import styles from './text-rows.module.css'

/** The script's proposals for what stands on the picture. */
export function ProposedTexts({ editor }: { readonly editor: ThumbEditor }) {
  // Both hooks of this component stand before the early return below, because React needs them to
  // run in the same order at each render.
  const { cand, top, bottom, logo } = useStore(editor.view, (view) => view.edit)
  // The result is not used: the call subscribes the panel to the input, which is then read
  // directly and through proposalsOf.
  useStore(editor.input)
  if (editor.input.get().texts.length === 0) return null
  // A proposal is marked as chosen as long as the two lines and the logo's size, place and angle
  // are untouched. With cand at 1 and the logo turned by 5, no button is marked, though cand is
  // still 1. Added lines and pictures do not count.
  const isPlain =
    !hasOverrides(top) && !hasOverrides(bottom) && logo.size === null && logo.pos === null && logo.rotate === 0
  // The index in this list is what cand holds and what chooseProposal takes, so the list must not
  // be sorted or filtered for display.
  const proposals = proposalsOf(editor)
  return (
    <section className={styles.panel}>
      <h3>{`대본이 설계한 문구 ${proposals.length}안`}</h3>
      <div className={styles.proposals}>
        {proposals.map((proposal, index) => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: two proposals may read alike
            key={index}
            type="button"
            aria-pressed={isPlain && index === cand}
            className={classNames(styles.proposal, isPlain && index === cand && styles.chosen)}
            onClick={() => chooseProposal(editor, index)}
          >
            <b>{proposal.top}</b>
            <span>{proposal.bottom}</span>
          </button>
        ))}
      </div>
    </section>
  )
}

interface TextRowsProps {
  readonly editor: ThumbEditor
  /**
   * Label of the modifier key, used in the tooltip that tells how to undo a removal.
   */
  readonly mod: string
  readonly onRemoved: () => void
}

export function TextRows({ editor, mod, onRemoved }: TextRowsProps) {
  const edit = useStore(editor.view, (view) => view.edit)
  // The id of the row whose palette is open, or null. As the panel holds a single id, opening one
  // palette closes the other.
  const [palette, setPalette] = useState<string | null>(null)
  // Blocks hold the values in effect, while the overrides in the edit are null where the user has
  // set nothing; the controls therefore show the block's values.
  const { top, bottom, extra } = sceneOf(editor)
  // The two fixed lines come first, so the first added line is labelled 문구 3. Added lines are
  // matched with their blocks by position, which needs the scene to list them in the edit's order;
  // a line without a block borrows the bottom one. Their id is the element id used for selecting
  // and changing, whereas extraId keeps the plain id that removal takes.
  const rows = [
    { id: 'top', label: '윗줄', placeholder: '후킹 문구', block: top, line: edit.top, extraId: null },
    { id: 'bottom', label: '아랫줄', placeholder: '받는 문구', block: bottom, line: edit.bottom, extraId: null },
    ...edit.extras.map((line, index) => ({
      id: textElementId(line.id),
      label: `문구 ${index + 3}`,
      placeholder: '문구를 적어 주세요',
      block: extra[index] ?? bottom,
      line,
      extraId: line.id,
    })),
  ]
  return (
    <section className={styles.panel}>
      <header className={styles.head}>
        <h3>{`문구 ${rows.length}줄`}</h3>
        <Button
          look="tiny"
          title="문구를 한 줄 더 얹어요 — 화면 한가운데에 놓이고, 끌어서 어디든 옮길 수 있어요"
          onClick={() => {
            // The input does not exist yet when the line is added. The timeout puts off the lookup
            // until React has had a chance to draw the row; if the input still can't be found, the
            // focus stays where it was.
            const added = textInputId(addTextLine(editor))
            setTimeout(() => document.getElementById(added)?.focus())
          }}
        >
          ＋ 문구 추가
        </Button>
      </header>
      {rows.map((row) => (
        <TextRow
          key={row.id}
          {...row}
          mod={mod}
          isPaletteOpen={palette === row.id}
          onPalette={(open) => setPalette(open ? row.id : null)}
          onChange={(changes) => changeEdit(editor, (now) => withTextLine(now, row.id, changes))}
          onFocus={() => select(editor, row.id)}
          onRemove={
            row.extraId === null
              ? null
              : () => {
                  // Here the plain id is passed, not the row's element id. The two fixed lines get
                  // null instead of this function, and so have no remove button.
                  removeTextLine(editor, row.extraId)
                  onRemoved()
                }
          }
        />
      ))}
    </section>
  )
}

interface TextRowProps extends Pick<TextRowsProps, 'mod'> {
  readonly id: string
  readonly label: string
  readonly placeholder: string
  readonly block: ThumbTextBlock
  /**
   * Read here for the size alone: a number brings up the button that returns to automatic sizing,
   * and null hides it.
   */
  readonly line: TextOverrides
  readonly isPaletteOpen: boolean
  readonly onPalette: (open: boolean) => void
  /**
   * Takes just the fields that change. A size of null gives up the override and hands the size
   * back to the automatic fit.
   */
  readonly onChange: (changes: Partial<TextOverrides>) => void
  readonly onFocus: () => void
  readonly onRemove: (() => void) | null
}

function TextRow(props: TextRowProps) {
  const { mod, id, label, placeholder, block, line, isPaletteOpen, onPalette, onChange, onFocus, onRemove } = props
  const paletteButton = useRef<HTMLButtonElement>(null)
  // A color outside the presets marks the palette button instead of a swatch. The block's color is
  // put in capitals before comparing, so "#ffcc00" matches a preset written "#FFCC00"; presets
  // have to be written in capitals.
  const isOwnColor = !textColorPresets.some(({ color }) => color === block.color.toUpperCase())
  return (
    <div className={styles.row}>
      <div className={styles.tools}>
        <label htmlFor={textInputId(id)}>{label}</label>
        {line.size !== null && (
          <Button
            look="tiny"
            title="글자 크기를 폭에 맞춰 자동으로 — 크기는 미리보기에서 모서리 손잡이를 끌어 바꿔요"
            onClick={() => onChange({ size: null })}
          >
            {`${Math.round(line.size)}px → 자동`}
          </Button>
        )}
        <select
          className={styles.font}
          aria-label={`${label} 글꼴`}
          value={block.font}
          onChange={(event) => {
            const font = event.target.value
            // The value of a select is a plain string; the check narrows it to a known font, and
            // anything else is ignored.
            if (isThumbFont(font)) onChange({ font })
          }}
        >
          {Object.entries(thumbFonts).map(([font, { label: name }]) => (
            <option key={font} value={font}>
              {name}
            </option>
          ))}
        </select>
        {textColorPresets.map(({ name, color }) => (
          <button
            key={color}
            type="button"
            className={classNames(styles.swatch, block.color === color && styles.marked)}
            style={{ background: color }}
            title={name}
            aria-label={`${label} ${name}`}
            aria-pressed={block.color === color}
            onClick={() => onChange({ color })}
          />
        ))}
        <button
          ref={paletteButton}
          type="button"
          className={classNames(styles.swatch, styles.rainbow, isOwnColor && styles.marked)}
          title="색 팔레트 — 색을 고르거나 코드를 적어요"
          aria-label={`${label} 색 팔레트 열기`}
          aria-expanded={isPaletteOpen}
          onClick={() => onPalette(!isPaletteOpen)}
        />
        {onRemove && (
          <Button look="tiny" title={`이 문구를 빼요 — ${mod}+Z 로 되살릴 수 있어요`} onClick={onRemove}>
            빼기
          </Button>
        )}
        {isPaletteOpen && (
          <ColorPalette
            name={label}
            value={block.color}
            button={paletteButton}
            onChange={(color) => onChange({ color })}
            onClose={() => onPalette(false)}
          />
        )}
      </div>
      <input
        id={textInputId(id)}
        className={styles.input}
        value={block.text}
        placeholder={placeholder}
        spellCheck={false}
        onFocus={onFocus}
        onChange={(event) => onChange({ text: event.target.value })}
      />
    </div>
  )
}
