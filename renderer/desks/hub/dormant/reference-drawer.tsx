import { staffById } from '../../../../common/staff/staff-roster.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { DialogHead } from '../../../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import { FacePicture } from '../../../staff-pictures/face-picture.tsx'
import { memberFace } from '../../../staff-pictures/persona-images.ts'
import styles from './dormant-desk.module.css'
import type { ReferenceFields } from './reference-fields.ts'

/** One reference in detail, and the members who can make a short like it. */
export function RefCardDetailDrawer({ fields }: { readonly fields: Partial<ReferenceFields> }) {
  const { refDetail: detail, refHandoffs = [], closeRef } = fields
  if (!detail || !closeRef) return null
  return (
    <ModalLayer label="레퍼런스 상세" className={styles.drawer} backdropClassName={styles.backdrop} onClose={closeRef}>
      <DialogHead title={<span className={styles.chip}>레퍼런스 상세</span>} onClose={closeRef} />
      <div className={styles.picture}>
        ▶<span className={styles.tag}>{detail.tag}</span>
        <span className={classNames(styles.star, detail.fav && styles.favourite)}>★</span>
      </div>
      <h2 className={styles.heading}>{detail.title}</h2>
      <p className={styles.line}>
        <span>{`▶ ${detail.views}`}</span>
        <span>{`♥ ${detail.likes}`}</span>
        <b className={styles.hot}>{`떡상 ${detail.hot}`}</b>
      </p>
      <p className={styles.line}>
        {[...detail.chips, '＋ 태그'].map((chip) => (
          <span key={chip} className={styles.plainChip}>
            {chip}
          </span>
        ))}
      </p>
      <section className={styles.card}>
        <h3 className={styles.caption}>{`${staffById('tembry').name} 분석 요약`}</h3>
        <p>
          <b>{detail.hook}</b>
        </p>
        <p className={styles.quiet}>{detail.summary}</p>
      </section>
      <div className={styles.halves}>
        {/* Nobody keeps favourites or subscriptions for such a desk yet. */}
        <Button look="quiet" disabled>
          ★ 즐겨찾기
        </Button>
        <Button look="quiet" disabled>
          ＋ 채널 구독
        </Button>
      </div>
      <section className={styles.card}>
        <h3 className={styles.caption}>이 레퍼런스로 바로 만들기</h3>
        <p className={styles.quiet}>담당자에게 넘기면 이 구조 그대로 제작해요</p>
        {refHandoffs.map(({ member, name, label, onClick }) => (
          <button key={member} type="button" className={styles.taker} onClick={onClick}>
            <FacePicture src={memberFace(member) ?? ''} size={32} accent />
            <span className={styles.takerWords}>
              <b>{`${name}에게 넘기기`}</b>
              <span className={styles.quiet}>{label}</span>
            </span>
            →
          </button>
        ))}
      </section>
    </ModalLayer>
  )
}
