/*
 * Shows the controls for whichever element is selected in the editor's store and writes each
 * change straight back there, so that it is read again from the same record. A text gets controls
 * for its words and look; the logo takes a picture that is chosen, dropped or pasted. Values that
 * an element lacks are shown as the usual look and aren't stored until the user moves that
 * control. Font sizes are shown in the scale of the stage and stored in that of the export.
 */
import type { ReactNode } from 'react'
import type { FrameElement } from '../../../../common/production/remake-export.ts'
import { classNames } from '../../../kit/class-names.ts'
import { useStore } from '../../../kit/use-store.ts'
import { changeElement, type FrameEditor, setLogo } from './frame-editor.ts'
import { frameElementLabel, onStage, toExport, usualLook } from './frame-elements.ts'
import styles from './frame-template-editor.module.css'
import { takeLogo, useLogoDrop, usePastedLogo } from './use-logo-drop.ts'

/**
 * Has to be in lower case, for Swatches lowers the current value but compares it with these as
 * they stand.
 */
const textColours = ['#ffffff', '#ffe14d', '#ff5a5a', '#000000']
const outlineColours = ['#000000', '#ffffff']

/** How the selected element looks. */
export function SelectionPanel({ editor }: { readonly editor: FrameEditor }) {
  // Undefined when nothing is selected or the id isn't among the elements; the panel then stays in
  // place, but empty.
  const element = useStore(editor.store, ({ elements, selected }) => elements.find(({ id }) => id === selected))
  // Switched by its argument rather than by a condition around the call, which hooks don't allow.
  usePastedLogo(editor, element?.kind === 'logo')
  return (
    <div className={styles.panel}>
      {element && (
        <>
          <h3 className={styles.title}>{frameElementLabel(element.id)}</h3>
          {element.kind === 'logo' ? (
            <LogoLook editor={editor} logo={element} />
          ) : (
            <TextLook editor={editor} element={element} />
          )}
        </>
      )}
    </div>
  )
}

function TextLook({ editor, element }: { readonly editor: FrameEditor; readonly element: FrameElement }) {
  // Opacity is kept from 0 to 1 and shown in percent: 0.85 stands at 85, and a move to 40 stores
  // 0.4. Rounding removes the noise of floating point, as 0.57 * 100 falls just short of 57.
  const { id, text, opacity = 1, font_size, outline = false, outline_width } = element
  // Merges into the element that changeElement hands over, not into the one of this render, so
  // that fields outside the change aren't set back to older values.
  const change = (changes: Partial<FrameElement>) => changeElement(editor, id, (now) => ({ ...now, ...changes }))
  const colour = element.color ?? usualLook.color
  // Rounded for a slider with whole steps. This touches the display alone; the stored size changes
  // when the slider is moved.
  const size = font_size === undefined ? usualLook.fontSize : Math.round(onStage(font_size))
  const width = outline_width === undefined ? usualLook.outlineWidth : onStage(outline_width)
  return (
    <>
      <label className={styles.field}>
        <span>
          내용
          {id === 'sub' && (
            <small
              className={styles.tag}
              title="여기 글자는 미리보기예요. 실제 자막은 대본 줄들이 이 자리·모양으로 나와요."
            >
              미리보기
            </small>
          )}
        </span>
        <textarea rows={2} value={text} spellCheck={false} onChange={(event) => change({ text: event.target.value })} />
      </label>
      <Field label="색">
        <Swatches label="색" colours={textColours} value={colour} onChange={(color) => change({ color })} />
        <input
          type="color"
          title="직접 고르기"
          aria-label="직접 고르기"
          value={colour}
          onChange={(event) => change({ color: event.target.value })}
        />
      </Field>
      <Slider
        label="크기"
        range={[12, 48, 1]}
        value={size}
        onChange={(next) => change({ font_size: toExport(next) })}
      />
      <Slider
        label="불투명도"
        range={[0, 100, 1]}
        value={Math.round(opacity * 100)}
        unit="%"
        onChange={(next) => change({ opacity: next / 100 })}
      />
      <Field label="외곽선">
        <button
          type="button"
          className={outline ? styles.filled : styles.outlined}
          aria-pressed={outline}
          aria-label="외곽선"
          onClick={() => change({ outline: !outline })}
        >
          {outline ? '켜짐' : '꺼짐'}
        </button>
      </Field>
      {outline && (
        <>
          <Field label="색상">
            <Swatches
              label="외곽선 색상"
              colours={outlineColours}
              value={element.outline_color ?? usualLook.outlineColor}
              onChange={(outline_color) => change({ outline_color })}
            />
          </Field>
          <Slider
            label="두께"
            range={[0.5, 8, 0.5]}
            value={width}
            onChange={(next) => change({ outline_width: next * 3 })}
          />
        </>
      )}
      <p className={styles.hint}>그림에서 글자를 끌어 옮길 수 있어요.</p>
    </>
  )
}

