import { lazy, memo, type ReactNode, Suspense, useEffect, useRef } from 'react'
import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { CopyButton } from '../../../kit/copy-button.tsx'
import { openLink } from '../../../kit/service/open-link.ts'
import { openPath } from '../../../kit/service/open-path.ts'
import { useStore } from '../../../kit/use-store.ts'
import { ProductionStatement } from '../../../longform/completion/production-statement.tsx'
import { useInstalledDraft } from '../../../longform/delivery/installed-drafts.ts'
import { EditorRunningWarning } from '../../../longform/source/editor-warnings.tsx'
import { profileKeepers } from '../../../longform/style/profile-keeper.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { useLedger } from '../../../production/ledger/ledger-book.ts'
import { styleLockedNotice } from '../../../style-editor/style-change-button.tsx'
import { ExtraRecordingPanel } from '../../../voice/recorder/extra-recording-panel.tsx'
import { type ChatPdButton, type ChatPdMessage, isChatPdBusy, useChatPdSession } from '../chat-pd-session.ts'
import { chatPdGreeting } from '../piece/chat-texts.ts'
import { fillChatSource } from '../piece/fill-source.ts'
import { openResult } from '../piece/show-result.ts'
import { resumeChatPiece } from '../piece/write-piece.ts'
import { openNotes, openStyle } from '../room-view.ts'
import { tasteNotes } from '../taste/taste-notes.ts'
import styles from './conversation.module.css'
import { WorkStatus } from './work-status.tsx'

const ThumbnailEditor = lazy(() => import('../../../thumbnail-editor/thumbnail-editor.tsx'))

const greeting: ChatPdMessage = { who: 'pd', text: chatPdGreeting }

/** What was said, and below it what the chat PD is doing. Its end stays in view. */
export function Conversation({ editor }: { readonly editor: string }) {
  const msgs = useChatPdSession((session) => session.msgs)
  const isBusy = useChatPdSession(isChatPdBusy)
  // What is loaded above the conversation pushes its end out of view.
  const hasNotes = useStore(tasteNotes, (notes) => notes !== null)
  const end = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: something new stands at the end
  useEffect(() => {
    end.current?.scrollIntoView({ block: 'end' })
  }, [msgs, isBusy, hasNotes])
  return (
    <section className={styles.conversation} aria-label="Sabeth PD와의 대화">
      <ol className={styles.messages} aria-live="polite">
        {[greeting, ...msgs].map((message, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a conversation only grows at its end
          <Message key={index} message={message} />
        ))}
      </ol>
      {isBusy && <WorkStatus />}
      <EditorRunningWarning active={isBusy} editor={editor} />
      <div ref={end} className={styles.end} />
    </section>
  )
}

const Message = memo(function Message({ message }: { readonly message: ChatPdMessage }) {
  const { who, text, rows, buttons, panel } = message
  if (who === 'sys' && !buttons) return <li className={styles.event}>{text}</li>
  return (
    <li className={classNames(styles.message, who === 'me' && styles.own, panel && styles.wide)}>
      {who !== 'sys' && <span className={styles.speaker}>{who === 'me' ? '대표님' : 'Sabeth PD'}</span>}
      <div className={classNames(styles.bubble, who === 'sys' && styles.event)}>
        <p>{text}</p>
        {rows && (
          <dl className={styles.rows}>
            {rows.map(([label, value]) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
        )}
        {buttons && (
          <div className={styles.buttons}>
            {buttons.map((button) => (
              <MessageButton key={button.label} button={button} />
            ))}
          </div>
        )}
      </div>
      {panel && (
        <div className={styles.panel} aria-live="off">
          {panels[panel]}
        </div>
      )}
    </li>
  )
})

function MessageButton({ button }: { readonly button: ChatPdButton }) {
  const { context } = useOfficeRoom()
  const isBusy = useChatPdSession(isChatPdBusy)
  const { bridge } = context
  const { label } = button
  if ('copy' in button) return <CopyButton text={button.copy} label={label} />
  const press = () => {
    if ('url' in button) return openLink(bridge, button.url)
    if ('path' in button) return void openPath(bridge, button.path)
    switch (button.action) {
      case 'style':
        return openStyle('voice')
      case 'memory':
        return openNotes()
      case 'resume':
        return void resumeChatPiece(context)
      case 'open':
        return openResult(context)
      default:
        return void fillChatSource(context, button.action)
    }
  }
  const isLocked = isBusy && 'action' in button && button.action === 'style'
  return (
    <Button look="tiny" disabled={isLocked} title={isLocked ? styleLockedNotice : ''} onClick={press}>
      {label}
    </Button>
  )
}

/** They belong to the piece that is open now, whichever it was when the message was written. */
function ThumbnailPanel() {
  const dir = useChatPdSession((session) => session.dir)
  const result = useChatPdSession((session) => session.result)
  const openToken = useChatPdSession((session) => session.openToken)
  const { logoPath, logoWidth } = useStore(profileKeepers.kembo.store).profile
  if (!dir) return null
  return (
    <div className={styles.thumbnail}>
      <Suspense fallback={<div className={styles.fetching} />}>
        <ThumbnailEditor
          dir={dir}
          texts={result?.thumbTexts ?? []}
          {...(logoPath && { logoPath })}
          {...(logoWidth && { logoWidth })}
          openToken={openToken}
        />
      </Suspense>
    </div>
  )
}

function RecordingPanel() {
  const dir = useChatPdSession((session) => session.dir)
  return <ExtraRecordingPanel jobId="chatpd_extra_rec" dir={dir} agentId={chatPd} />
}

function InvoicePanel() {
  const result = useInstalledDraft(useChatPdSession((session) => session.result))
  const paidWrite = useChatPdSession((session) => session.paidWrite)
  const { pieceUsd, pieceTtsUsd } = useLedger(chatPd)
  return (
    <ProductionStatement
      flat
      invoice={result?.invoice ?? null}
      writeCost={paidWrite ? { paidAt: paidWrite.paidAt ?? null } : { usd: pieceUsd, model: 'Claude' }}
      spokenUsd={pieceTtsUsd}
      {...(result && { editor: result.editor })}
    />
  )
}

const panels: Readonly<Record<NonNullable<ChatPdMessage['panel']>, ReactNode>> = {
  thumb: <ThumbnailPanel />,
  rec: <RecordingPanel />,
  invoice: <InvoicePanel />,
}
