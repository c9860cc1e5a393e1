/*
 * Lets the user pick a template, one of its skins and the element to work on, and manage templates
 * of their own. The choices go to the editor's store, from which the panel is drawn again, so it
 * keeps no copy of them. Saving, copying, deleting and creating take time, and the management
 * section is inert until the one under way has ended. The name and pictures of a new template live
 * in the form's own state and are gone once the form closes.
 */
import { useState } from 'react'
import { patchStore } from '../../../../common/store.ts'
import { classNames } from '../../../kit/class-names.ts'
import { blobToDataUrl } from '../../../kit/data-url.ts'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import { useStore } from '../../../kit/use-store.ts'
import {
  applyFrameTemplate,
  chooseSkin,
  createTemplate,
  deleteTemplate,
  duplicateTemplate,
  type FrameEditor,
  offeredTemplates,
  saveArrangement,
} from './frame-editor.ts'
import { frameElementIds, frameElementLabel } from './frame-elements.ts'
import styles from './frame-template-editor.module.css'

interface WithEditor {
  readonly editor: FrameEditor
}

/** What the frame is made of: a template, one of its skins, and the elements to be changed. */
export function TemplatePanel({ editor }: WithEditor) {
  // Taken without a selector, so this is the whole record of the editor and not one part of it.
  const { stored, templateId, skinIndex, selected } = useStore(editor.store)
  const templates = offeredTemplates(stored)
  // Empty when the chosen id isn't among the offered templates. The colours below need at least
  // two skins, as a single one leaves nothing to choose.
  const skins = templates.find(({ id }) => id === templateId)?.skins ?? []
  return (
    <div className={styles.panel}>
      <h3>
        <span className={styles.number}>1</span>
        템플릿
      </h3>
      <div className={styles.templates}>
        {templates.map((template) => (
          <button
            key={template.id}
            type="button"
            className={styles.template}
            title={template.name}
            aria-pressed={template.id === templateId}
            onClick={() => applyFrameTemplate(editor, template)}
          >
            {template.skins[0] && <img src={template.skins[0]} alt="" />}
            {template.id === templateId && (
              <span className={styles.check}>
                <Icon path={iconPaths.check} size={11} strokeWidth={3} />
              </span>
            )}
            {!template.builtin && <span className={styles.own}>내</span>}
            <span className={styles.name}>{template.name}</span>
          </button>
        ))}
      </div>
      <TemplateManagement editor={editor} />
      {skins.length > 1 && (
        <>
          <h3>
            <span className={styles.number}>2</span>
            색상
          </h3>
          <div className={styles.row}>
            {skins.map((skin, index) => (
              <button
                // biome-ignore lint/suspicious/noArrayIndexKey: a skin is its place in the template
                key={index}
                type="button"
                className={styles.skin}
                title={`색 ${index + 1}`}
                aria-pressed={index === skinIndex}
                onClick={() => chooseSkin(editor, skins, index)}
              >
                <img src={skin} alt="" />
              </button>
            ))}
          </div>
        </>
      )}
      <h3>요소</h3>
      <div className={styles.elements}>
        {frameElementIds.map((id) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === selected}
            onClick={() => patchStore(editor.store, { selected: id })}
          >
            {frameElementLabel(id)}
          </button>
        ))}
      </div>
    </div>
  )
}

/**
 * A built-in template can only be duplicated here; saving the arrangement into it and deleting it
 * are offered for the user's own. With no template chosen, making a new one is all that remains.
 */
