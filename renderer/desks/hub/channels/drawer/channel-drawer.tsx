/*
 * Draws the side drawer for the channel that is open in the hub, or nothing when none is.
 * drawerChannel gathers the channel with its videos, days, uploads and rate, and the sections
 * below take from it what they show. Grades, counts, folders and the clock are read from the hub
 * record by the sections themselves, so these follow the record. What the user decides, such as
 * folder, language, memo or removal, goes out through the hub's actions, and closing means opening
 * the channel null.
 */
import { type HubItem, viewGrade } from '../../../../../common/monitor/hub-item.ts'
import type { MonitoredChannel } from '../../../../../common/monitor/monitor-records.ts'
import { formatStatCount, formatViewTimes, hasNoChannelStats } from '../../../../../common/monitor/monitor-texts.ts'
import { longRevenuePerView, shortsRevenuePerView } from '../../../../../common/monitor/revenue.ts'
import { groupedNumber } from '../../../../../common/number-text.ts'
import { channelAddress } from '../../../../../common/projects/video-id.ts'
import { gradeColours } from '../../../../../common/staff/channel-grade.ts'
import { compactCount } from '../../../../../common/staff/video-texts.ts'
import { Button } from '../../../../kit/button.tsx'
import { classNames } from '../../../../kit/class-names.ts'
import { copyText } from '../../../../kit/clipboard.ts'
import { LoadedPicture } from '../../../../kit/loaded-picture.tsx'
import { showToast } from '../../../../kit/notices/toast.tsx'
import { openLink } from '../../../../kit/service/open-link.ts'
import { ChannelAvatar } from '../../../../video-cards/channel-avatar.tsx'
import { measuresOf, ratioText } from '../../../../video-cards/video-measures.ts'
import { BriefingCard } from '../../briefing/briefing-card.tsx'
import { SideDrawer } from '../../detail/side-drawer.tsx'
import { openChannel } from '../../figures/channel-drawer.ts'
import { moveManyChannels } from '../../folders/folder-actions.ts'
import { folderOf } from '../../folders/folder-choice.ts'
import { Chip } from '../../frame/chip.tsx'
import { channelCountries, countryChipLabel } from '../../items/channel-countries.ts'
import { channelCounts, channelGrades } from '../../items/channel-figures.ts'
import { saveChannelCountry } from '../../registration/channel-settings.ts'
import { useRegistration } from '../../registration/registration-state.ts'
import { askToUnregister } from '../../registration/unregister-channel.ts'
import { useHub, useHubRecord } from '../../state/hub.ts'
import { canEditHub } from '../../state/hub-record.ts'
import { folderNames, needsNoCategory } from '../manager-state.ts'
import { useChannelMemo } from '../use-channel-memo.ts'
import styles from './channel-drawer.module.css'
import { type DrawerChannel, drawerChannel } from './drawer-channel.ts'
import { ChannelGrowthGraph } from './growth-graph.tsx'
import { recentRevenueTexts, won } from './recent-revenue.ts'

/** How the channel that the user has opened does, and what they have decided about it. */
export function ChannelDrawer() {
  const hub = useHub()
  const open = useHubRecord(drawerChannel)
  if (!open) return null
  const { channel } = open
  // The key gives each channel its own Memo. Without it, the field's state would carry over when
  // another channel is opened while the drawer stays up.
  return (
    <SideDrawer title="📈 채널 상세정보" isWide onClose={() => openChannel(hub, null)}>
      <ChannelHead channel={channel} />
      <ChannelActions channel={channel} />
      <FolderChoice channel={channel} />
      <LanguageChoice channel={channel} />
      <FigureTiles open={open} />
      <ChannelGrowthGraph open={open} />
      {open.videos.length > 0 && <LatestVideos open={open} />}
      <BriefingCard channel={channel} videos={open.videos} />
      <p className={styles.small}>{`등록일 ${new Date(channel.addedAt).toLocaleDateString('ko-KR')}`}</p>
      <Memo key={channel.id} channel={channel} />
    </SideDrawer>
  )
}

interface ChannelProps {
  readonly channel: MonitoredChannel
}

/**
 * The thresholds are written out here as plain text, so a change to the grading has to be repeated
 * by hand.
 */
const gradeHelp =
  '등급 — 최근 영상 성과로 자동. 하나만 넘어도 그 등급: 일주일·한달 평균 / 최근 3·5·10편 평균 / 떡상 한 편 / 터진 영상 개수. (S = 일주일 20만+ · 3편 50만+ · 떡상 100만+ 등)'

