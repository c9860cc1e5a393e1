import { useEffect, useEffectEvent, useRef } from 'react'
import { moveFocusWithArrows } from '../kit/arrow-focus.ts'
import { Button } from '../kit/button.tsx'
import { classNames } from '../kit/class-names.ts'
import { LedDot } from '../kit/led-dot.tsx'
import { ModalLayer } from '../kit/modal-layer.tsx'
import { LayerIcon } from './controls/layer-icon.tsx'
import { partTones, type StyleLayer } from './layers.ts'
import styles from './style-dialog.module.css'
import { StylePanel, type StylePanelProps } from './style-panel.tsx'

interface StyleDialogProps extends Omit<StylePanelProps, 'layer'> {
  readonly title: string
  readonly layers: readonly [StyleLayer, ...StyleLayer[]]
  readonly selected: string
  readonly onSelect: (layer: string) => void
}

const lampColor = '#3de07a'

/** Layers on the left, what the selected one holds on the right. Whatever is changed is saved. */
export function StyleDialog({ title, layers, selected, onSelect, ...panel }: StyleDialogProps) {
  const { desk, onClose } = panel
  const layer = layers.find(({ id }) => id === selected) ?? layers[0]
  const current = useRef<HTMLButtonElement>(null)
  usePastedPicture(layer.id === 'letterbox' ? desk.overlay.paste : layer.id === 'logo' ? desk.logo.paste : null)
  return (
    <ModalLayer label={`${title} · 스타일`} className={styles.dialog} initialFocus={current} onClose={onClose}>
      <header className={styles.header}>
        <span className={styles.mark}>STYLE</span>
        <h3 className={styles.title}>{`${title} · 스타일`}</h3>
        <span className={styles.saved}>
          <LedDot on={true} color={lampColor} />
          고르면 바로 저장돼요
        </span>
        <button type="button" className={styles.close} aria-label="닫기" onClick={onClose}>
          ×
        </button>
      </header>
      <nav className={styles.layers} aria-label="스타일 층" onKeyDown={moveFocusWithArrows}>
        <p className={styles.caption}>LAYERS</p>
        {layers.map(({ id, title: name, parts, summary, lit }) => {
          const tone = partTones[parts[0]]
          const isCurrent = id === layer.id
          return (
            <button
              key={id}
              ref={isCurrent ? current : null}
              type="button"
              className={classNames(styles.layer, isCurrent && styles.current)}
              style={{ '--tone': tone }}
              aria-current={isCurrent}
              onClick={() => onSelect(id)}
            >
              <LayerIcon kind={id} tone={tone} />
              <span className={styles.words}>
                <b>{name}</b>
                <span className={styles.summary}>{summary}</span>
              </span>
              <LedDot on={lit} color={lampColor} />
            </button>
          )
        })}
        <span className={styles.foot}>
          <Button look="quiet" onClick={onClose}>
            닫기
          </Button>
        </span>
      </nav>
      <StylePanel key={layer.id} layer={layer} {...panel} />
    </ModalLayer>
  )
}

const textFields = 'textarea, input:not([type]), input:is([type="text"], [type="number"], [type="password"])'

/** A picture that is pasted anywhere goes where the open layer wants it; text goes into fields as ever. */
function usePastedPicture(paste: (() => void) | null): void {
  const onPaste = useEffectEvent(({ target, clipboardData }: ClipboardEvent) => {
    const isField = target instanceof HTMLElement && (target.matches(textFields) || target.isContentEditable)
    if (!isField || !clipboardData?.getData('text').trim()) paste?.()
  })
  useEffect(() => {
    const listener = (event: ClipboardEvent) => onPaste(event)
    window.addEventListener('paste', listener)
    return () => window.removeEventListener('paste', listener)
  }, [])
}
