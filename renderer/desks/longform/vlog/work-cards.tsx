import { Button } from '../../../kit/button.tsx'
import { LiveLine } from '../../../kit/live-line.tsx'
import { ProgressBar } from '../../../kit/progress-bar.tsx'
import { useClock } from '../../../kit/use-clock.ts'
import { EditorRunningWarning } from '../../../longform/source/editor-warnings.tsx'
import { clearDesk } from '../../../office/actions/clear-desk.ts'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { isBusyStage } from '../../../office/state/member-busy.ts'
import { longformDoneImage, longformWorkImages } from '../../../staff-pictures/work-images.ts'
import { longformDoneCapcutText, longformDonePremiereText, longformWorkCaptions } from '../longform-work-captions.ts'
import { cancelLongformWrite } from '../run/write-longform.ts'
import styles from './longform-screen.module.css'
import { shownPercent, statusLine } from './work-progress.ts'

interface WorkCardsProps {
  readonly desk: DeskViewModel
  readonly provider: string
  readonly editor: 'capcut' | 'premiere'
}

const pictureSeconds = 3
const finishingPercent = 95

/** The vlog desk while a script is written or a video assembled. */
export function WorkCards({ desk, provider, editor }: WorkCardsProps) {
  const { context } = useOfficeRoom()
  const { member, work } = desk
  const now = useClock(true)
  const elapsed = work.lfStartedAt === null ? 0 : Math.max(0, (now - work.lfStartedAt) / 1000)
  const isAssembling = isBusyStage(work.stage)
  const percent = shownPercent(work, isAssembling, elapsed)
  const isPremiere = editor === 'premiere'
  const isFinishing = percent >= finishingPercent
  const turn = Math.floor(elapsed / pictureSeconds) % longformWorkImages.length
  const caption = isFinishing
    ? isPremiere
      ? longformDonePremiereText
      : longformDoneCapcutText
    : longformWorkCaptions[turn]
  const stop = () => (isAssembling ? clearDesk(context, member) : cancelLongformWrite(context, member))
  return (
    <div className={styles.cards}>
      <section className={styles.card}>
        <img
          className={styles.picture}
          src={isFinishing ? longformDoneImage : longformWorkImages[turn]}
          alt="Marlo PD 작업 중"
        />
        <p className={styles.caption}>{caption}</p>
        <ProgressBar label="제작 진행" percent={Math.max(3, percent)} />
        <p className={styles.percent}>
          <b>{`${percent}%`}</b>
          <span>영상이 만들어지고 있어요</span>
        </p>
      </section>
      <section className={styles.card}>
        <LiveLine>{statusLine(work, isAssembling)}</LiveLine>
        <EditorRunningWarning active editor={editor} />
        <dl className={styles.facts}>
          {factsOf(provider, isPremiere).map(([label, value, note]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>
                {value}
                {note && <small>{note}</small>}
              </dd>
            </div>
          ))}
        </dl>
        <Button look="soft" onClick={stop}>
          중단
        </Button>
      </section>
    </div>
  )
}

const goesOn = '앱을 켜 두면 자리를 비워도 계속돼요(노트북 덮개는 열어 두세요)'

function factsOf(provider: string, isPremiere: boolean): readonly (readonly [string, string, string?])[] {
  const isLocal = provider === 'local'
  const voice = isLocal ? '무료' : provider === 'fishaudio' ? '피시오디오 무료 크레딧 사용중' : '약 250원'
  const slower = 'TLW보이스는 내 PC 가 소리를 만들어 시간이 더 걸려요 · 컴퓨터 사양에 따라 달라요 · '
  return [
    ['📝 대본', '약 50원'],
    ['🔊 목소리', voice],
    ['⏱ 예상 시간', isLocal ? '약 20~40분' : '약 5~10분', `${isLocal ? slower : ''}${goesOn}`],
    ['📦 나오는 것', `${isPremiere ? '프리미어 프로젝트' : '캡컷 초안'} · 썸네일 3안 · 제목·설명글`],
  ]
}
