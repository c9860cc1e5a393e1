/*
 * Shows the library's films grouped by folder in one long list, with the buttons to add, relink,
 * delete and stop. The films come from the caller, are grouped into folders and then flattened
 * into rows according to which folders are folded. Two other sources are laid over this: the
 * window's shared batch status, which blocks new takings while busy, and the runner's progress
 * news, which gives single films a percentage. Deleting ends with a reload, because the list
 * itself belongs to the caller.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import type { ListedLibraryVideo } from '../../common/search/library-video.ts'
import { Button } from '../kit/button.tsx'
import { classNames } from '../kit/class-names.ts'
import { DropZone } from '../kit/fields/drop-zone.tsx'
import { Icon, iconPaths } from '../kit/icon.tsx'
import { LiveLine } from '../kit/live-line.tsx'
import { LongList } from '../kit/long-list.tsx'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { openPath } from '../kit/service/open-path.ts'
import { wholePercent } from '../kit/texts/whole-percent.ts'
import { useStore } from '../kit/use-store.ts'
import { type FilmFolder, filmFolders, filmListRows } from './film-folders.ts'
import { sourceIndexStatus, stopIndexBatch } from './index-batch.ts'
import styles from './library-file-list.module.css'
import { busyText, countedFilms, type LibraryWords } from './library-words.ts'
import { takeDropped, takeMovedFilm, takePickedFiles, takePickedFolder } from './take-in-films.ts'
import { TakingNotice } from './taking-notice.tsx'
import type { LibraryFilms } from './use-library-films.ts'
import { useTaking } from './use-taking.ts'

interface LibraryFileListProps {
  readonly library: LibraryFilms
  readonly words: LibraryWords
}

/**
 * In pixels, and shared by the box and the list inside it, so folder and film rows have to be
 * drawn equally high: ten rows make a box of 560.
 */
const rowHeight = 56

/** The user's original films: what is there, what is being taken in, and what has gone missing. */
export function LibraryFileList({ library, words }: LibraryFileListProps) {
  const { films, reload } = library
  const desktop = useDesktop()
  const status = useStore(sourceIndexStatus)
  const prepared = usePicturePercents()
  const [message, act] = useTaking()
  // Holds folder paths, not folder objects, so a fold survives a reload that builds new objects.
  // Folders not named here are open, which is how new ones begin.
  const [folded, setFolded] = useState<ReadonlySet<string>>(new Set())
  // Grouping and flattening are remembered apart: a fold changes `folded` alone, so the folders
  // are not built again. Films that are not read yet count as none here, while the `films?.length
  // === 0` test below keeps the text for an empty library away until a list is there.
  const folders = useMemo(() => filmFolders(films ?? []), [films])
  const rows = useMemo(() => filmListRows(folders, folded), [folders, folded])
  const { work, plus } = words

  // The reload waits for the deletion; begun earlier, it could still bring back the film that is
  // going.
  const remove = async ({ local_video_id }: ListedLibraryVideo) => {
    await act(desktop.searchDeleteLocalVideo(local_video_id))
    reload()
  }
  // Builds a new set instead of changing the old one, since React and the `rows` memo compare by
  // identity and would not notice a change within. With a and b folded, toggling a leaves b, and
  // toggling it once more gives b and a.
  const toggle = (path: string) =>
    setFolded((now) => (now.has(path) ? new Set([...now].filter((other) => other !== path)) : new Set([...now, path])))

  return (
    <DropZone
      className={styles.list}
      disabled={status.busy}
      whileOver={<p className={styles.over}>여기에 놓으면 파일·폴더 분석을 시작해요</p>}
      onPaths={(paths) =>
        void act(takeDropped(desktop, paths), `끌어 놓은 항목에서 ${work}할 영상/오디오를 찾지 못했습니다.`)
      }
    >
      <header className={styles.head}>
        <h3 className={styles.title}>{countedFilms('분석 끝난 원본', '개', library)}</h3>
        <Button
          look="tiny"
          disabled={status.busy}
          onClick={() =>
            void act(takePickedFolder(desktop), `선택한 폴더에서 ${work}할 영상/오디오를 찾지 못했습니다.`)
          }
        >
          {`${plus} 폴더 추가`}
        </Button>
        <Button look="tiny" disabled={status.busy} onClick={() => void act(takePickedFiles(desktop))}>
          {`${plus} 파일 추가`}
        </Button>
      </header>
      {status.busy && (
        <div className={styles.busy}>
          <LiveLine>{busyText(status, words)}</LiveLine>
          <Button look="tiny" title="남은 원본은 나중에 다시 맡길 수 있어요" onClick={() => stopIndexBatch(desktop)}>
            중단
          </Button>
        </div>
      )}
      <TakingNotice message={message} notes={status.notes} words={words} mark="오류: " />
      {films?.length === 0 && <EmptyText words={words} />}
      {rows.length > 0 && (
        <div className={styles.rows} style={{ height: rows.length * rowHeight }}>
          <LongList
            items={rows}
            rowHeight={rowHeight}
            keyOf={(row) => (row.kind === 'folder' ? row.folder.path : row.film.local_video_id)}
          >
            {(row) =>
              row.kind === 'folder' ? (
                <FolderLine
                  folder={row.folder}
                  isFolded={row.isFolded}
                  onToggle={() => toggle(row.folder.path)}
                  onOpen={() => void openPath(desktop, row.folder.path)}
                />
              ) : (
                <FilmLine film={row.film} picturePercent={prepared.get(row.film.local_video_id)}>
                  {row.film.file_missing && (
                    <Button
                      look="tiny"
                      disabled={status.busy}
                      onClick={() => void act(takeMovedFilm(desktop, row.film.local_video_id))}
                    >
                      다시 연결
                    </Button>
                  )}
                  <Button look="quiet" onClick={() => void remove(row.film)}>
                    삭제
                  </Button>
                </FilmLine>
              )
            }
          </LongList>
        </div>
      )}
    </DropZone>
  )
}

