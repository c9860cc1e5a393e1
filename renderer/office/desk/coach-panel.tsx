import { useState } from 'react'
import { residentResumeDesks } from '../../../common/staff/figure-copy.ts'
import { shortName } from '../../../common/staff/staff-entry.ts'
import { StepDot } from '../../kit/desk-steps.tsx'
import { PanelCard } from '../../kit/panel-card.tsx'
import { FacePicture } from '../../staff-pictures/face-picture.tsx'
import { memberImages } from '../../staff-pictures/persona-images.ts'
import styles from './coach-panel.module.css'
import type { DeskViewModel } from './desk-view-model.ts'
import { ResumeButton } from './resume-button.tsx'
import { DevOnlyBadge, FreelanceBadge } from './staff-badges.tsx'
import { ZoomablePhoto } from './zoomable-photo.tsx'

/** The member beside the user: who they are, what comes next, and what they have learnt. */
export function CoachPanel({ desk }: { readonly desk: DeskViewModel }) {
  const { persona, steps } = desk
  return (
    <>
      <div className={styles.head}>
        <ZoomablePhoto
          src={memberImages(desk.member).face}
          alt={persona.name}
          caption={persona.name}
          captionRest={persona.feat}
        >
          <FacePicture src={memberImages(desk.member).face} accent />
        </ZoomablePhoto>
        <div className={styles.words}>
          <p className={styles.name}>
            {persona.name}
            {persona.freelance && <FreelanceBadge />}
            {persona.adminOnly && <DevOnlyBadge />}
          </p>
          <p className={styles.status}>
            {/* Pulses a few times for each new status. */}
            <span key={desk.coachStatus} className={styles.dot} />
            {desk.coachStatus}
          </p>
        </div>
      </div>
      {!residentResumeDesks.includes(desk.member) && <ResumeButton member={desk.member} />}
      {desk.coachLine && <p className={styles.bubble}>{desk.coachLine}</p>}
      {persona.tips.length > 0 && <Tips key={persona.id} name={shortName(persona)} tips={persona.tips} />}
      {!persona.hideCoachSteps && steps.length > 0 && (
        <PanelCard title={steps.some((step) => step.desc) ? '처음이세요? 이 순서예요' : '대표님이 하실 일'}>
          <ol className={styles.steps}>
            {steps.map((step, index) => (
              <li key={step.label} className={styles.step} data-state={step.state}>
                <StepDot number={index + 1} state={step.state} />
                <span>
                  {step.label}
                  {step.desc && <span className={styles.desc}>{step.desc}</span>}
                </span>
              </li>
            ))}
          </ol>
        </PanelCard>
      )}
    </>
  )
}

function Tips({ name, tips }: { readonly name: string; readonly tips: readonly string[] }) {
  const [open, setOpen] = useState(false)
  return (
    <section className={styles.tips}>
      <button type="button" className={styles.tipsHead} aria-expanded={open} onClick={() => setOpen(!open)}>
        {`💡 ${name}의 실전 팁 ${tips.length}`}
        <span className={styles.fold}>{open ? '접기 ▲' : '펼치기 ▼'}</span>
      </button>
      {open && (
        <ul className={styles.tipList}>
          {tips.map((tip) => (
            <li key={tip}>{tip}</li>
          ))}
        </ul>
      )}
    </section>
  )
}
