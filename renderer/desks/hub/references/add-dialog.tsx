/*
 * Shows the dialog that saves YouTube links as references, either one with tags and a note or all
 * that a pasted chat holds. What is typed lives in the hub's `addForm` store, so it outlasts the
 * closing of the dialog; only a half-typed tag is local. Saving is left to the functions of
 * add-references, which answer through `isSaving` and `problem` in the same store. Both panels
 * stay mounted, and the mode decides which of them can be used.
 */
import { type ReactNode, type RefObject, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react'
import { patchStore } from '../../../../common/store.ts'
import { classNames } from '../../../kit/class-names.ts'
import { DialogButton } from '../../../kit/dialogs/dialog-button.tsx'
import { DialogHead } from '../../../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import { modalStack } from '../../../kit/dialogs/modal-stack.ts'
import { TextField } from '../../../kit/fields/text-field.tsx'
import { useHub } from '../state/hub.ts'
import styles from './add-dialog.module.css'
import {
  addTag,
  chatExportLinks,
  closeAddDialog,
  emptyAddDialog,
  saveReferenceLink,
  saveReferenceLinks,
  typeInAddDialog,
  useAddForm,
} from './add-references.ts'
import { useReferenceLayers } from './reference-layers.ts'

/**
 * `as const` keeps each `mode` a literal that `AddForm` accepts, so a press can patch it into the
 * store as it is.
 */
const modes = [
  { mode: 'single', label: '🔗 링크 하나' },
  { mode: 'bulk', label: '📋 여러 개 붙여넣기' },
] as const

/** Saves references by their links. */
export function AddReferencesDialog() {
  // Mounting the inner component only while it is open keeps the pasted text from being parsed
  // behind a closed dialog.
  const { isAdding } = useReferenceLayers()
  return isAdding ? <AddDialog /> : null
}

/**
 * The ✕ keeps what was typed, while 취소 empties the form and its kept texts. A save that is under
 * way goes on after closing.
 */
function AddDialog() {
  const hub = useHub()
  const id = useId()
  const linkField = useRef<HTMLInputElement>(null)
  const form = useAddForm()
  const links = chatExportLinks(form.pasted)
  const isBulk = form.mode === 'bulk'
  // For a single link some text is enough here. Whether it names a video is checked on saving, and
  // the answer appears as `problem`.
  const isComplete = isBulk ? links.length > 0 : form.link.trim() !== ''
  // The promise can be dropped, because both saves catch what fails on the way and write it into
  // the form.
  const save = () => void (isBulk ? saveReferenceLinks(hub) : saveReferenceLink(hub))
  // Counts videos, not addresses: three links of which two lead to the same video give 2개 담기.
  const saveLabel = isBulk && links.length > 0 ? `${links.length}개 담기` : '담기'
  return (
    <ModalLayer labelledBy={id} className={styles.box} initialFocus={linkField} onClose={() => closeAddDialog(hub)}>
      <DialogHead id={id} title="＋ 영상 담기" onClose={() => closeAddDialog(hub)} />
      <p className={styles.hint}>링크 하나만 붙여넣거나, 카톡 대화를 통째로 붙여 여러 개 한 번에</p>
      <div className={styles.modes}>
        {modes.map(({ mode, label }) => (
          <button
            key={mode}
            type="button"
            aria-pressed={mode === form.mode}
            className={classNames(mode === form.mode && styles.chosen)}
            onClick={() => patchStore(hub.addForm, { mode })}
          >
            {label}
          </button>
        ))}
      </div>
      {/* Both take the same place, so that the dialog keeps its size. */}
      <div className={styles.panels}>
        <Panel isShown={!isBulk}>
          <SingleLink field={linkField} onEnter={() => isComplete && save()} />
        </Panel>
        <Panel isShown={isBulk}>
          <PastedLinks />
        </Panel>
      </div>
      {form.problem && (
        <p className={styles.problem} role="alert">
          {form.problem}
        </p>
      )}
      <div className={styles.answers}>
        <DialogButton disabled={form.isSaving} onClick={() => emptyAddDialog(hub)}>
          취소
        </DialogButton>
        <DialogButton look="accent" disabled={form.isSaving || !isComplete} onClick={save}>
          {form.isSaving ? '담는 중…' : saveLabel}
        </DialogButton>
      </div>
    </ModalLayer>
  )
}

/**
 * The hidden panel stays in the tree, so switching back and forth loses nothing. `inert` takes its
 * fields out of reach of focus, clicks and screen readers, whatever the class does to its looks.
 */
function Panel({ isShown, children }: { readonly isShown: boolean; readonly children: ReactNode }) {
  return (
    <div className={classNames(styles.panel, !isShown && styles.away)} inert={!isShown}>
      {children}
    </div>
  )
}

interface SingleLinkProps {
  /**
   * Owned by the dialog, which gives it to `ModalLayer` as the place for the first focus.
   */
  readonly field: RefObject<HTMLInputElement | null>
  /**
   * Called on Enter even when the field is empty; the dialog decides whether there is something to
   * save.
   */
  readonly onEnter: () => void
}

function SingleLink({ field, onEnter }: SingleLinkProps) {
  const hub = useHub()
  const { link, memo, isSaving } = useAddForm()
  return (
    <>
      <div className={styles.field}>
        <b>유튜브 링크</b>
        <div className={styles.line}>
          <TextField
            ref={field}
            value={link}
            label="유튜브 링크"
            placeholder="유튜브 주소를 붙여넣으세요"
            disabled={isSaving}
            onChange={(text) => typeInAddDialog(hub, 'link', text)}
            onEnter={onEnter}
          />
        </div>
        <small>주소만 넣으면 제목·썸네일은 자동으로 채워져요. 나머지는 안 넣어도 돼요.</small>
      </div>
      <GenreTags />
      <div className={styles.field}>
        <b>
          메모 <small>(안 써도 됨)</small>
        </b>
        <textarea
          value={memo}
          rows={3}
          aria-label="메모"
          placeholder="왜 담았는지 적어두면 나중에 편해요"
          disabled={isSaving}
          onChange={(event) => typeInAddDialog(hub, 'memo', event.target.value)}
        />
      </div>
    </>
  )
}

/**
 * The order of the tags counts when a single link is saved: the first becomes the category, the
 * second the subtype. With 공포 and 드라마, taking out 공포 makes 드라마 the category.
 */
function GenreTags() {
  const hub = useHub()
  const { tags, isSaving } = useAddForm()
  /** Null while nothing is being typed. */
  const [typed, setTyped] = useState<string | null>(null)
  // Closes the field whatever came of it. `addTag` trims the text and passes over empty, repeated
  // and surplus tags, so a second call with the same text adds nothing.
  const finish = (text: string | null) => {
    if (text !== null) addTag(hub, text)
    setTyped(null)
  }
  return (
    <div className={styles.field}>
      <b>
        장르 태그 <small>(눌러서 추가/삭제)</small>
      </b>
      <div className={styles.tags}>
        {tags.map((tag) => (
          <button
            key={tag}
            type="button"
            disabled={isSaving}
            onClick={() => patchStore(hub.addForm, { tags: tags.filter((other) => other !== tag) })}
          >
            {`${tag} ✕`}
          </button>
        ))}
        {typed === null ? (
          <button type="button" className={styles.add} disabled={isSaving} onClick={() => setTyped('')}>
            ＋ 태그
          </button>
        ) : (
          <TagField text={typed} onType={setTyped} onEnd={finish} />
        )}
      </div>
    </div>
  )
}

interface TagFieldProps {
  readonly text: string
  readonly onType: (text: string) => void
  /** Null when the user has thought better of it. */
  readonly onEnd: (text: string | null) => void
}

/**
 * Enter and leaving the field both hand over the text, and Escape hands over null. The text itself
 * is held by the parent.
 */
function TagField({ text, onType, onEnd }: TagFieldProps) {
  const field = useRef<HTMLInputElement>(null)
  // `onEnd` is a new function at each render, while the effect below runs once per mount. The
  // effect event reaches the latest one without registering the field again.
  const cancel = useEffectEvent(() => onEnd(null))
  // A layout effect moves the focus before the browser paints. What `open` returns serves as the
  // cleanup when the field goes away.
  useLayoutEffect(() => {
    const element = field.current
    if (!element) return undefined
    element.focus()
    // Escape ends the field, not the dialog around it.
    return modalStack().open({ element, modal: false, onEscape: () => cancel() })
  }, [])
  return (
    <input
      ref={field}
      value={text}
      aria-label="새 태그"
      placeholder="태그 후 Enter"
      onChange={(event) => onType(event.target.value)}
      onBlur={() => onEnd(text)}
      onKeyDown={(event) => {
        // While Hangul is being composed, Enter belongs to the input method. Taking it here would
        // end the tag in the middle of a word.
        if (event.key === 'Enter' && !event.nativeEvent.isComposing) onEnd(text)
      }}
    />
  )
}

/**
 * Shows what a bulk save would send, found by the same function that the save uses. Each video
 * appears once, which makes `videoId` fit as the key.
 */
function PastedLinks() {
  const hub = useHub()
  const { pasted, isSaving } = useAddForm()
  const links = chatExportLinks(pasted)
  return (
    <div className={styles.field}>
      <b>카톡 대화·링크 목록 붙여넣기</b>
      <textarea
        value={pasted}
        rows={5}
        aria-label="카톡 대화·링크 목록"
        placeholder="카톡 내보내기를 그대로 붙여넣으면 링크만 골라서 담아요"
        disabled={isSaving}
        onChange={(event) => typeInAddDialog(hub, 'pasted', event.target.value)}
      />
      <small>붙여넣으면 아래에 담을 링크가 보여요. 확인하고 한 번에 담기.</small>
      {links.length === 0 ? (
        <small>붙여넣으면 여기에 담을 목록이 보여요.</small>
      ) : (
        <>
          <b>{`담을 링크 ${links.length}개`}</b>
          <ul className={styles.links}>
            {links.map(({ videoId, url }) => (
              <li key={videoId}>
                <b>{videoId}</b>
                <span>{url}</span>
              </li>
            ))}
          </ul>
          <small>제목은 담을 때 자동으로 채워요. 이미 담긴 영상은 건너뜁니다.</small>
        </>
      )}
    </div>
  )
}
