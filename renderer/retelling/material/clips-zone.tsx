/*
 * Draws the zone of videos: the clips of the pool and the user's own films, each as a tile with a
 * button to put it in or leave it out. It holds no state of its own; board, progress and picks
 * come from the desk's stores, and the buttons hand the desk to functions that work on it, so a
 * change comes back through those stores. Whether a clip is in the short is read from its number,
 * which the export order gives. The rectangle's hover comes from the parent and marks tiles just
 * as a pick does.
 */
import { memo } from 'react'
import type { IssueClip, IssuePhoto } from '../../../common/issue/issue-records.ts'
import { pathBaseName } from '../../../common/path-parts.ts'
import { useStore } from '../../kit/use-store.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { tileMarks } from '../making/choose-tiles.ts'
import { leaveOutClips, leaveOutPhotos, pickFiles, takeClips } from '../making/photo-work.ts'
import { exportClips, ownVideos } from '../rules/materials.ts'
import type { ShortDesk } from '../short-desk.ts'
import { MaterialZone, type ZoneWords } from './material-zone.tsx'
import { SourceLine } from './source-line.tsx'
import styles from './tile.module.css'
import { Tile, TileAction, TilePicture } from './tile.tsx'

interface ClipsZoneProps {
  readonly desk: ShortDesk
  /** Tiles under the rectangle that is being drawn. */
  readonly hover: ReadonlySet<string>
}

const words: ZoneWords = {
  title: '영상',
  thing: '영상',
  counter: '개',
  hint: '눌러서 고르고 오른쪽 단추로 넣기·빼기 · 끌어서 여러 편 · 탐색기에서 영상 파일을 끌어다 놓아도 돼요',
  search: '검색어로 영상 더 찾기',
  searchTip: '적은 말로만 유튜브·틱톡·인스타를 다시 찾아요.',
}

/** Videos that were found, and the user's own. */
export const ClipsZone = memo(function ClipsZone({ desk, hover }: ClipsZoneProps) {
  const { context } = useOfficeRoom()
  const board = useStore(desk.board)
  // The stage only decides what an empty zone says: that the search is still on, or that there is
  // nothing to use.
  const stage = useStore(desk.progress, (progress) => progress?.stage ?? null)
  const picked = useStore(desk.side, (side) => side.picked.clips)
  // The split is where the user's films go in. With five clips and a split of 2, two clips come
  // first, then the films, then the other three.
  const { clipPool, clipSplit } = board
  // Without a pool yet the zone still draws, with the films alone.
  const pool = clipPool ?? []
  const films = ownVideos(board)
  // Numbers follow the order of export, not that of the tiles, and start at 1. A clip that isn't
  // exported has no entry, and its tile takes the missing number as left out. The zone's count
  // adds the films to the size of this map, so clips left out aren't counted.
  const numbers = new Map(exportClips(board).map(({ video_id }, index) => [video_id, index + 1]))
  // Picks and hover hold marks, not bare ids, so both must be asked with what tileMarks makes; a
  // plain video_id or path need not match.
  const isMarked = (mark: string) => picked.has(mark) || hover.has(mark)
  const clipTile = (clip: IssueClip) => (
    <ClipTile
      key={clip.video_id}
      desk={desk}
      clip={clip}
      number={numbers.get(clip.video_id)}
      marked={isMarked(tileMarks.clip(clip.video_id))}
    />
  )
  // Clips that were left out still have tiles, so the zone is empty only when neither the pool nor
  // the films hold anything, even if the count is 0.
  const isEmpty = pool.length === 0 && films.length === 0
  return (
    <MaterialZone
      desk={desk}
      zone="clips"
      words={words}
      count={numbers.size + films.length}
      actions={[{ label: '영상 넣기', onClick: () => void pickFiles(context, desk, 'video') }]}
      empty={
        isEmpty
          ? stage === 'clips'
            ? '찾는 중이에요.'
            : '쓸 영상이 없어요. 가지고 계신 영상이 있으면 「영상 넣기」로 얹어 주세요.'
          : null
      }
    >
      {pool.slice(0, clipSplit).map(clipTile)}
      {films.map((film) => (
        <FilmTile key={film.path} desk={desk} film={film} marked={isMarked(tileMarks.film(film.path))} />
      ))}
      {pool.slice(clipSplit).map(clipTile)}
    </MaterialZone>
  )
})

interface ClipTileProps {
  readonly desk: ShortDesk
  readonly clip: IssueClip
  /**
   * Undefined means that the clip is not in the short.
   */
  readonly number: number | undefined
  readonly marked: boolean
}

/**
 * The keys must cover each value of a clip's source, as the badge looks its name up without a
 * fallback.
 */
const platforms = { youtube: 'YouTube', tiktok: 'TikTok', instagram: 'Instagram' } as const

/**
 * Memoized, so a rectangle passing over other tiles leaves this one alone as long as its clip,
 * number and mark stay the same.
 */
const ClipTile = memo(function ClipTile({ desk, clip, number, marked }: ClipTileProps) {
  // Channel and date may be blank; blanks are filtered out before joining, so no stray dot is left
  // between them.
  const { video_id, thumb, title, channel, date, url, duration_text, source } = clip
  // Decides between the two buttons: a clip that is in can be taken out, and the other way round.
  const included = number !== undefined
  return (
    <Tile
      mark={tileMarks.clip(video_id)}
      marked={marked}
      included={included}
      shape="wide"
      picture={<TilePicture src={thumb} word="영상" />}
      number={number}
      badge={
        <>
          {platforms[source]}
          {duration_text && <span>{duration_text}</span>}
        </>
      }
      action={
        included ? (
          <TileAction text="✕" title="이 영상 빼기" onClick={() => leaveOutClips(desk, [video_id])} />
        ) : (
          <TileAction text="＋ 넣기" title="이 영상 넣기" onClick={() => takeClips(desk, [video_id])} />
        )
      }
    >
      <p className={styles.title}>{title}</p>
      <p className={styles.facts} title={url}>
        {[channel, date].filter(Boolean).join(' · ')}
      </p>
    </Tile>
  )
})

interface FilmTileProps {
  readonly desk: ShortDesk
  /**
   * A film is kept as a photo record, which is why it is left out through leaveOutPhotos and
   * shares the photos' source line.
   */
  readonly film: IssuePhoto
  readonly marked: boolean
}

/**
 * A film is included as long as it is there, so it has no number and no button to put it in.
 * Leaving it out is the one action, and no still picture is passed for it.
 */
const FilmTile = memo(function FilmTile({ desk, film, marked }: FilmTileProps) {
  // The path is the film's identity for its mark, its key and its removal. Its last part serves as
  // the title, with a fixed text where that is empty.
  const { path } = film
  return (
    <Tile
      mark={tileMarks.film(path)}
      marked={marked}
      included
      shape="wide"
      picture={<TilePicture src={null} word="🎞" />}
      badge="넣은 것"
      action={<TileAction text="✕" title="이 영상 빼기" onClick={() => leaveOutPhotos(desk, [path])} />}
    >
      <p className={styles.title}>{pathBaseName(path) || '직접 넣은 영상'}</p>
      <SourceLine desk={desk} photo={film} />
    </Tile>
  )
})