function ChannelHead({ channel }: ChannelProps) {
  // Undefined for a channel without a grade. That case and the grade '—' look alike: a dash, and a
  // note in place of the average.
  const grade = useHubRecord((record) => channelGrades(record).get(channel.id))
  return (
    <header className={styles.head}>
      <ChannelAvatar title={channel.title} src={channel.thumbnailUrl} size={48} />
      <div className={styles.name}>
        <h3>{channel.title}</h3>
        <p>{[channel.handle, channel.country].filter(Boolean).join(' · ')}</p>
      </div>
      <div className={styles.grade} title={gradeHelp}>
        <b style={{ color: grade?.c ?? gradeColours['—'] }}>{grade?.g ?? '—'}</b>
        <small>{!grade || grade.g === '—' ? '집계 전' : `평균 ${compactCount(grade.avg)}`}</small>
      </div>
    </header>
  )
}

function ChannelActions({ channel }: ChannelProps) {
  const hub = useHub()
  const address = channelAddress(channel.id)
  // The toast appears only if the copying is reported as done.
  const copy = async () => {
    if (await copyText(address)) showToast({ kind: 'info', text: '채널 링크를 복사했어요' })
  }
  // Unlike the list row, this waits for the answer: the drawer closes once the channel is
  // unregistered, and stays open if the user declines.
  const remove = async () => {
    const question = { title: channel.title, body: '이 채널이 모아준 영상도 목록에서 사라져요.' }
    if (await askToUnregister(hub, channel.id, question)) openChannel(hub, null)
  }
  return (
    <div className={styles.row}>
      <Button look="panel" onClick={() => openLink(hub.office.bridge, address)}>
        채널 바로가기 ↗
      </Button>
      <Button look="quiet" onClick={() => void copy()}>
        📋 주소 복사
      </Button>
      <Button look="quiet" onClick={() => void remove()}>
        🗑 삭제
      </Button>
    </div>
  )
}

function FolderChoice({ channel }: ChannelProps) {
  const hub = useHub()
  const folders = useHubRecord(folderNames)
  const isEditable = useHubRecord(canEditHub)
  // Whether a channel may lie outside all folders. If not, the chip of its current folder is
  // disabled, since a click on it would take the channel out.
  const canLeave = useHubRecord(needsNoCategory)
  const current = useHubRecord((record) => folderOf(record.hub, channel.id))
  return (
    <div className={styles.row}>
      <b>폴더</b>
      {folders.length === 0 && (
        <span className={styles.small}>아직 폴더가 없어요 — 위 「＋ 새 폴더」로 만들어 담아보세요.</span>
      )}
      {folders.map(({ id, name }) => {
        // A chip works as a switch: clicking another folder moves the channel there, and clicking
        // the current one passes null, which takes it out. As the move names a single target, a
        // channel is never asked into two folders.
        const isCurrent = id === current
        // Used for the current folder's chip only; the others explain the move.
        const help = canLeave ? '미분류로 빼기' : '현재 폴더예요'
        return (
          <Chip
            key={id}
            isOn={isCurrent}
            disabled={!isEditable || (isCurrent && !canLeave)}
            title={isCurrent ? help : '이 폴더로 이동(한 채널 = 한 폴더)'}
            onClick={() => void moveManyChannels(hub, [channel.id], isCurrent ? null : id)}
          >
            {`${isCurrent ? '✓ ' : ''}${name}`}
          </Chip>
        )
      })}
    </div>
  )
}

function LanguageChoice({ channel }: ChannelProps) {
  const hub = useHub()
  const { settingsProblem } = useRegistration()
  const country = channel.country ?? ''
  // A saved country that the list doesn't know gets an option of its own in front. Without it the
  // select couldn't show the stored value and would seem to say something else.
  const isStrange = country !== '' && !channelCountries.includes(country)
  // Choosing the first option saves an empty country. A problem with saving is shown beside the
  // select as an alert, which screen readers announce.
  return (
    <label className={styles.row} title="채널 언어 — 유튜브의 채널 국가로 자동 분류돼요. 다르면 직접 고르세요.">
      <b>언어</b>
      <select
        className={styles.select}
        value={country}
        onChange={(event) => void saveChannelCountry(hub, channel.id, event.target.value)}
      >
        <option value="">미지정</option>
        {[...(isStrange ? [country] : []), ...channelCountries].map((one) => (
          <option key={one} value={one}>
            {countryChipLabel(one)}
          </option>
        ))}
      </select>
      {settingsProblem && (
        <span className={styles.problem} role="alert">
          {settingsProblem}
        </span>
      )}
    </label>
  )
}

