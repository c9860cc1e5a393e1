/*
 * Shows the shortcut table as a modal window, with a legend above and a note on snapping and empty
 * areas below. The caller passes the modifier key's label, from which the table is built at each
 * render, and decides through its close callback what becomes of the window. Sections and rows are
 * drawn in the table's order, and a small helper turns the key lists of a row into key caps and
 * gestures.
 */
import { Fragment, useId } from 'react'
import { CloseButton } from '../../kit/dialogs/close-button.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import { type ShortcutRow, thumbShortcutTable } from './shortcut-table.ts'
import styles from './shortcuts-dialog.module.css'

/** Everything that keys and mouse do on the canvas. */
export function ShortcutsDialog({ mod, onClose }: { readonly mod: string; readonly onClose: () => void }) {
  // It ties the heading to the layer's label; a generated id can't clash with another element of
  // the page.
  const titleId = useId()
  return (
    <ModalLayer labelledBy={titleId} className={styles.dialog} onClose={onClose}>
      <header className={styles.head}>
        <h2 id={titleId}>⌨ 썸네일 단축키</h2>
        <span className={styles.legend}>
          <kbd className={styles.key}>키</kbd> 자판 <span className={styles.gesture}>손짓</span> 마우스
        </span>
        <CloseButton label="단축키 닫기" title="닫기 (Esc)" onClick={onClose} />
      </header>
      <div className={styles.sections}>
        {thumbShortcutTable(mod).map(({ title, rows }) => (
          <section key={title} className={styles.section}>
            <h3>{title}</h3>
            <dl>
              {rows.map((row) => (
                <div key={row.does} className={styles.row}>
                  <dt>{row.does}</dt>
                  <dd>
                    <KeyCombo row={row} />
                  </dd>
                </div>
              ))}
            </dl>
          </section>
        ))}
      </div>
      <p className={styles.foot}>
        옮기거나 크기를 끌 때 가운데·여백·다른 요소 가까이 가면 분홍 선에 붙어요. 격자 무늬는 빈 데예요 — 그대로
        저장하면 그 자리가 투명하고, 유튜브에서는 검게 보여요.
      </p>
    </ModalLayer>
  )
}

/**
 * The outer loop runs over alternatives, the inner one over keys pressed together. [['~두 번 클릭'],
 * ['Enter']] becomes a gesture without its "~", then "또는", then a key cap.
 */
function KeyCombo({ row: { keys, note } }: { readonly row: ShortcutRow }) {
  // The joined keys identify an alternative, so a row must not list the same combination twice,
  // nor a combination the same key twice.
  return keys.map((together, alternative) => (
    <Fragment key={together.join()}>
      {alternative > 0 && <span className={styles.or}>{note === 'slash' ? '/' : '또는'}</span>}
      {together.map((key, index) => (
        <Fragment key={key}>
          {index > 0 && note !== 'arrows' && <span className={styles.or}>+</span>}
          {key.startsWith('~') ? (
            <span className={styles.gesture}>{key.slice(1)}</span>
          ) : (
            <kbd className={styles.key}>{key}</kbd>
          )}
        </Fragment>
      ))}
    </Fragment>
  ))
}
