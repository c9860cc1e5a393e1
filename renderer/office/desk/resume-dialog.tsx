import { useId, useState } from 'react'
import { CloseButton } from '../../kit/dialogs/close-button.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import { PhotoZoom } from '../../kit/photo-zoom.tsx'
import { type StaffResume, staffResume } from '../../staff-pictures/resume-pictures.ts'
import styles from './resume-dialog.module.css'

interface MemberResumeProps {
  readonly member: string
  readonly onClose: () => void
}

/** A member's résumé. Fetched and drawn only when somebody opens it. */
export default function MemberResumeDialog({ member, onClose }: MemberResumeProps) {
  const [resume] = useState(() => staffResume(member))
  return resume && <ResumeDialog resume={resume} onClose={onClose} />
}

type ResumePicture = StaffResume['gallery'][number]

function ResumeDialog({ resume, onClose }: { readonly resume: StaffResume; readonly onClose: () => void }) {
  const titleId = useId()
  const [zoomed, setZoomed] = useState<ResumePicture | null>(null)
  return (
    <ModalLayer labelledBy={titleId} className={styles.sheet} onClose={onClose}>
      <div style={{ '--resume-accent': resume.accent }}>
        <header className={styles.header}>
          <h2 id={titleId} className={styles.title}>
            📇 사원 이력서
          </h2>
          <span className={styles.badge}>가상 캐릭터</span>
          <span className={styles.end}>
            <CloseButton label="이력서 닫기" title="닫기" onClick={onClose} />
          </span>
        </header>
        <div className={styles.body}>
          <div className={styles.top}>
            {resume.profile && <img className={styles.portrait} src={resume.profile} alt={resume.name} />}
            <div className={styles.facts}>
              <p className={styles.name}>{resume.name}</p>
              <p className={styles.role}>{`${resume.dept} · ${resume.role}`}</p>
              <dl className={styles.rows}>
                <dt>나이</dt>
                <dd>{resume.age}</dd>
                <dt>사는 곳</dt>
                <dd>{resume.home}</dd>
                <dt>MBTI</dt>
                <dd>{resume.mbti}</dd>
              </dl>
            </div>
          </div>
          <p className={styles.intro}>{resume.intro}</p>
          <Section title="취미" text={resume.hobbies} />
          <Section title="특기" text={resume.skills} />
          <Section title="좌우명" text={resume.motto} />
          {resume.gallery.length > 0 && (
            <section className={styles.section}>
              <h3>일상 📸</h3>
              <ul className={styles.gallery}>
                {resume.gallery.map((picture) => (
                  <li key={picture.src}>
                    <button
                      type="button"
                      className={styles.photo}
                      aria-label={`${picture.caption} 크게 보기`}
                      title="크게 보기"
                      onClick={() => setZoomed(picture)}
                    >
                      <img src={picture.src} alt="" draggable={false} />
                      {picture.caption}
                    </button>
                  </li>
                ))}
              </ul>
            </section>
          )}
        </div>
      </div>
      {zoomed && (
        <PhotoZoom
          src={zoomed.src}
          alt={zoomed.caption}
          caption={zoomed.caption}
          hint="아무 곳이나 누르면 닫혀요"
          closeLabel="확대 사진 닫기"
          onClose={() => setZoomed(null)}
        />
      )}
    </ModalLayer>
  )
}

function Section({ title, text }: { readonly title: string; readonly text: string }) {
  return (
    <section className={styles.section}>
      <h3>{title}</h3>
      <p>{text}</p>
    </section>
  )
}
