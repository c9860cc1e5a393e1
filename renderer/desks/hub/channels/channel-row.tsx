/*
 * Draws one registered channel as a list row of two lines, figures above and actions below, with
 * an editor for labels or memo underneath when one is open. The figures arrive ready-made as
 * ChannelNumbers, and the small components each draw a part of them. Ticks, the dragged channel
 * and the open editor are written to the shared manager store and come back to the row as props.
 * Moving to a folder and unregistering go through the hub's own actions instead.
 */
import { memo } from 'react'
import { recentTierGroups, tierWindowDays } from '../../../../common/monitor/hub-choices.ts'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { formatStatCount } from '../../../../common/monitor/monitor-texts.ts'
import { groupedNumber } from '../../../../common/number-text.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { classNames } from '../../../kit/class-names.ts'
import { LoadedPicture } from '../../../kit/loaded-picture.tsx'
import { ChannelAvatar } from '../../../video-cards/channel-avatar.tsx'
import { showVideo } from '../detail/open-item.ts'
import { openChannel } from '../figures/channel-drawer.ts'
import { moveManyChannels } from '../folders/folder-actions.ts'
import { countryChipLabel } from '../items/channel-countries.ts'
import { askToUnregister } from '../registration/unregister-channel.ts'
import { type Hub, useHub, useHubRecord } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import { ChannelLabels, ChannelMemo } from './channel-editors.tsx'
import type { ChannelNumbers } from './channel-numbers.ts'
import styles from './channel-row.module.css'
import { folderNames, type ManagerState, needsNoCategory } from './manager-state.ts'
import { revenueToCome, weeklyRevenueTexts } from './weekly-revenue.ts'

interface ChannelManagerRowProps {
  readonly numbers: ChannelNumbers
  readonly isTicked: boolean
  readonly isDragged: boolean
  /**
   * The editor open in this very row; null while none is, or while another row has it.
   */
  readonly editor: 'labels' | 'memo' | null
}

/** A registered channel: how it does, what the user has written beside it, and where it lies. */
export const ChannelManagerRow = memo(function ChannelManagerRow(props: ChannelManagerRowProps) {
  // memo compares these props shallowly, so a row is spared a redraw by its parent only while
  // numbers stays the same object.
  const { numbers, isTicked, isDragged, editor } = props
  const { channel } = numbers
  const hub = useHub()
  // Governs both dragging the row and choosing a folder.
  const isEditable = useHubRecord(canEditHub)
  const remove = () => {
    // The answer isn't awaited: nothing in the row depends on whether the user agreed.
    const question = { title: channel.title, body: '모아둔 영상도 목록에서 사라져요.' }
    void askToUnregister(hub, channel.id, question)
  }
  // The editors lie inside the draggable item, so dragging is off while one is open. The end of a
  // drag clears the dragged channel wherever it was dropped, otherwise the row would stay marked.
  return (
    <li
      className={classNames(styles.row, (isTicked || isDragged) && styles.marked)}
      draggable={isEditable && editor === null}
      onDragStart={() => patchStore(hub.manager, { dragged: { kind: 'channel', id: channel.id } })}
      onDragEnd={() => patchStore(hub.manager, { dragged: null })}
    >
      <div className={styles.line}>
        <input
          type="checkbox"
          checked={isTicked}
          title="선택(일괄 이동)"
          aria-label={`${channel.title} 선택`}
          onChange={() => tick(hub, channel.id)}
        />
        <ChannelName numbers={numbers} />
        <Success numbers={numbers} />
        <Revenue numbers={numbers} />
        <NewestVideos videos={numbers.videos.slice(0, 3)} />
      </div>
      <div className={styles.line}>
        <Button look="tiny" title="채널 분석·상세 보기" onClick={() => openChannel(hub, channel.id)}>
          채널분석
        </Button>
        <MemoButton channel={channel} isOpen={editor === 'memo'} />
        <LabelButton channel={channel} isOpen={editor === 'labels'} />
        <FolderSelect channelId={channel.id} isEditable={isEditable} />
        <button
          type="button"
          className={styles.remove}
          title="채널 삭제"
          aria-label={`${channel.title} 채널 삭제`}
          onClick={remove}
        >
          ✕
        </button>
      </div>
      {editor === 'labels' && <ChannelLabels channel={channel} />}
      {editor === 'memo' && <ChannelMemo channel={channel} />}
    </li>
  )
})

function tick(hub: Hub, channelId: string): void {
  // Reads the ticks at the moment of the click and puts a new set in their place, leaving the old
  // one unchanged. With a and b ticked, clicking b leaves a; clicking c gives a, b and c.
  const { ticked } = hub.manager.get()
  patchStore(hub.manager, { ticked: ticked.symmetricDifference(new Set([channelId])) })
}

interface NumbersProps {
  readonly numbers: ChannelNumbers
}

function ChannelName({ numbers }: NumbersProps) {
  const hub = useHub()
  // The two notes exclude each other: one needs an empty list of videos, the other a filled one.
  // In the line after them, a missing country or handle is filtered out before joining, so no
  // stray separator is left, while an unknown number of videos reads as 0.
  const { channel, counts, videos, areUploads } = numbers
  return (
    <button
      type="button"
      className={styles.name}
      title="상세정보"
      aria-label={`${channel.title} 상세정보`}
      onClick={() => openChannel(hub, channel.id)}
    >
      <ChannelAvatar title={channel.title} src={channel.thumbnailUrl} size={36} />
      <span className={styles.words}>
        <b>{channel.title}</b>
        <small>
          {videos.length === 0 && <span title="채널 정보를 받아오는 중이에요 — 잠시만요.">⏳ 불러오는 중 · </span>}
          {areUploads && (
            <span title="방금 등록해서 아직 수집 전이에요. 유튜브에서 바로 받아온 최근 영상으로 보여드리는 중 — 곧 Kivra가 정식으로 수집해요.">
              ✨ 최근 영상 기준 ·{' '}
            </span>
          )}
          {[
            channel.country && countryChipLabel(channel.country),
            channel.handle,
            `구독 ${formatStatCount(counts.subscriberCount)}`,
            `영상 ${groupedNumber(counts.videoCount ?? 0)}`,
          ]
            .filter(Boolean)
            .join(' · ')}
        </small>
      </span>
    </button>
  )
}