function FigureTiles({ open }: { readonly open: DrawerChannel }) {
  const { channel, days, uploads, rate } = open
  // The record's clock, not the system's, so the figures here agree with the others drawn from the
  // record. These hooks must stay above the early return, as React needs the same hooks on each
  // render.
  const now = useHubRecord((record) => record.now)
  // Falls back on the counts stored with the channel itself when the record has no derived ones.
  const counts = useHubRecord((record) => channelCounts(record).get(channel.id)) ?? channel
  if (hasNoChannelStats(counts)) return null
  // Missing views count as 0 and so give an estimate of 0, while a missing number of videos is
  // shown as a dash.
  const { subscriberCount, viewCount = 0, videoCount } = counts
  const recent = recentRevenueTexts({ days, uploads, rate, now })
  // The estimate is views times the channel's rate: 1,000,000 views at a rate of 2 would give
  // 2,000,000. A negative view count is taken as 0. The labels serve as keys below, so the label
  // of the recent revenue must differ from the other four.
  const tiles = [
    { label: '구독자', value: formatStatCount(subscriberCount) },
    { label: '총 조회수', value: formatViewTimes(viewCount) },
    { label: '총 영상', value: videoCount === undefined ? '—' : groupedNumber(videoCount) },
    {
      label: '누적 추정수익',
      value: won(Math.max(0, viewCount) * rate),
      note: `숏폼 ${shortsRevenuePerView}원·롱폼 ${longRevenuePerView}원`,
    },
    recent,
  ]
  // A tile's note is optional; the check on the remaining fields leaves out the small line for
  // tiles that have none.
  return (
    <dl className={styles.tiles}>
      {tiles.map(({ label, value, ...tile }) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
          {'note' in tile && <small>{tile.note}</small>}
        </div>
      ))}
    </dl>
  )
}

/**
 * The number of videos drawn as cards; the briefing card still gets them all.
 */
const mostLatest = 8

/**
 * The caller leaves this section out when there are no videos, so the heading never stands alone.
 * The videos are taken from the front in the order given.
 */
function LatestVideos({ open }: { readonly open: DrawerChannel }) {
  return (
    <section>
      <h3 className={styles.title}>최근 영상</h3>
      <ul className={styles.videos}>
        {open.videos.slice(0, mostLatest).map((item) => (
          <UploadMiniCard key={item.id} item={item} open={open} />
        ))}
      </ul>
    </section>
  )
}

function UploadMiniCard({ item, open }: { readonly item: HubItem; readonly open: DrawerChannel }) {
  const now = useHubRecord((record) => record.now)
  // Views come from the video's own statistics together with the item, and the same views decide
  // the grade below. Both perHour and ratio can be null, and their texts are then left out.
  const { views, perHour, ratio } = measuresOf(item, open.statOf(item), now)
  const grade = viewGrade(views, item.form)
  // Goes into the badge's tooltip only, so a video without a grade doesn't show it there.
  const usual = ratio === null ? '' : ` · 평소보다 ${ratioText(ratio)}배`
  // The line of figures needs the item's own view text and is dropped without it, even if a grade
  // is shown. The ratio is compared before it is turned into text: 2 and above is marked as hot,
  // 1.9 isn't.
  return (
    <li>
      <div className={styles.picture}>
        <LoadedPicture src={item.thumbnailUrl} />
        {grade && (
          <b style={{ background: grade.c }} title={`우리 기준 '${grade.name}'${usual}`}>
            {`${grade.hot ? '🔥' : ''}${grade.name}`}
          </b>
        )}
      </div>
      <p className={styles.videoTitle}>{item.title}</p>
      {item.views && (
        <p className={styles.small}>
          {`조회 ${item.views}${perHour === null ? '' : ` · ⚡${compactCount(Math.round(perHour))}/시`}`}
          {ratio !== null && (
            <span className={classNames(ratio >= 2 && styles.hot)}>{` · 평소×${ratioText(ratio)}`}</span>
          )}
        </p>
      )}
    </li>
  )
}

function Memo({ channel }: ChannelProps) {
  // Each keystroke goes to type, which keeps the field's text current, and save runs when the
  // field loses focus. Saving is thus tied to leaving the field and not to every letter.
  const { text, type, save } = useChannelMemo(channel)
  return (
    <label className={styles.memo}>
      메모
      <textarea
        value={text}
        rows={3}
        placeholder="이 채널에 대한 메모 — 예: 떡상 자주 나옴, 편집 톤 참고"
        onChange={(event) => type(event.target.value)}
        onBlur={save}
      />
      <small>태그·메모는 계정에 저장되어 다른 PC와 동기화돼요.</small>
    </label>
  )
}
