/*
 * Asks the user for a line of text and hands it to the caller as a promise. The provider holds one
 * question at a time and mounts the dialog while its options are set. Enter and the confirming
 * button settle with the text as it stands, untrimmed; cancelling, Escape or a press on the
 * backdrop settles with null.
 */
import { createContext, type ReactNode, useContext, useId, useState } from 'react'
import { TextField } from '../fields/text-field.tsx'
import styles from './confirm.module.css'
import { DialogButton } from './dialog-button.tsx'
import { ModalLayer } from './modal-layer.tsx'
import { useOpenQuestion } from './open-question.ts'

export interface PromptOptions {
  readonly title: string
  readonly description?: ReactNode
  readonly initial?: string
  readonly placeholder?: string
  readonly confirmLabel?: string
  readonly cancelLabel?: string
}

/** What the user typed, also when it is empty; null when they gave it up, or when another question is open. */
export type Prompt = (options: PromptOptions) => Promise<string | null>

const PromptContext = createContext<Prompt | null>(null)

export function usePrompt(): Prompt {
  const prompt = useContext(PromptContext)
  if (!prompt) throw new Error('usePrompt needs a PromptProvider around it')
  return prompt
}

export function PromptProvider({ children }: { readonly children: ReactNode }) {
  const [options, question] = useOpenQuestion<PromptOptions, string | null>(null)
  // Null and not '' for a refused call, since '' is a valid answer. `question` is one lasting
  // object, so this function, though made only once, still sees whether a question is open now.
  const [prompt] = useState(() => async (asked: PromptOptions) => (question.isOpen ? null : question.ask(asked)))
  return (
    <PromptContext value={prompt}>
      {children}
      {options && <PromptDialog options={options} onSettle={question.settle} />}
    </PromptContext>
  )
}

/**
 * Names no element for the first focus, so the layer takes the first focusable one in document
 * order; one inside the description would come before the text field.
 */
function PromptDialog({
  options,
  onSettle,
}: {
  readonly options: PromptOptions
  readonly onSettle: (text: string | null) => void
}) {
  const id = useId()
  // `initial` is read on mounting only; options that change while the dialog is open don't
  // overwrite what was typed.
  const [text, setText] = useState(options.initial ?? '')
  return (
    <ModalLayer labelledBy={id} className={`${styles.box} ${styles.dark}`} onClose={() => onSettle(null)}>
      <h2 id={id} className={styles.title}>
        {options.title}
      </h2>
      {options.description && <p className={styles.description}>{options.description}</p>}
      <div className={styles.field}>
        <TextField
          value={text}
          onChange={setText}
          onEnter={() => onSettle(text)}
          label={options.title}
          {...(options.placeholder && { placeholder: options.placeholder })}
        />
      </div>
      <div className={styles.actions}>
        <DialogButton onClick={() => onSettle(null)}>{options.cancelLabel ?? '취소'}</DialogButton>
        <DialogButton look="accent" onClick={() => onSettle(text)}>
          {options.confirmLabel ?? '확인'}
        </DialogButton>
      </div>
    </ModalLayer>
  )
}