function Success({ numbers: { grade, recent } }: NumbersProps) {
  // The grade '—' means there is none to show yet, so its letter is left out, but the strip of
  // recent counts stays.
  return (
    <span className={styles.success}>
      {grade && grade.g !== '—' && (
        <b
          className={styles.grade}
          style={{ color: grade.c }}
          title={`등급 ${grade.g} · 최근 평균 ${formatStatCount(grade.avg)}회`}
        >
          {grade.g}
        </b>
      )}
      <span className={styles.strip} title={`최근 ${tierWindowDays}일 성과 — 성공·히트·대박·레전드 영상 개수`}>
        {recentTierGroups.map(({ key, label, c }) => {
          // A count of 0 is still drawn, without the group's colour, which keeps the strip equally
          // long in each row.
          const count = recent.get(key) ?? 0
          return (
            <span key={key} title={`최근 ${tierWindowDays}일 ${label} ${count}개`}>
              <small>{label.slice(0, 2)}</small>
              <b style={count > 0 ? { color: c } : {}}>{count}</b>
            </span>
          )
        })}
      </span>
    </span>
  )
}

function Revenue({ numbers }: NumbersProps) {
  // Null while the week's revenue is unknown; the text and the tooltip then both say that it is
  // still to come. A week of 0 has texts and shows its amount.
  const texts = weeklyRevenueTexts(numbers.revenue)
  return (
    <span className={classNames(styles.revenue, !texts && styles.toCome)} title={texts?.help ?? revenueToCome}>
      {texts ? (
        <>
          {`${texts.label} `}
          <b>{texts.amount}</b>
        </>
      ) : (
        '이틀 뒤부터'
      )}
    </span>
  )
}

/**
 * Relies on the caller for order and number: the row passes the first three of a list sorted
 * newest first.
 */
function NewestVideos({ videos }: { readonly videos: readonly HubItem[] }) {
  const hub = useHub()
  return (
    <span className={styles.videos}>
      {videos.map((item) => (
        <button
          key={item.id}
          type="button"
          aria-label={`${item.title} 상세 보기`}
          title={`${item.title}\n(클릭해 크게 보기)`}
          onClick={() => showVideo(hub, item)}
        >
          <LoadedPicture src={item.thumbnailUrl} />
        </button>
      ))}
    </span>
  )
}

interface WrittenProps {
  readonly channel: ChannelNumbers['channel']
  readonly isOpen: boolean
}

/**
 * There is one place for an open editor in the whole list, so opening one closes any other, also
 * in another row. Null closes it.
 */
function openEditor(hub: Hub, editor: ManagerState['editor']): void {
  patchStore(hub.manager, { editor })
}

function MemoButton({ channel: { id, memo = '' }, isOpen }: WrittenProps) {
  const hub = useHub()
  // A memo of nothing but spaces counts as missing, and the button then offers to add one.
  const written = memo.trim()
  // Clicking while the editor is open closes it, so the same button serves both ways.
  return (
    <button
      type="button"
      className={classNames(styles.memo, !written && styles.missing)}
      title={written || '메모 추가'}
      aria-expanded={isOpen}
      onClick={() => openEditor(hub, isOpen ? null : { kind: 'memo', channelId: id })}
    >
      {written || '＋ 메모'}
    </button>
  )
}

/**
 * The tags serve as React keys, so they must be unique within a channel.
 */
function LabelButton({ channel: { id, tags = [] }, isOpen }: WrittenProps) {
  const hub = useHub()
  return (
    <button
      type="button"
      className={classNames(styles.labels, tags.length === 0 && styles.missing)}
      title={tags.length > 0 ? `라벨: ${tags.join(', ')} — 눌러서 편집` : '라벨 붙이기 (폴더와 별개 · 여러 개 가능)'}
      aria-expanded={isOpen}
      onClick={() => openEditor(hub, isOpen ? null : { kind: 'labels', channelId: id })}
    >
      {tags.length === 0 ? '🏷 라벨' : tags.map((tag) => <span key={tag}>{tag}</span>)}
    </button>
  )
}

function FolderSelect({ channelId, isEditable }: { readonly channelId: string; readonly isEditable: boolean }) {
  const hub = useHub()
  const folders = useHubRecord(folderNames)
  const hasNone = useHubRecord(needsNoCategory)
  // A channel in no folder gives the empty value, which stands for the uncategorised option; on a
  // change it is turned back into null for the folder action.
  const folderId = useHubRecord((record) => record.hub.channelFolder[channelId] ?? '')
  // The uncategorised option also appears when it can't be chosen, as long as the channel lies in
  // no folder. Without it the select would have no option for its value and would show a folder
  // that the channel isn't in. It is disabled then, so the user can leave that state but not
  // return to it.
  return (
    <select
      className={styles.select}
      value={folderId}
      title="폴더 이동"
      aria-label="폴더 이동"
      disabled={!isEditable}
      onChange={(event) => void moveManyChannels(hub, [channelId], event.target.value || null)}
    >
      {(hasNone || !folderId) && (
        <option value="" disabled={!hasNone}>
          미분류
        </option>
      )}
      {folders.map(({ id, name }) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
    </select>
  )
}
