import { memo } from 'react'
import type { IssuePhoto, PhotoCandidate } from '../../../common/issue/issue-records.ts'
import { useStore } from '../../kit/use-store.ts'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { tileMarks } from '../making/choose-tiles.ts'
import { addCandidate, leaveOutPhotos, pasteClipboardImage, pickFiles, takePhotos } from '../making/photo-work.ts'
import { findPhotosAgain } from '../making/research.ts'
import { exportPhotos, isImageFile, stillPhotos } from '../rules/materials.ts'
import type { ShortDesk } from '../short-desk.ts'
import type { ShortKind } from '../short-kind.ts'
import { MaterialZone, type ZoneWords } from './material-zone.tsx'
import { usePictureAddress } from './picture-address.ts'
import { SourceLine, sourceText } from './source-line.tsx'
import styles from './tile.module.css'
import { Tile, TileAction, TilePicture } from './tile.tsx'

interface PhotosZoneProps {
  readonly kind: ShortKind
  /** Tiles under the rectangle that is being drawn. */
  readonly hover: ReadonlySet<string>
}

const words: ZoneWords = {
  title: '인물 사진',
  thing: '사진',
  counter: '장',
  hint: '눌러서 고르고 오른쪽 단추로 넣기·빼기 · 끌어서 여러 장 · 탐색기에서 사진 파일을 끌어다 놓아도 돼요',
  search: '검색어로 사진 더 찾기',
  searchTip:
    '적은 말로만 사진을 다시 찾아 후보로 띄워요(받지는 않아요 — 넣을 때 받아요). 칸에 이미 있는 사진과 같은 사진은 빼요.',
}

const pasteTip =
  '화면을 캡처했거나 웹에서 복사한 사진을 넣어요 — 이 화면에서 Ctrl+V 로도 돼요. 출처는 사진 다음에 출처 글자만 작게 잘라 붙여넣으면 읽어 적고, 사진 밑 「출처 없음」을 눌러 직접 적어도 돼요'

/** Pictures that were found, the user's own, and those that can still be downloaded. */
export const PhotosZone = memo(function PhotosZone({ kind, hover }: PhotosZoneProps) {
  const { context } = useOfficeRoom()
  const { desk } = kind
  const board = useStore(desk.board)
  const stage = useStore(desk.progress, (progress) => progress?.stage ?? null)
  const picked = useStore(desk.side, (side) => side.picked.photos)
  const { photos, photoCands, candPath } = board
  const stills = stillPhotos(board)
  const included = exportPhotos(board).filter(({ path }) => isImageFile(path))
  const numbers = new Map(included.map(({ path }, index) => [path, index + 1]))
  const isMarked = (mark: string) => picked.has(mark) || hover.has(mark)
  const hasImages = photos?.some(({ path }) => isImageFile(path)) ?? false
  const isEmpty = stills.length === 0 && photoCands.length === 0
  return (
    <MaterialZone
      desk={desk}
      zone="photos"
      words={words}
      count={included.length}
      actions={[
        { label: '캡처사진 붙여넣기', title: pasteTip, onClick: () => void pasteClipboardImage(context, desk) },
        { label: '폴더에 사진넣기', onClick: () => void pickFiles(context, desk, 'image') },
        ...(hasImages || stage ? [] : [{ label: '사진 받기', onClick: () => findPhotosAgain(context, kind) }]),
      ]}
      empty={
        isEmpty
          ? stage === 'photos'
            ? '받는 중이에요.'
            : '사진이 없으면 레퍼런스 컷과 자막만 나가요. 「사진 받기」를 누르거나 「사진 넣기」로 얹어 주세요.'
          : null
      }
    >
      {stills.map((photo) => (
        <PhotoTile
          key={photo.path}
          desk={desk}
          photo={photo}
          number={numbers.get(photo.path)}
          marked={isMarked(tileMarks.still(photo.path))}
        />
      ))}
      {photoCands.map((candidate) => {
        const photo = photos?.find(({ path }) => path === candPath[candidate.image_url])
        return (
          <CandidateTile
            key={candidate.image_url}
            desk={desk}
            candidate={candidate}
            photo={photo}
            number={photo && numbers.get(photo.path)}
            marked={isMarked(tileMarks.candidate(candidate.image_url))}
          />
        )
      })}
    </MaterialZone>
  )
})

interface PhotoTileProps {
  readonly desk: ShortDesk
  readonly photo: IssuePhoto
  readonly number: number | undefined
  readonly marked: boolean
}

const PhotoTile = memo(function PhotoTile({ desk, photo, number, marked }: PhotoTileProps) {
  const { path } = photo
  return (
    <Tile
      mark={tileMarks.still(path)}
      marked={marked}
      included={number !== undefined}
      shape="square"
      picture={<TilePicture src={usePictureAddress(path)} word="사진" />}
      number={number}
      action={
        number === undefined ? (
          <TileAction text="＋ 넣기" title="이 사진 넣기" onClick={() => takePhotos(desk, [path])} />
        ) : (
          <LeaveOut desk={desk} path={path} />
        )
      }
    >
      <SourceLine desk={desk} photo={photo} />
    </Tile>
  )
})

function LeaveOut({ desk, path }: { readonly desk: ShortDesk; readonly path: string }) {
  return <TileAction text="✕" title="이 사진 빼기" onClick={() => leaveOutPhotos(desk, [path])} />
}

interface CandidateTileProps {
  readonly desk: ShortDesk
  readonly candidate: PhotoCandidate
  /** Once it has been downloaded. */
  readonly photo: IssuePhoto | undefined
  readonly number: number | undefined
  readonly marked: boolean
}

const CandidateTile = memo(function CandidateTile(props: CandidateTileProps) {
  const { desk, candidate, photo, number, marked } = props
  const { image_url, thumb, page_url, title } = candidate
  const downloaded = usePictureAddress(photo?.path)
  return (
    <Tile
      mark={tileMarks.candidate(image_url)}
      marked={marked}
      included={number !== undefined}
      shape="square"
      picture={<TilePicture src={downloaded ?? thumb} word="사진" />}
      number={number}
      action={
        photo && number !== undefined ? (
          <LeaveOut desk={desk} path={photo.path} />
        ) : (
          <TakeCandidate desk={desk} candidate={candidate} />
        )
      }
    >
      {photo ? (
        <SourceLine desk={desk} photo={photo} />
      ) : (
        <p className={styles.facts} title={page_url || title}>
          {sourceText(candidate) || '출처 없음'}
        </p>
      )}
    </Tile>
  )
})

function TakeCandidate({ desk, candidate }: Pick<CandidateTileProps, 'desk' | 'candidate'>) {
  const { context } = useOfficeRoom()
  const state = useStore(desk.side, ({ fetching }) => fetching[candidate.image_url])
  const take = () => void addCandidate(context, desk, candidate)
  if (state === 'loading') return <TileAction text="받는 중…" title="이 사진을 받고 있어요" disabled onClick={take} />
  return state === 'failed' ? (
    <TileAction text="못 받음 · 다시" title="이 사이트가 받기를 막았어요 — 다시 해 볼 수 있어요" onClick={take} />
  ) : (
    <TileAction text="＋ 넣기" title="이 사진 넣기 — 누르면 받아 와요" onClick={take} />
  )
}
