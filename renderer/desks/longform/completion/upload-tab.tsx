import { type ReactNode, useState } from 'react'
import type { LongformProfile } from '../../../../common/longform/longform-profile.ts'
import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import { Button } from '../../../kit/button.tsx'
import { CopyButton } from '../../../kit/copy-button.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { openLink } from '../../../kit/service/open-link.ts'
import {
  creatorCommentDrafts,
  leadText,
  sourceCreditBlock,
  titleMark,
  uploadDescription,
} from '../../../longform/completion/upload-texts.ts'
import styles from './completion-screen.module.css'

interface UploadTabProps {
  readonly result: LongformResult
  readonly profile: LongformProfile | null
}

/** Titles, description and thanks, each to be copied. */
export function UploadTab({ result: { titles, lead, source }, profile }: UploadTabProps) {
  const desktop = useDesktop()
  const [isCreditOpen, setIsCreditOpen] = useState(false)
  const email = profile?.contactEmail ?? ''
  const description = uploadDescription(lead, source, email)
  const credit = sourceCreditBlock(source, email)
  const link = source.url.trim()
  const intro = leadText(lead)
  return (
    <section className={styles.panel}>
      <SectionHeader icon="🏷" title="제목" hint="마음에 드는 걸 골라 복사하세요" />
      {titles.length === 0 && <p className={styles.note}>이번 판엔 제목 후보가 없어요.</p>}
      <ol className={styles.titles}>
        {titles.map((title, index) => (
          <li key={title} className={styles.copyRow}>
            <b>{titleMark(index)}</b>
            <span className={styles.grow}>{title}</span>
            <small>{`${title.length}자`}</small>
            <CopyButton text={title} />
          </li>
        ))}
      </ol>
      <SectionHeader
        icon="📝"
        title="설명글"
        hint="업로드 설명란에 그대로"
        action={description && <CopyButton text={description} />}
      />
      {description ? (
        <div className={styles.text}>
          {intro && <p className={styles.lines}>{intro}</p>}
          {credit ? (
            <>
              <button
                type="button"
                className={styles.fold}
                aria-expanded={isCreditOpen}
                onClick={() => setIsCreditOpen(!isCreditOpen)}
              >
                <span>📌 출처 포함</span>
                <span className={styles.grow}>
                  {source.channel.trim() ? `${source.channel.trim()} · 원본 링크` : '원본 링크'}
                </span>
                <span>{isCreditOpen ? '접기 ⌃' : '펼쳐 보기 ⌄'}</span>
              </button>
              {isCreditOpen && <p className={styles.lines}>{credit}</p>}
            </>
          ) : (
            <p className={styles.warning}>⚠ 이번 판엔 출처를 못 읽었어요 — 원본 링크를 설명글에 직접 적어 주세요</p>
          )}
        </div>
      ) : (
        <p className={styles.note}>이번 판엔 설명글이 없어요.</p>
      )}
      <SectionHeader
        icon="💬"
        title="원작자에게 남길 댓글 (영어)"
        hint="올린 뒤, 원본 영상 댓글란에 붙여넣으세요"
        action={
          link && (
            <Button look="tiny" onClick={() => openLink(desktop, link)}>
              원본 영상 열기 →
            </Button>
          )
        }
      />
      <div className={styles.comments}>
        {creatorCommentDrafts(profile?.channelName ?? '', link !== '').map(({ id, label, text }) => (
          <article key={id} className={styles.text}>
            <p className={styles.copyRow}>
              <b className={styles.grow}>{label}</b>
              <CopyButton text={text} name={`${label} 복사`} />
            </p>
            <p className={styles.lines}>{text}</p>
          </article>
        ))}
      </div>
    </section>
  )
}

interface SectionHeaderProps {
  readonly icon: string
  readonly title: string
  readonly hint?: string
  readonly action?: ReactNode
}

function SectionHeader({ icon, title, hint, action }: SectionHeaderProps) {
  return (
    <div className={styles.sectionHead}>
      <h3 className={styles.section}>{`${icon} ${title}`}</h3>
      <span className={styles.hint}>{hint}</span>
      {action}
    </div>
  )
}
