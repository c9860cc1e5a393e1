import { useId, useRef, useState } from 'react'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { classNames } from '../../kit/class-names.ts'
import { CompanyBadge } from '../../kit/company-badge.tsx'
import { DialogButton } from '../../kit/dialogs/dialog-button.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import { CameraIcon, TrashIcon } from '../../kit/icon.tsx'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import styles from './profile-image-editor.module.css'
import type { CompanyProfile, ProfileImage } from './use-company-profile.ts'

const words = {
  avatar: { image: '대표 이미지', name: '대표 이름' },
  logo: { image: '회사 이미지', name: '회사 이름' },
} as const satisfies Readonly<Record<ProfileImage, object>>

interface ProfileImageEditorProps {
  readonly kind: ProfileImage
  readonly session: Pick<AccountSession, 'email' | 'profile'>
  readonly profile: CompanyProfile
  readonly size?: number
  /** Of the initial that stands in the avatar's place while there is no picture. */
  readonly fallbackBackground?: string
  readonly fallbackColor?: string
}

/** A picture of the company with the ways to change and to remove it. */
export function ProfileImageEditor(props: ProfileImageEditorProps) {
  const { kind, session, profile, size = 56 } = props
  const { image } = words[kind]
  const { busy } = profile
  const url = session.profile[`${kind}_url`]
  const [initial = '대'] = profile.nickname.trim() || session.email
  const [asking, setAsking] = useState(false)
  const changeButton = useRef<HTMLButtonElement>(null)
  return (
    <div className={styles.editor} style={{ width: size, height: size }}>
      <button
        ref={changeButton}
        type="button"
        className={classNames(styles.change, kind === 'avatar' && styles.round)}
        aria-label={`${image} 변경`}
        title={`${image} 변경`}
        disabled={busy}
        onClick={() => void profile.pickAndUpload(kind)}
      >
        {kind === 'logo' ? (
          <CompanyBadge companyName={profile.companyName} logoUrl={url} size={size} />
        ) : (
          <span
            className={styles.face}
            style={{
              background: props.fallbackBackground ?? '#F2F2F5',
              color: props.fallbackColor ?? '#0B0B0E',
              fontSize: Math.max(16, Math.round(size * 0.34)),
            }}
          >
            {initial.toUpperCase()}
            <LoadedPicture className={styles.picture} src={url} />
          </span>
        )}
        <span className={styles.hint}>
          <CameraIcon size={14} />
          변경
        </span>
        <span className={styles.camera}>
          <CameraIcon size={11} />
        </span>
      </button>
      {url && (
        <button
          type="button"
          className={styles.remove}
          aria-label={`${image} 삭제`}
          title={`${image} 삭제`}
          disabled={busy}
          onClick={() => setAsking(true)}
        >
          <TrashIcon />
        </button>
      )}
      {asking && (
        <RemoveQuestion
          kind={kind}
          busy={busy}
          onRemove={() => profile.removeImage(kind)}
          onClose={() => {
            setAsking(false)
            // The button that asked goes with the picture.
            requestAnimationFrame(() => {
              if (document.activeElement === document.body) changeButton.current?.focus()
            })
          }}
        />
      )}
    </div>
  )
}

interface RemoveQuestionProps {
  readonly kind: ProfileImage
  readonly busy: boolean
  /** Tells whether the picture is gone. */
  readonly onRemove: () => Promise<boolean>
  readonly onClose: () => void
}

/** Stays open until the picture is really gone, or the user changes their mind. */
function RemoveQuestion({ kind, busy, onRemove, onClose }: RemoveQuestionProps) {
  const id = useId()
  const cancelButton = useRef<HTMLButtonElement>(null)
  const [removing, setRemoving] = useState(false)
  const [failed, setFailed] = useState(false)
  const { image, name } = words[kind]
  const locked = busy || removing
  const remove = async () => {
    setRemoving(true)
    setFailed(false)
    const removed = await onRemove().catch(() => false)
    setRemoving(false)
    if (removed) onClose()
    else setFailed(true)
  }
  return (
    <ModalLayer
      role="alertdialog"
      labelledBy={`${id}-title`}
      describedBy={`${id}-text`}
      initialFocus={cancelButton}
      className={styles.question}
      onClose={() => {
        if (!locked) onClose()
      }}
    >
      <span className={styles.trash}>
        <TrashIcon size={20} />
      </span>
      <h2 id={`${id}-title`} className={styles.title}>{`${image}를 지울까요?`}</h2>
      <p id={`${id}-text`} className={styles.text}>{`지우면 ${name}의 첫 글자가 표시됩니다.`}</p>
      {failed && (
        <p className={styles.failed} role="alert">
          이미지를 지우지 못했어요. 잠시 후 다시 시도해 주세요.
        </p>
      )}
      <div className={styles.actions}>
        <DialogButton ref={cancelButton} disabled={locked} onClick={onClose}>
          취소
        </DialogButton>
        <DialogButton look="danger" disabled={locked} onClick={() => void remove()}>
          {locked ? '지우는 중…' : '이미지 지우기'}
        </DialogButton>
      </div>
    </ModalLayer>
  )
}