function EmptyText({ words: { work, plus } }: { readonly words: LibraryWords }) {
  // `work` also tells the two sets of words apart: '분석' belongs to the classic ones and gets the
  // plain sentence, the office words get the one with bold parts that also mentions dropping.
  if (work === '분석') {
    return (
      <p className={styles.empty}>
        {`아직 추가한 원본이 없습니다. "${plus} 파일 추가"(여러 개 가능) 또는 "${plus} 폴더 추가"로 분석을 맡기세요.`}
      </p>
    )
  }
  return (
    <p className={styles.empty}>
      아직 추가한 원본이 없어요. <b>{`${plus} 파일 추가`}</b>(여러 개 가능)·<b>{`${plus} 폴더 추가`}</b>를 누르거나,
      파일·폴더를 <b>여기로 끌어다 놓아</b> 인덱싱하세요.
    </p>
  )
}

interface FolderLineProps {
  readonly folder: FilmFolder
  readonly isFolded: boolean
  readonly onToggle: () => void
  readonly onOpen: () => void
}

/**
 * Opening and folding are two buttons side by side, as a button must not contain another. The fold
 * state lives in the list, which needs it to leave out the rows; the count is of the folder's
 * films and stays the same when folded.
 */
function FolderLine({ folder: { path, name, films }, isFolded, onToggle, onOpen }: FolderLineProps) {
  const openLabel = '탐색기에서 이 폴더 열기'
  return (
    <div className={styles.folder} title={path}>
      <button type="button" className={styles.open} title={openLabel} aria-label={openLabel} onClick={onOpen}>
        <Icon path={iconPaths.folder} size={16} />
      </button>
      <button type="button" className={styles.fold} aria-expanded={!isFolded} onClick={onToggle}>
        <span aria-hidden="true">{isFolded ? '▸' : '▾'}</span>
        <span className={styles.name}>{name}</span>
        <span className={styles.count}>{`${films.length}개`}</span>
      </button>
    </div>
  )
}

interface FilmLineProps {
  readonly film: ListedLibraryVideo
  /**
   * Undefined until the runner has sent news of this film while the list is on screen.
   */
  readonly picturePercent: number | undefined
  readonly children: ReactNode
}

function FilmLine({ film, picturePercent, children }: FilmLineProps) {
  const { file_name, file_missing, status } = film
  // A missing file outranks the film's status, for the badge's class as for its text. Otherwise
  // the status itself is the class name, so a new status needs a class of that name in the
  // stylesheet.
  const look = file_missing ? 'missing' : status
  return (
    <div className={classNames(styles.film, file_missing && styles.lost)}>
      <div className={styles.words}>
        <span className={styles.name} title={film.error ?? film.file_path}>
          {file_name}
        </span>
        <span className={styles.note}>{filmNote(film, picturePercent)}</span>
      </div>
      <span className={classNames(styles.badge, styles[look])}>
        {file_missing ? '파일 없음' : status === 'indexing' ? '준비 중' : status}
      </span>
      {children}
    </div>
  )
}

/**
 * The cases go from most to least urgent: a missing file hides everything else, and a percentage
 * is given only while the status is 'indexing'. A film with 120 chunks at 40 percent reads "120청크
 * · 화면 인덱스 준비 중 40%".
 */
function filmNote({ file_missing, status, chunks }: ListedLibraryVideo, picturePercent: number | undefined): string {
  if (file_missing) return '⚠ 파일을 찾을 수 없음 · 위치가 바뀌었나요?'
  if (status !== 'indexing') return `${chunks}청크 · ${status}`
  // Compared with undefined rather than tested for truth, so that a real 0 reads " 0%" and not
  // "…".
  const percent = picturePercent === undefined ? '…' : ` ${wholePercent(picturePercent)}%`
  return `${chunks}청크 · 화면 인덱스 준비 중${percent}`
}

/**
 * What follows this prefix in a job's name is the film's id: 'visual_prewarm:abc' gives 'abc', the
 * key under which the list looks up `local_video_id`.
 */
const pictureJob = 'visual_prewarm:'

/** How far the picture index of each film is that is being prepared. */
function usePicturePercents(): ReadonlyMap<string, number> {
  const desktop = useDesktop()
  const [percents, setPercents] = useState<ReadonlyMap<string, number>>(new Map())
  useEffect(
    () =>
      desktop.onProgress(({ job_id, percent }) => {
        // Progress of other jobs arrives through the same channel, the films of a batch among
        // them, and must not end up in this map.
        if (!job_id.startsWith(pictureJob)) return
        // A later entry replaces an earlier one with the same key, so 10 followed by 25 leaves 25.
        // Finished films stay in the map, which does no harm: their percentage is not read once
        // the status has changed.
        setPercents((now) => new Map([...now, [job_id.slice(pictureJob.length), percent]]))
      }),
    [desktop],
  )
  return percents
}
