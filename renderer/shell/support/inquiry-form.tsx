import { type RefObject, useState } from 'react'
import { groupedNumber } from '../../../common/number-text.ts'
import {
  fallbackAreaId,
  inquiryKinds,
  type PreparedSupport,
  type SupportArea,
  supportBodyMax,
  supportTitleMax,
} from '../../../common/support/inquiry.ts'
import styles from './inquiry-form.module.css'
import { logLineCount, reportText } from './send-inquiry.ts'
import { changeInquiry, useUnsentInquiry } from './unsent-inquiry.ts'

export interface Attachments {
  readonly withScreenshot: boolean
  readonly withDiagnostics: boolean
}

interface InquiryFormProps {
  /** Those of the site, as far as they are known. */
  readonly areas: readonly SupportArea[]
  /** The chosen one. */
  readonly area: string
  readonly titleField: RefObject<HTMLInputElement | null>
  /** What may go along; null when nothing can. */
  readonly prepared: PreparedSupport | null
  readonly attachments: Attachments
  readonly onAttachments: (attachments: Attachments) => void
}

/** What the user writes is kept at once, so nothing is lost with the dialog. */
export function InquiryForm({ areas, area, titleField, prepared, attachments, onAttachments }: InquiryFormProps) {
  const inquiry = useUnsentInquiry()
  const kind = inquiryKinds.find(({ id }) => id === inquiry.kind) ?? inquiryKinds[0]
  const named = areas.filter(({ id }) => id !== fallbackAreaId)
  return (
    <>
      <fieldset className={styles.group} aria-label="문의 종류">
        <legend className={styles.label}>어떤 일인가요?</legend>
        <div className={styles.kinds}>
          {inquiryKinds.map(({ id, label, hint }) => (
            <label key={id} className={styles.kind}>
              <input
                type="radio"
                name="inquiry-kind"
                aria-label={`${label} — ${hint}`}
                checked={id === inquiry.kind}
                onChange={() => changeInquiry({ kind: id })}
              />
              <b>{label}</b>
              <span>{hint}</span>
            </label>
          ))}
        </div>
      </fieldset>
      {named.length > 0 && (
        <label className={styles.group}>
          <span className={styles.label}>어디에서요?</span>
          <select
            className={styles.input}
            value={area}
            onChange={({ target }) => changeInquiry({ area: target.value })}
          >
            {named.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
            <option value={fallbackAreaId}>기타</option>
          </select>
        </label>
      )}
      <label className={styles.group}>
        <span className={styles.label}>제목</span>
        <input
          ref={titleField}
          className={styles.input}
          value={inquiry.title}
          maxLength={supportTitleMax}
          placeholder={kind.titleExample}
          onChange={({ target }) => changeInquiry({ title: target.value })}
        />
      </label>
      <label className={styles.group}>
        <span className={styles.label}>내용</span>
        <textarea
          className={styles.body}
          rows={6}
          value={inquiry.body}
          maxLength={supportBodyMax}
          placeholder={kind.bodyExample.join('\n')}
          onChange={({ target }) => changeInquiry({ body: target.value })}
        />
      </label>
      <p className={styles.note}>
        {kind.id === 'account'
          ? '계정·결제 문의는 나와 개발자만 볼 수 있어요.'
          : '같은 문제를 겪는 다른 사용자도 볼 수 있는 글이에요. 이메일·전화번호 같은 개인정보는 적지 마세요.'}
      </p>
      {prepared && <InquiryAttachments prepared={prepared} attachments={attachments} onAttachments={onAttachments} />}
    </>
  )
}

interface InquiryAttachmentsProps extends Pick<InquiryFormProps, 'attachments' | 'onAttachments'> {
  readonly prepared: PreparedSupport
}

/** Nothing goes along that the user could not look at before. */
function InquiryAttachments({ prepared, attachments, onAttachments }: InquiryAttachmentsProps) {
  const { screenshot, diagnostics } = prepared
  const { withScreenshot, withDiagnostics } = attachments
  const [reading, setReading] = useState(false)
  return (
    <div className={styles.group}>
      <span className={styles.label}>함께 보낼 정보 · 개발자만 봐요</span>
      <div className={styles.extras}>
        {screenshot && (
          <label className={styles.extra}>
            <input
              type="checkbox"
              aria-label="지금 앱 화면 사진 함께 보내기"
              checked={withScreenshot}
              onChange={({ target }) => onAttachments({ ...attachments, withScreenshot: target.checked })}
            />
            <span className={styles.what}>지금 앱 화면 사진</span>
            <img
              className={styles.screenshot}
              style={withScreenshot ? {} : { opacity: 0.4 }}
              src={screenshot}
              alt="함께 보낼 앱 화면"
            />
          </label>
        )}
        <div className={styles.extra}>
          <label className={styles.extra}>
            <input
              type="checkbox"
              aria-label="앱 판·컴퓨터 환경·최근 앱 기록 함께 보내기"
              checked={withDiagnostics}
              onChange={({ target }) => onAttachments({ ...attachments, withDiagnostics: target.checked })}
            />
            <span className={styles.what}>
              앱 판·컴퓨터 환경·최근 앱 기록
              <small>{` · TLW ${diagnostics.appVersion} · ${groupedNumber(logLineCount(diagnostics))}줄`}</small>
            </span>
          </label>
          <button type="button" className={styles.read} aria-expanded={reading} onClick={() => setReading(!reading)}>
            {reading ? '접기' : '내용 보기'}
          </button>
        </div>
        {reading && <pre className={styles.report}>{reportText(diagnostics)}</pre>}
      </div>
      <p className={styles.note}>컴퓨터 이름·API 키·폴더 경로의 사용자 이름은 빼고 보내요. 90일 뒤 지워져요.</p>
    </div>
  )
}
