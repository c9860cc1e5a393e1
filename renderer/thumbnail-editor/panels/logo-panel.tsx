/*
 * Switches the channel logo on and off and sets its width, with both controls writing into the
 * edit through changeEdit. The slider shows percent while the edit stores a fraction, so 22 is
 * kept as 0.22. Until a size is set, it shows the input's width or, failing that, the usual one.
 */
import { useStore } from '../../kit/use-store.ts'
import type { LogoEdit } from '../document/thumb-edit.ts'
import { changeEdit, logoKey, type ThumbEditor } from '../editor/editor.ts'
import { usualLogoWidth } from '../editor/editor-scene.ts'
import styles from './logo-panel.module.css'

export function LogoPanel({ editor }: { readonly editor: ThumbEditor }) {
  const logo = useStore(editor.view, (view) => view.edit.logo)
  const hasLogo = useStore(editor.pictures, (pictures) => pictures.has(logoKey))
  const usual = useStore(editor.input, (input) => input.logoWidth)
  // Comes after the hooks, which React needs to run in the same order on every render.
  if (!hasLogo) return null
  // Merged into the logo of the current edit, so changing one setting keeps the other.
  const change = (changes: Partial<LogoEdit>) =>
    changeEdit(editor, (edit) => ({ ...edit, logo: { ...edit.logo, ...changes } }))
  return (
    <section className={styles.panel}>
      <label className={styles.name}>
        <input type="checkbox" checked={logo.on} onChange={(event) => change({ on: event.target.checked })} />
        채널 로고
      </label>
      <input
        type="range"
        aria-label="로고 크기"
        min={4}
        max={50}
        disabled={!logo.on}
        value={Math.round((logo.size ?? usual ?? usualLogoWidth) * 100)}
        onChange={(event) => change({ size: Number(event.target.value) / 100 })}
      />
    </section>
  )
}
