import { ownerTitle } from '../../../office/desk/owner-title.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import styles from './welcome-box.module.css'

const steps = [
  ['유튜브 키 연결', '위 「할 일」에서 한 번만'],
  ['관심 채널 등록', '📡 채널 관리에서'],
  ['알아서 모아둠', '대표님은 고르기만!'],
] as const

/** For those who watch no channel yet. */
export function WelcomeBox() {
  const { session } = useOfficeRoom()
  return (
    <section className={styles.box}>
      <h2 className={styles.title}>{`👋 처음 오셨나요, ${ownerTitle(session)}?`}</h2>
      <p className={styles.text}>
        여긴 <b>경쟁사 채널을 24시간 감시하는 상황실</b>이에요. 관심 채널만 등록해 두면, 제가 잠도 안 자고 지켜보다{' '}
        <b>떡상할 것 같은 영상</b>을 알아서 착착 모아둡니다.
      </p>
      <ol className={styles.steps}>
        {steps.map(([title, note], index) => (
          <li key={title}>
            <span>{index + 1}</span>
            <b>{title}</b>
            <small>{note}</small>
          </li>
        ))}
      </ol>
    </section>
  )
}
