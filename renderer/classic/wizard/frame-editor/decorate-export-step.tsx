import { useEffect, useState } from 'react'
import { patchStore } from '../../../../common/store.ts'
import { PageTitle, Paragraph } from '../../../kit/classic/surface.tsx'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import { backToComposer, keepLayout } from '../engine/remake-run.ts'
import type { WizardContext } from '../engine/wizard-context.ts'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import { WorkSaveMark } from '../work-save-mark.tsx'
import styles from './decorate-export-step.module.css'
import { ExportCards } from './export-cards.tsx'
import { type FrameEditor, followScript, frameLayoutOf, openFrameEditor, type ScriptTexts } from './frame-editor.ts'
import { FrameTemplateEditor } from './frame-template-editor.tsx'

/** The last step of a remake: its frame is decorated, and an editor gets it. */
export default function DecorateExportStep() {
  const { wizard } = useWizardRoom()
  const produce = useWizardRecord((record) => record.produce)
  const preview = useWizardRecord((record) => record.framePreview)
  const [editor, setEditor] = useState<FrameEditor | null>(null)
  useEffect(() => setEditor(editorOf(wizard)), [wizard])
  if (produce.kind !== 'modeCRemakeConfirmed') return null
  return (
    <section className={styles.step}>
      <WorkSaveMark />
      <button type="button" className={styles.back} onClick={() => backToComposer(wizard)}>
        <Icon path={iconPaths.back} size={15} />
        {' 조합 화면으로'}
      </button>
      <PageTitle>화면 꾸미기</PageTitle>
      <Paragraph>
        {`최종 대본 ${produce.script.lines.length}줄을 확정했어요. 모양을 고르고, 글자나 로고를 눌러 위치·크기·색을 맞춘 뒤 아래 ‘CapCut으로 내보내기’를 누르세요. 여기서 꾸민 그대로 영상에 들어가요.`}
      </Paragraph>
      {editor && (
        <>
          <FrameTemplateEditor editor={editor} frameSrc={preview?.url === produce.url ? preview.dataUrl : null} />
          <ExportCards editor={editor} />
        </>
      )}
    </section>
  )
}

/** The frame editor of the remake on screen, as it was left: by way of the archive or of the script. */
function editorOf(wizard: WizardContext): FrameEditor {
  const { store, bridge, kept } = wizard
  const { composed, savedLayout, produce } = store.get()
  const script = produce.kind === 'modeCRemakeConfirmed' ? produce.script : composed
  const texts = textsOf(script)
  if (kept.frame) {
    followScript(kept.frame, texts)
    return kept.frame
  }
  const editor = openFrameEditor({
    bridge,
    // A stored frame took its texts from the script that was stored with it.
    texts: textsOf(composed ?? script),
    initialLayout: savedLayout,
    onLayoutChange: (layout) => {
      if (kept.frame === editor) keepLayout(wizard, layout)
    },
  })
  kept.frame = editor
  followScript(editor, texts)
  // To look at a finished remake is no change of it, so nothing is written yet.
  patchStore(store, { savedLayout: frameLayoutOf(editor.store.get()) })
  return editor
}

const textsOf = (script: { readonly topText: string; readonly lines: readonly string[] } | null): ScriptTexts => ({
  top: script?.topText ?? '',
  sub: script?.lines[0] ?? '',
})
