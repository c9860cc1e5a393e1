import type { FrameEditor } from './frame-editor.ts'
import { FrameStage } from './frame-stage.tsx'
import styles from './frame-template-editor.module.css'
import { SelectionPanel } from './selection-panel.tsx'
import { TemplatePanel } from './template-panel.tsx'

interface FrameTemplateEditorProps {
  readonly editor: FrameEditor
  /** A picture of the film, as soon as there is one. */
  readonly frameSrc: string | null
}

/** Where texts and logo stand in a remade short, and what surrounds the film. */
export function FrameTemplateEditor({ editor, frameSrc }: FrameTemplateEditorProps) {
  return (
    <div className={styles.around}>
      <div className={styles.editor}>
        <TemplatePanel editor={editor} />
        <div className={styles.preview}>
          <p>미리보기 · 실제 영상에 이대로 들어가요</p>
          <FrameStage editor={editor} frameSrc={frameSrc} />
        </div>
        <SelectionPanel editor={editor} />
      </div>
    </div>
  )
}
