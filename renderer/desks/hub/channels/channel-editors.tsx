/*
 * Draws the fields for a channel's labels and its memo. Neither field holds its own text: what is
 * typed goes up through onType to a hook and comes back as the value. A label is sent on Enter or
 * by a click on a known one, a memo when its field loses the focus. Closing means clearing the
 * manager's editor, and Escape reaches both fields through the modal stack.
 */
import { type ReactNode, type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { patchStore } from '../../../../common/store.ts'
import { modalStack } from '../../../kit/dialogs/modal-stack.ts'
import { useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { labelPlace, putOnLabel, takeOffLabel } from '../registration/channel-settings.ts'
import { useHub, useHubRecord } from '../state/hub.ts'
import styles from './channel-editors.module.css'
import { labelCounts } from './manager-state.ts'
import { useChannelMemo } from './use-channel-memo.ts'

/** Open under a channel's row, one at a time. */

interface ChannelEditorProps {
  readonly channel: MonitoredChannel
}

/** Labels are the user's own; a channel may carry several, whatever folder it lies in. */
export function ChannelLabels({ channel }: ChannelEditorProps) {
  const hub = useHub()
  const known = useHubRecord(labelCounts)
  const { desk, field } = labelPlace(channel.id)
  const { text, type, taken } = useUnfinishedText(desk, field)
  const own = channel.tags ?? []
  // Labels in use elsewhere that this channel doesn't carry yet, offered as buttons.
  const others = [...known.keys()].filter((tag) => !own.includes(tag))
  const close = () => patchStore(hub.manager, { editor: null })
  // Serves Enter and the label buttons alike. A blank text or a label the channel already has is
  // not sent. The editor closes in either case, without waiting for the label to be stored.
  const add = (typed: string) => {
    const tag = typed.trim()
    if (tag && !own.includes(tag)) void putOnLabel(hub, channel.id, typed)
    else taken(typed)
    close()
  }
  return (
    <Editor>
      {own.length > 0 && (
        <span className={styles.group}>
          붙은 라벨
          {own.map((tag) => (
            <button
              key={tag}
              type="button"
              className={styles.own}
              title="이 라벨 떼기"
              onClick={() => void takeOffLabel(hub, channel.id, tag)}
            >
              {`${tag} ✕`}
            </button>
          ))}
        </span>
      )}
      <span className={styles.group}>
        라벨 붙이기
        {others.map((tag) => (
          <button key={tag} type="button" onClick={() => add(tag)}>
            {tag}
          </button>
        ))}
      </span>
      <EditorField
        text={text}
        placeholder="새 라벨 (예: 나중에, 컨셉굿)"
        onType={type}
        onEnter={() => add(text)}
        onEscape={() => {
          // Emptied before closing, or the abandoned text would be back when the editor is opened
          // again.
          type('')
          close()
        }}
      />
      <button type="button" className={styles.close} onClick={close}>
        닫기
      </button>
    </Editor>
  )
}

/**
 * Enter only takes the focus away, and the blur then saves. That way there is one path for
 * storing, and Enter doesn't store twice.
 */
export function ChannelMemo({ channel }: ChannelEditorProps) {
  const hub = useHub()
  const { text, type, save, drop } = useChannelMemo(channel)
  const close = () => patchStore(hub.manager, { editor: null })
  // By the time this runs, useEscape has noted the cancelling, so a blur that follows doesn't save
  // what was just dropped.
  const cancel = () => {
    drop()
    close()
  }
  return (
    <Editor>
      <EditorField
        text={text}
        placeholder="이 채널에 대한 메모 (예: 편집 톤, 소재, 협업 여부…)"
        onType={type}
        onEnter={(field) => field.blur()}
        onEscape={cancel}
        onLeave={save}
      />
      <button type="button" className={styles.close} onClick={close}>
        닫기
      </button>
    </Editor>
  )
}

const Editor = ({ children }: { readonly children: ReactNode }) => <div className={styles.editor}>{children}</div>

interface EditorFieldProps {
  readonly text: string
  readonly placeholder: string
  readonly onType: (text: string) => void
  readonly onEnter: (field: HTMLInputElement) => void
  /** Leaves everything as it was. */
  readonly onEscape: () => void
  /**
   * Left out for labels: leaving their field sends nothing.
   */
  readonly onLeave?: () => void
}

function EditorField({ text, placeholder, onType, onEnter, onEscape, onLeave }: EditorFieldProps) {
  const field = useRef<HTMLInputElement>(null)
  const isCancelled = useEscape(field, onEscape)
  return (
    <input
      ref={field}
      value={text}
      aria-label={placeholder}
      placeholder={placeholder}
      onChange={(event) => onType(event.target.value)}
      onBlur={() => {
        if (!isCancelled.current) onLeave?.()
      }}
      onKeyDown={(event) => {
        // While a Hangul syllable is being composed, Enter belongs to the input method and must
        // not submit a half-typed text.
        if (event.key === 'Enter' && !event.nativeEvent.isComposing) onEnter(event.currentTarget)
      }}
    />
  )
}

/** Takes the focus, and Escape for as long as the field is there. Tells whether it was pressed. */
function useEscape(field: RefObject<HTMLInputElement | null>, onEscape: () => void): RefObject<boolean> {
  // A ref, because the blur handler may need it before the next render. It stays true until the
  // field is mounted anew.
  const isCancelled = useRef(false)
  // Calls the newest onEscape without being a dependency. Otherwise each render with a new
  // callback would run the effect again and pull the focus back into the field.
  const leave = useEffectEvent(onEscape)
  useLayoutEffect(() => {
    const element = field.current
    if (!element) return undefined
    element.focus()
    const onPressed = () => {
      // Has to come before leave, which may close the editor and so cause a blur.
      isCancelled.current = true
      leave()
    }
    // What open returns serves as the effect's cleanup, so the field gives up Escape when it goes.
    return modalStack().open({ element, modal: false, onEscape: onPressed })
  }, [field])
  return isCancelled
}