function LogoLook({ editor, logo }: { readonly editor: FrameEditor; readonly logo: FrameElement }) {
  // Its hover state is its own, apart from that of the logo on the stage, so just the place under
  // the dragged file is highlighted.
  const [isOver, dropHandlers] = useLogoDrop(editor)
  return (
    <>
      <Field label="이미지">
        <label className={classNames(styles.upload, isOver && styles.over)} {...dropHandlers}>
          {isOver ? '여기에 놓기' : logo.src ? '이미지 변경' : '이미지 업로드'}
          <input
            type="file"
            className={styles.hiddenFile}
            accept="image/*"
            onChange={({ currentTarget }) => {
              // The file is taken out before the input is cleared, which empties its list. When no
              // file was chosen this is undefined, and takeLogo ignores it.
              void takeLogo(editor, currentTarget.files?.[0])
              // Without this, choosing the same file twice in a row would fire no change event.
              currentTarget.value = ''
            }}
          />
        </label>
      </Field>
      {logo.src && (
        <button type="button" className={styles.outlined} onClick={() => setLogo(editor, null)}>
          이미지 제거
        </button>
      )}
      <p className={styles.hint}>투명 배경 PNG 를 권장해요. 드래그로 이동, 모서리로 크기 조절돼요.</p>
    </>
  )
}

/**
 * A div instead of a label, because it can hold several controls, and a label would pass a click
 * on its words to the first of them.
 */
function Field({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <div className={styles.field}>
      <span>{label}</span>
      <div className={styles.row}>{children}</div>
    </div>
  )
}

interface SwatchesProps {
  readonly label: string
  /**
   * Each serves as the key of its button too, so none may occur twice.
   */
  readonly colours: readonly string[]
  readonly value: string
  readonly onChange: (colour: string) => void
}

/**
 * A value of '#FFE14D' marks the swatch '#ffe14d' as pressed. A colour picked by hand that isn't
 * in the list leaves them all unpressed.
 */
function Swatches({ label, colours, value, onChange }: SwatchesProps) {
  return colours.map((colour) => (
    <button
      key={colour}
      type="button"
      className={styles.swatch}
      style={{ background: colour }}
      aria-label={`${label} ${colour}`}
      aria-pressed={colour === value.toLowerCase()}
      onClick={() => onChange(colour)}
    />
  ))
}

interface SliderProps {
  readonly label: string
  readonly range: readonly [min: number, max: number, step: number]
  readonly value: number
  /**
   * Put after the shown number only; the value itself stays a plain number.
   */
  readonly unit?: string
  readonly onChange: (value: number) => void
}

/**
 * The value comes from outside and is printed as it is, while the browser keeps the thumb within
 * the range: with 12 to 48, a size of 60 reads 60 with the thumb at 48. Nothing is written back
 * until the user moves it.
 */
function Slider({ label, range: [min, max, step], value, unit = '', onChange }: SliderProps) {
  return (
    <label className={styles.field}>
      <span>
        {label}
        <output>{`${value}${unit}`}</output>
      </span>
      <input
        type="range"
        min={min}
        max={max}
        step={step}
        value={value}
        onChange={(event) => onChange(event.target.valueAsNumber)}
      />
    </label>
  )
}
