import { useId, useState } from 'react'
import { staffDisplayNames } from '../../../common/staff/staff-display-names.ts'
import { classNames } from '../../kit/class-names.ts'
import { DialogHead } from '../../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import { ChannelSourcePanel } from '../../library/channel-source-panel.tsx'
import { LibraryFileList } from '../../library/library-file-list.tsx'
import { officeWords } from '../../library/library-words.ts'
import type { LibraryFilms } from '../../library/use-library-films.ts'
import styles from './library-management.module.css'

interface LibraryManagementProps {
  readonly library: LibraryFilms
  /** For those who look after the channels that everybody's clips are traced to. */
  readonly hasChannels: boolean
}

const whyAgain = '저장해 뒀는데 왜 여기에 또 넣나요?'

/** What the library holds, to be put in order. */
export function LibraryManagement({ library, hasChannels }: LibraryManagementProps) {
  const [tab, setTab] = useState<'channel' | 'local'>('local')
  const [isExplaining, setIsExplaining] = useState(false)
  const showsChannels = hasChannels && tab === 'channel'
  return (
    <section className={styles.section} aria-label="맡긴 원본">
      <p className={styles.note}>넣어둔 원본을 손보는 자리예요 — 새로 넣는 건 맨 위 「확보한 원본 분석·저장」에서.</p>
      <button type="button" className={styles.why} onClick={() => setIsExplaining(true)}>
        {`💡 ${whyAgain}`}
        <span className={styles.badge} aria-hidden="true">
          ?
        </span>
      </button>
      {isExplaining && <WhyAgainDialog onClose={() => setIsExplaining(false)} />}
      {hasChannels && (
        <div className={styles.tabs}>
          <button
            type="button"
            className={classNames(styles.tab, !showsChannels && styles.chosen)}
            aria-pressed={!showsChannels}
            onClick={() => setTab('local')}
          >
            📁 내 컴퓨터의 영상 넣기
          </button>
          <button
            type="button"
            className={classNames(styles.tab, showsChannels && styles.chosen)}
            aria-pressed={showsChannels}
            onClick={() => setTab('channel')}
          >
            📡 유튜브 채널 <small>· 관리자만</small>
          </button>
        </div>
      )}
      {showsChannels ? (
        <ChannelSourcePanel words={officeWords} leaveWith="searchHideChannel" />
      ) : (
        <LibraryFileList library={library} words={officeWords} />
      )}
    </section>
  )
}

function WhyAgainDialog({ onClose }: { readonly onClose: () => void }) {
  const id = useId()
  return (
    <ModalLayer labelledBy={id} className={styles.dialog} onClose={onClose}>
      <DialogHead id={id} title={whyAgain} onClose={onClose} />
      <p>저장만 해 둔 파일은 그냥 긴 영상이라, 장면 하나를 찾으려면 사람이 처음부터 돌려 봐야 해요.</p>
      <p>여기에 맡기시면 제가 한 번 끝까지 보고 장면마다 소리와 화면의 특징을 적어 둬요. 책 뒤의 찾아보기처럼요.</p>
      <p>
        {`그래서 ${staffDisplayNames(['zorrow', 'teodin']).join('·')} PD가 대사 한 줄만 대도 그 장면이 `}
        <b>몇 분 몇 초인지 1초 만에</b> 가져올 수 있어요.
      </p>
    </ModalLayer>
  )
}
