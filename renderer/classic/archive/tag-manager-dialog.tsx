import { useId, useState } from 'react'
import { tagManagerKinds } from '../../../common/archive/taxonomy.ts'
import type { TaxonomyEntry } from '../../../common/references/reference-records.ts'
import { CloseButton } from '../../kit/dialogs/close-button.tsx'
import { useConfirm } from '../../kit/dialogs/confirm.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import { useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import styles from './archive-dialogs.module.css'
import { useFailureMessage } from './failure-message.ts'
import { useNewestLoad } from './use-newest-load.ts'

interface TagManagerDialogProps {
  readonly taxonomy: readonly TaxonomyEntry[]
  readonly onClose: () => void
  readonly onChanged: () => void
}

/** The values that the user has added to the archive's levels. */
export function TagManagerDialog({ taxonomy, onClose, onChanged }: TagManagerDialogProps) {
  const desktop = useDesktop()
  const confirm = useConfirm()
  const titleId = useId()
  const [entries, setEntries] = useState(taxonomy)
  const [isRead, setIsRead] = useState(taxonomy.length > 0)
  const [isBusy, setIsBusy] = useState(false)
  const { message, setMessage, say } = useFailureMessage('태그 관리')
  const { isLoading, load } = useNewestLoad({
    read: () => desktop.referenceTaxonomyList(),
    loaded: (listed) => {
      setEntries(listed)
      setIsRead(true)
      setMessage(null)
    },
    failed: (failure) => say(failure, '태그 목록을 불러오지 못했습니다.'),
  })

  /** Tells whether it worked. */
  const change = async (request: () => Promise<unknown>, failureText: string): Promise<boolean> => {
    setIsBusy(true)
    setMessage(null)
    try {
      await request()
      await load()
      onChanged()
      return true
    } catch (failure) {
      say(failure, failureText)
      return false
    } finally {
      setIsBusy(false)
    }
  }
  const remove = async (kind: string, value: string) => {
    const agreed = await confirm({
      title: `"${value}" 태그를 삭제할까요?`,
      description: '태그 목록에서 사라집니다 — 이미 이 태그가 붙은 영상의 기록은 그대로예요.',
      confirmLabel: '삭제',
      tone: 'light',
    })
    if (agreed) await change(() => desktop.referenceTaxonomyHide(kind, value), '태그 삭제에 실패했습니다.')
  }

  return (
    <ModalLayer tone="light" labelledBy={titleId} className={styles.narrow} onClose={onClose}>
      <header className={styles.head}>
        <div>
          <h2 id={titleId}>태그 관리</h2>
          <p className={styles.help}>기존 태그 삭제 + 새 태그 추가</p>
        </div>
        <CloseButton onClick={onClose} />
      </header>
      <div className={styles.scroll}>
        {message && (
          <p className={styles.message} role="alert">
            {message}
          </p>
        )}
        {tagManagerKinds.map(({ kind, label, placeholder }) => (
          <TagKind
            key={kind}
            kind={kind}
            label={label}
            placeholder={placeholder}
            values={entries.filter((entry) => entry.kind === kind && !entry.hidden).map(({ value }) => value)}
            noneText={isLoading ? '불러오는 중…' : isRead ? '추가한 태그 없음' : ''}
            isBusy={isBusy}
            onAdd={(value) => change(() => desktop.referenceTaxonomyUpsert(kind, value), '태그 추가에 실패했습니다.')}
            onRemove={(value) => void remove(kind, value)}
          />
        ))}
      </div>
    </ModalLayer>
  )
}

interface TagKindProps {
  readonly kind: string
  readonly label: string
  readonly placeholder: string
  readonly values: readonly string[]
  /** Nobody says that there are none before they have been read. */
  readonly noneText: string
  readonly isBusy: boolean
  readonly onAdd: (value: string) => Promise<boolean>
  readonly onRemove: (value: string) => void
}

function TagKind({ kind, label, placeholder, values, noneText, isBusy, onAdd, onRemove }: TagKindProps) {
  const { text: typed, type, taken } = useUnfinishedText('archive', `tag of ${kind}`)
  const value = typed.trim()
  const add = async () => {
    if (value && !isBusy && (await onAdd(value))) taken(typed)
  }
  return (
    <section className={styles.card}>
      <h3>{label}</h3>
      <form
        className={styles.entry}
        onSubmit={(event) => {
          event.preventDefault()
          void add()
        }}
      >
        <input
          value={typed}
          aria-label={label}
          placeholder={placeholder}
          disabled={isBusy}
          onChange={({ target }) => type(target.value)}
        />
        <button type="submit" className={styles.quiet} disabled={isBusy || !value}>
          추가
        </button>
      </form>
      {values.length === 0 && <p className={styles.help}>{noneText}</p>}
      <ul className={styles.plain}>
        {values.map((tag) => (
          <li key={tag} className={styles.tag}>
            {tag}
            <button type="button" className={styles.small} disabled={isBusy} onClick={() => onRemove(tag)}>
              삭제
            </button>
          </li>
        ))}
      </ul>
    </section>
  )
}
