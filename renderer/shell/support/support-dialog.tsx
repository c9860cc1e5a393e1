import { useEffect, useRef, useState } from 'react'
import type { ToastRecord } from '../../../common/app/toast.ts'
import {
  fallbackAreaId,
  type InquiryResult,
  type PreparedSupport,
  type SupportPage,
} from '../../../common/support/inquiry.ts'
import { DialogButton } from '../../kit/dialogs/dialog-button.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import { showToast } from '../../kit/notices/toast.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { tellIfNotOpened } from '../../kit/service/open-link.ts'
import { useLoaded } from '../../kit/service/use-loaded.ts'
import { useIsShown } from '../../kit/use-is-shown.ts'
import { type Attachments, InquiryForm } from './inquiry-form.tsx'
import { sendInquiry } from './send-inquiry.ts'
import styles from './support-dialog.module.css'
import { unsentInquiry, useUnsentInquiry } from './unsent-inquiry.ts'

interface SupportDialogProps {
  readonly prepared: PreparedSupport
  readonly onClose: () => void
  /** The makers have it. */
  readonly onSent: () => void
}

type Phase =
  | { readonly kind: 'write'; readonly error: string | null; readonly browser: boolean }
  | { readonly kind: 'sending' }
  | { readonly kind: 'done'; readonly result: Extract<InquiryResult, { readonly ok: true }> }

const writing: Phase = { kind: 'write', error: null, browser: false }

/** An inquiry to the makers, from its first word to its number. */
export function SupportDialog({ prepared, onClose, onSent }: SupportDialogProps) {
  const desktop = useDesktop()
  const [phase, setPhase] = useState(writing)
  const isShown = useIsShown()
  const [attachments, setAttachments] = useState<Attachments>({
    withScreenshot: prepared.screenshot !== null,
    withDiagnostics: true,
  })
  const title = useRef<HTMLInputElement>(null)
  const config = useLoaded(
    () => desktop.supportConfig().catch(() => ({ ok: false as const, message: '고객지원에 연결하지 못했어요.' })),
    'config',
  )
  const isOffline = config?.ok === false
  const inquiry = useUnsentInquiry()
  /** The site may have dropped the one that an earlier inquiry was written for. */
  const area = config?.ok && !config.areas.some(({ id }) => id === inquiry.area) ? fallbackAreaId : inquiry.area
  const sending = phase.kind === 'sending'
  const openPage = (page: SupportPage) => tellIfNotOpened(desktop.supportOpenWeb(page))

  const continueInBrowser = async () => {
    const { kind, title, body } = unsentInquiry()
    try {
      await desktop.supportOpenWeb({ to: 'new', kind, title, body })
      onClose()
    } catch {
      setPhase({ kind: 'write', error: '브라우저를 열지 못했어요. 다시 시도해 주세요.', browser: true })
    }
  }
  const send = async () => {
    if (inquiry.title.trim() === '' || inquiry.body.trim() === '') {
      const isUntitled = inquiry.title.trim() === ''
      setPhase({ kind: 'write', error: isUntitled ? '제목을 적어 주세요.' : '내용을 적어 주세요.', browser: false })
      if (isUntitled) title.current?.focus()
      return
    }
    if (isOffline) {
      await continueInBrowser()
      return
    }
    setPhase({ kind: 'sending' })
    const result = await sendInquiry(desktop, { area, ...attachments })
    if (!isShown()) showToast(sentNotice(result))
    if (!result.ok) {
      setPhase({ kind: 'write', error: result.message, browser: result.browser })
      return
    }
    setPhase({ kind: 'done', result })
    onSent()
  }

  return (
    <ModalLayer
      label="고객지원에 문의"
      className={styles.box}
      initialFocus={title}
      onClose={() => {
        if (!sending) onClose()
      }}
    >
      {phase.kind === 'done' ? (
        <SentInquiry
          result={phase.result}
          onOpen={() => openPage({ to: 'ticket', no: phase.result.no })}
          onClose={onClose}
        />
      ) : (
        <>
          <header className={styles.head}>
            <div>
              <h2 className={styles.title}>고객지원에 문의</h2>
              <p className={styles.text}>개발자가 직접 읽고 답해요. 답이 오면 메일로 알려 드려요.</p>
            </div>
            <button type="button" className={styles.link} onClick={() => openPage({ to: 'mine' })}>
              내 문의 보기 ↗
            </button>
          </header>
          {isOffline && (
            <p className={styles.note}>
              {`${config.message} 다 쓰고 아래 단추를 누르면 쓴 내용이 채워진 채 브라우저에서 열려요(화면 사진·기록은 함께 가지 않아요).`}
            </p>
          )}
          <InquiryForm
            areas={config?.ok ? config.areas : []}
            area={area}
            titleField={title}
            prepared={isOffline ? null : prepared}
            attachments={attachments}
            onAttachments={setAttachments}
          />
          {phase.kind === 'write' && phase.error && (
            <p className={styles.error} role="alert">
              {phase.error}
            </p>
          )}
          <footer className={styles.actions}>
            <DialogButton disabled={sending} onClick={onClose}>
              닫기
            </DialogButton>
            {phase.kind === 'write' && phase.browser && !isOffline && (
              <DialogButton onClick={() => void continueInBrowser()}>브라우저에서 이어서 보내기 ↗</DialogButton>
            )}
            <DialogButton look="accent" disabled={sending} onClick={() => void send()}>
              {sending ? '보내는 중…' : isOffline ? '브라우저에서 이어서 보내기 ↗' : '보내기'}
            </DialogButton>
          </footer>
        </>
      )}
    </ModalLayer>
  )
}

/** For a user who has gone on to other screens while it was sent. */
function sentNotice(result: InquiryResult): ToastRecord {
  if (result.ok) return { kind: 'success', text: sentTitle(result), hold: true }
  return { kind: 'error', text: `고객지원 문의 — ${result.message}`, hold: true }
}

const sentTitle = ({ no }: Extract<InquiryResult, { readonly ok: true }>) => `문의를 보냈어요 · #${no}`

interface SentInquiryProps {
  readonly result: Extract<InquiryResult, { readonly ok: true }>
  readonly onOpen: () => void
  readonly onClose: () => void
}

function SentInquiry({ result, onOpen, onClose }: SentInquiryProps) {
  const closeButton = useRef<HTMLButtonElement>(null)
  useEffect(() => closeButton.current?.focus(), [])
  return (
    <>
      <h2 className={styles.title}>{sentTitle(result)}</h2>
      <p className={styles.text}>
        개발자가 확인하고 답하면 메일과 머리글 「고객지원」의 빨간 점으로 알려 드려요.
        {result.extras === 'failed' && (
          <>
            <br />
            화면 사진·기록은 붙이지 못했어요. 필요하면 고객지원에서 보충해 주세요.
          </>
        )}
      </p>
      <footer className={styles.actions}>
        <DialogButton onClick={onOpen}>고객지원에서 보기 ↗</DialogButton>
        <DialogButton ref={closeButton} look="accent" onClick={onClose}>
          닫기
        </DialogButton>
      </footer>
    </>
  )
}
