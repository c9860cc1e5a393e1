import { Button } from '../../../kit/button.tsx'
import { TextField } from '../../../kit/fields/text-field.tsx'
import { openLink } from '../../../kit/service/open-link.ts'
import { clearDesk } from '../../../office/actions/clear-desk.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import styles from './dormant-desk.module.css'
import { DormantDesk } from './dormant-desk.tsx'
import { monAddChannel, monCheckNow, monPromote } from './monitor-actions.ts'
import { monitorFields } from './monitor-fields.ts'

const facts = [
  ['확인 스케줄', '매일 09:00 · 21:00'],
  ['선별 기준', '구독자 대비 조회 3배 ↑'],
] as const

/** Watches channels, and shows which of their videos take off. */
export default function MonitorDeskPage({ desk }: { readonly desk: DeskViewModel }) {
  const { context, actions } = useOfficeRoom()
  const { member, persona, work } = desk
  const fields = monitorFields({
    work,
    onSection: (monSection) => context.patch(member, { monSection }),
    onPromote: (videoId, status) => void monPromote(context, member, videoId, status),
    onOpen: (url) => openLink(context.bridge, url),
    onAddChannel: () => void monAddChannel(context, member),
  })
  return (
    <DormantDesk
      desk={desk}
      entry={
        <section className={styles.card}>
          <h2 className={styles.caption}>모니터할 채널을 등록하세요</h2>
          <div className={styles.line}>
            <TextField
              label="모니터할 채널"
              value={desk.typed}
              onChange={actions.setTyped}
              onEnter={fields.onAddChannel}
              placeholder={persona.inputPh}
            />
            <Button look="soft" onClick={fields.onAddChannel}>
              ＋ 추가
            </Button>
          </div>
          <ul className={styles.channels}>
            {fields.channels.map(({ id, title, initial }) => (
              <li key={id} className={styles.line}>
                <span className={styles.initial}>{initial}</span>
                {title}
              </li>
            ))}
          </ul>
          <dl className={styles.line}>
            {facts.map(([name, value]) => (
              <div key={name} className={styles.fact}>
                <dt>{name}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
          {fields.monError ? (
            <p className={styles.problem}>{fields.monError}</p>
          ) : (
            fields.monNote && <p className={styles.quiet}>{fields.monNote}</p>
          )}
          <Button look="main" onClick={() => void monCheckNow(context, member)}>
            {`${persona.cta} →`}
          </Button>
        </section>
      }
      result={
        <>
          <div className={styles.line}>
            <h2 className={styles.heading}>떡상 매칭 대시보드</h2>
            <Button look="quiet" onClick={() => clearDesk(context, member)}>
              채널 설정
            </Button>
          </div>
          <div className={styles.line}>
            {fields.buckets.map(({ id, label, count, selected, onClick }) => (
              <button key={id} type="button" className={styles.bucket} aria-pressed={selected} onClick={onClick}>
                {label} <b>{count}</b>
              </button>
            ))}
          </div>
          {fields.matches.length === 0 && <p className={styles.quiet}>이 칸에는 아직 항목이 없어요.</p>}
          {fields.matches.map((match) => (
            <article key={match.videoId} className={styles.match}>
              <span className={styles.picture} />
              <div className={styles.takerWords}>
                <b className={styles.title}>{match.title}</b>
                <span className={styles.quiet}>{`${match.channel} · 조회 ${match.views}`}</span>
              </div>
              <span className={styles.chip}>{`기준 ${match.hot}배`}</span>
              <Button look={match.act === '작업 예정으로' ? 'banner' : 'bannerQuiet'} onClick={match.onAct}>
                {match.act}
              </Button>
            </article>
          ))}
        </>
      }
    />
  )
}