function TemplateManagement({ editor }: WithEditor) {
  const { stored, templateId } = useStore(editor.store)
  // Closing the section unmounts the form, but isMaking stays as it was: opened again, it shows
  // the form anew, with an empty name and no pictures.
  const [isOpen, setIsOpen] = useState(false)
  const [isMaking, setIsMaking] = useState(false)
  // Makes the whole section inert, so that neither a click nor the keyboard can start a second
  // action during the first.
  const [isBusy, setIsBusy] = useState(false)
  const template = offeredTemplates(stored).find(({ id }) => id === templateId)
  // Wraps an action in the busy state and passes its result on. Actions have to report failure by
  // resolving to false, since a rejection would skip the line that lifts the block.
  const run = async (action: () => Promise<boolean>) => {
    setIsBusy(true)
    const isDone = await action()
    setIsBusy(false)
    return isDone
  }
  return (
    <>
      <button type="button" className={styles.toggle} aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
        {`템플릿 관리 ${isOpen ? '▴' : '▾'}`}
      </button>
      {isOpen && (
        <div className={styles.management} inert={isBusy}>
          {template && (
            <div className={styles.row}>
              {!template.builtin && (
                <button
                  type="button"
                  className={styles.filled}
                  onClick={() => void run(() => saveArrangement(editor, template))}
                >
                  배치 저장
                </button>
              )}
              <button
                type="button"
                className={styles.outlined}
                onClick={() => void run(() => duplicateTemplate(editor, template))}
              >
                복제
              </button>
              {!template.builtin && (
                <button
                  type="button"
                  className={classNames(styles.outlined, styles.warning)}
                  onClick={() => void run(() => deleteTemplate(editor, template))}
                >
                  삭제
                </button>
              )}
            </div>
          )}
          {isMaking ? (
            <NewTemplateForm
              onSave={async (name, skins) => {
                // Closes the form on success alone. After a failure it stays mounted and keeps the
                // name and the pictures for another try.
                if (await run(() => createTemplate(editor, name, skins))) setIsMaking(false)
              }}
              onCancel={() => setIsMaking(false)}
            />
          ) : (
            <button type="button" className={styles.outlined} onClick={() => setIsMaking(true)}>
              + 새 템플릿 (지금 배치로)
            </button>
          )}
        </div>
      )}
    </>
  )
}

interface NewTemplateFormProps {
  /**
   * The skins are data URLs, in the order in which they were added.
   */
  readonly onSave: (name: string, skins: readonly string[]) => Promise<void>
  readonly onCancel: () => void
}

/** The kinds of pictures that a template can keep. */
const skinTypes = ['image/png', 'image/jpeg', 'image/webp']

/**
 * Passes the name and the skins on as they stand, be they empty or not, and leaves it to the owner
 * to close the form.
 */
function NewTemplateForm({ onSave, onCancel }: NewTemplateFormProps) {
  const [name, setName] = useState('')
  const [skins, setSkins] = useState<readonly string[]>([])
  const add = async (files: readonly File[]) => {
    // The accept attribute merely guides the file dialog, so the types are checked again. With
    // allSettled an unreadable file doesn't take the others with it, and the results keep the
    // order of the files: of a PNG, a GIF and an unreadable JPEG, just the PNG is added.
    const read = await Promise.allSettled(files.filter(({ type }) => skinTypes.includes(type)).map(blobToDataUrl))
    // Adds to the list as it is by now, so that pictures from two choices read at the same time
    // all survive. The empty array makes flatMap leave out what failed.
    setSkins((before) => [...before, ...read.flatMap((one) => (one.status === 'fulfilled' ? one.value : []))])
  }
  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault()
        void onSave(name, skins)
      }}
    >
      <input
        value={name}
        placeholder="이름"
        aria-label="템플릿 이름"
        spellCheck={false}
        onChange={(event) => setName(event.target.value)}
      />
      <label className={styles.outlined}>
        {`스킨 이미지 추가 (${skins.length})`}
        <input
          type="file"
          className={styles.hiddenFile}
          accept={skinTypes.join()}
          multiple
          onChange={({ currentTarget }) => {
            // Spread into an array of its own, since clearing the input below empties its
            // FileList.
            void add([...(currentTarget.files ?? [])])
            // The same file can be chosen again.
            currentTarget.value = ''
          }}
        />
      </label>
      <div className={styles.row}>
        <button type="submit" className={styles.filled}>
          저장
        </button>
        <button type="button" className={styles.outlined} onClick={onCancel}>
          취소
        </button>
      </div>
    </form>
  )
}
