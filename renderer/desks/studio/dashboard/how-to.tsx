import type { ReactNode } from 'react'
import { classNames } from '../../../kit/class-names.ts'
import styles from './how-to.module.css'

/** What a newcomer has to know. */
export function HowTo({ onOpen }: { readonly onOpen: (id: string) => void }) {
  return (
    <article className={styles.page}>
      <header>
        <h2 className={styles.title}>📖 녹음실은 이렇게 써요</h2>
        <p className={styles.lead}>여기서 ★ 를 담아야 제작 탭의 스타일 창에 그 목소리가 떠요 — 셋만 알면 돼요</p>
      </header>
      <ol className={styles.steps}>
        <Step number={1} title="목소리 서비스 고르기">
          <p>
            <Chip look="free">무료</Chip> TLW 보이스는 키 없이 지금 바로 쓸 수 있어요.
          </p>
          <p>
            <Chip look="paid">유료</Chip> 피시오디오·일레븐랩스·타입캐스트·미니맥스는 내 API 키를 등록하면 열려요.
            대부분 1만 자까지는 무료예요.
          </p>
          <p>
            <Chip look="paid">추천</Chip> 유료 중에서는 피시오디오를 권해요 — 바로 쓸 수 있는 목소리 템플릿을 녹음실이
            준비해 뒀어요.
          </p>
        </Step>
        <Step number={2} title="들어 보고 튜닝한 뒤 ★ 누르기">
          <p>서비스 탭의 작업실에서 ▶ 로 들어 보고, 빠르기 같은 손잡이를 맞춰 보세요.</p>
          <p>마음에 들면 ★ — 맞춰 둔 값까지 함께 즐겨찾기에 담겨요.</p>
          <p>담은 목소리는 대쉬보드에 모여요. ✎ 로 별명을 붙이고, 누르면 그 탭으로 돌아가 다시 맞출 수 있어요.</p>
          <button type="button" className={styles.go} onClick={() => onOpen('dash')}>
            전체 대쉬보드 보기
          </button>
        </Step>
        <Step number={3} title="제작 탭에서 고르기">
          <p>
            제작 탭 스타일 창의 목소리 목록에는 즐겨찾기와 무료 TLW 보이스만 떠요. 여기서 ★ 를 안 누른 목소리는 없어요.
          </p>
          <p>담은 목소리는 맨 위에 바로쓰기로 서고, 한 번 누르면 바로 적용돼요.</p>
          <p className={styles.tip}>
            💡 ★ 를 하나도 안 담아도 TLW 보이스로 시작할 수 있어요. 내 컴퓨터에서 합성하는 만큼 제작은 조금 느려져요.
          </p>
        </Step>
      </ol>
      <section className={styles.questions}>
        <h3>❓ 자주 묻는 것</h3>
        <dl>
          <Question ask="스타일 창에 목소리가 몇 개밖에 없어요.">
            아직 ★ 를 누른 목소리가 없어서예요. 서비스 탭에서 들어 보고 담아 주세요.
          </Question>
          <Question ask="녹음실에서 들은 목소리가 스타일 창에는 없어요.">
            듣기만 하고 ★ 를 안 누르셨을 거예요. 담은 목소리만 넘어가요.
          </Question>
          <Question ask="추천 목소리 템플릿이 안 보여요.">
            피시오디오 키가 아직 없어요. 위의 「녹음 준비」 줄이나 피시오디오 탭에서 등록하면 그 탭에 떠요.
          </Question>
        </dl>
      </section>
    </article>
  )
}

function Chip({ look, children }: { readonly look: 'free' | 'paid'; readonly children: string }) {
  return <span className={classNames(styles.chip, styles[look])}>{children}</span>
}

interface StepProps {
  readonly number: number
  readonly title: string
  readonly children: ReactNode
}

function Step({ number, title, children }: StepProps) {
  return (
    <li className={styles.step}>
      <h3>
        <span className={styles.number}>{number}</span>
        {title}
      </h3>
      {children}
    </li>
  )
}

function Question({ ask, children }: { readonly ask: string; readonly children: ReactNode }) {
  return (
    <>
      <dt>
        <b>Q.</b> {ask}
      </dt>
      <dd>
        <b>A.</b> {children}
      </dd>
    </>
  )
}
