import { useId } from 'react'
import { Button } from '../kit/button.tsx'
import { TextField } from '../kit/fields/text-field.tsx'
import { LiveLine } from '../kit/live-line.tsx'
import { SegmentBar } from '../kit/progress.tsx'
import { useUnfinishedText } from '../kit/saving/unfinished-texts.ts'
import styles from './channel-source-panel.module.css'
import { type ChannelSource, countsText, useChannelSources } from './channel-sources.ts'
import type { LibraryWords } from './library-words.ts'

interface ChannelSourcePanelProps {
  readonly words: LibraryWords
  /** The office takes a channel out of its list; the classic screens end the subscription. */
  readonly leaveWith: 'searchHideChannel' | 'searchUnsubscribe'
}

/** The channels whose videos are analysed for everybody. */
export function ChannelSourcePanel({ words, leaveWith }: ChannelSourcePanelProps) {
  const { work, noChannels } = words
  const sources = useChannelSources(leaveWith)
  const { channels, analysing, isAutomatic, subscribed, isSubscribing, problem } = sources
  const { text: address, type, taken } = useUnfinishedText('library', 'channel')
  const headId = useId()
  const canSubscribe = address.trim() !== '' && !isSubscribing
  const subscribe = async () => {
    if (canSubscribe && (await sources.subscribe(address.trim()))) taken(address)
  }
  return (
    <section className={styles.panel} aria-labelledby={headId}>
      <h3 id={headId} className={styles.title}>
        YouTube 채널 URL
      </h3>
      <div className={styles.entry}>
        <TextField
          value={address}
          onChange={type}
          onEnter={() => void subscribe()}
          label="YouTube 채널 URL"
          placeholder="https://www.youtube.com/@channel"
          disabled={isSubscribing}
        />
        <Button look="panel" disabled={!canSubscribe} onClick={() => void subscribe()}>
          구독
        </Button>
      </div>
      {subscribed && (
        <p className={styles.note} role="status">
          {`${subscribed.newly_queued.length}편 대기 추가 · ${subscribed.already_indexed.length}편 이미 ${work}됨(즉시 검색 가능)`}
          {subscribed.shorts_excluded > 0 && ` · 쇼츠 ${subscribed.shorts_excluded}편 제외`}
        </p>
      )}
      {analysing !== null ? (
        <LiveLine>{analysing || `자동 ${work} 중…`}</LiveLine>
      ) : (
        isAutomatic !== null && (
          <p className={styles.note}>
            {isAutomatic
              ? `${work}은 자동으로 진행됩니다 — 할 일이 생기면 알아서 시작돼요.`
              : `자동 ${work}은 지금 멈춰 있어요 — 구독은 그대로 저장되고, 다시 켜지면 이어서 진행됩니다.`}
          </p>
        )
      )}
      {problem && <p className={styles.problem} role="alert">{`오류: ${problem}`}</p>}
      {channels?.length === 0 && <p className={styles.note}>{noChannels}</p>}
      <ul className={styles.channels}>
        {channels?.map((channel) => (
          <ChannelRow
            key={channel.channel_id}
            channel={channel}
            onLeave={() => void sources.leave(channel.channel_id)}
          />
        ))}
      </ul>
    </section>
  )
}

function ChannelRow({ channel, onLeave }: { readonly channel: ChannelSource; readonly onLeave: () => void }) {
  const { title, channel_id, counts } = channel
  const { completed, indexing, failed, total } = counts
  const percent = total > 0 ? Math.round((completed / total) * 100) : 0
  return (
    <li className={styles.channel}>
      <div className={styles.head}>
        <span className={styles.name}>{title || channel_id}</span>
        <span className={styles.share}>{`${completed}/${total} 완료 (${percent}%)`}</span>
      </div>
      <SegmentBar
        total={total}
        segments={[
          { value: completed, color: 'var(--team-good)' },
          { value: indexing, color: 'var(--acc)' },
          { value: failed, color: 'var(--team-error)' },
        ]}
      />
      <div className={styles.head}>
        <span className={styles.counts}>{countsText(counts)}</span>
        <Button look="quiet" onClick={onLeave}>
          구독 해제
        </Button>
      </div>
    </li>
  )
}
