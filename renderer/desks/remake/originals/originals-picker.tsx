import { useMemo, useState } from 'react'
import { withObjectParticle } from '../../../../common/korean-particles.ts'
import { staffById } from '../../../../common/staff/staff-roster.ts'
import type { OriginalWork } from '../../../office/state/member-state.ts'
import { LibraryDialog, type LibraryRow } from '../../../production/library-picker/library-dialog.tsx'
import { filterText, useLibrary } from '../../../production/library-picker/use-library.ts'
import { countTreeWorks, type LibraryFolderNode, libraryFolderTree, wayToFolder } from './library-folders.ts'
import { groupSeries, type LibraryWork, nameFound, originalWork, worksPerFile } from './library-works.ts'
import styles from './originals-picker.module.css'

interface OriginalPickerProps {
  /** Gets the work with the files that are still there. The picker stays open; whoever shows it closes it. */
  readonly onPick: (work: OriginalWork) => void
  readonly onClose: () => void
  readonly onGoToWarehouse?: (() => void) | undefined
  /** Whose desk asks. */
  readonly faceId?: string
  /** What is to be chosen. */
  readonly workWord?: string
  /** Each episode by itself in place of whole series. */
  readonly perFile?: boolean
}

/** Picks the film, series or broadcast in which a remake finds its scenes. */
export function OriginalPicker(props: OriginalPickerProps) {
  const { onPick, onClose, onGoToWarehouse, faceId = '', workWord = '영화', perFile = false } = props
  const library = useLibrary()
  const [search, setSearch] = useState('')
  const [openPath, setOpenPath] = useState<string | null>(null)
  const works = useMemo(() => {
    const videos = library.status === 'listed' ? library.videos : []
    return perFile ? worksPerFile(videos) : groupSeries(videos)
  }, [library, perFile])
  const top = useMemo(() => libraryFolderTree(works), [works])
  const way = wayToFolder(top, openPath)
  const folder = way.at(-1) ?? top
  const wanted = filterText(search)
  const rows = wanted
    ? works.flatMap((work) => foundRow(work, wanted, onPick))
    : [...folder.folders.map(folderRow(setOpenPath)), ...folder.works.map(workRow(onPick))]
  return (
    <LibraryDialog
      host={staffById(faceId) ?? staffById('zorrow')}
      hostLabel="담당자"
      title={`편집할 ${withObjectParticle(workWord)} 고르세요`}
      notice={
        <>
          영상을 먼저 <strong>Nolwen 팀장</strong>에게 <strong>분석 및 저장</strong>을 하셔야 여기에 보입니다.
        </>
      }
      handOver={onGoToWarehouse ? { text: '찾는 작품이 안 보이시나요?', onGo: onGoToWarehouse } : null}
      filter={search}
      onFilter={setSearch}
      filterHint="작품 이름 찾기"
      place={!wanted && way.length > 1 && <FolderPath way={way} onOpen={setOpenPath} />}
      library={library}
      rows={rows}
      listed={wanted || folder.path}
      emptyText={
        wanted
          ? '검색과 일치하는 작품이 없어요 — 아직 안 맡기셨다면 아래 버튼으로 맡겨 주세요.'
          : '아직 맡긴 원본이 없어요 — Nolwen 팀장한테 원본을 맡기면 여기 나옵니다.'
      }
      onClose={onClose}
    />
  )
}

interface FolderPathProps {
  readonly way: readonly LibraryFolderNode[]
  readonly onOpen: (path: string) => void
}

function FolderPath({ way, onOpen }: FolderPathProps) {
  return (
    <nav className={styles.way} aria-label="폴더">
      {way.map(({ name, path }, index) => (
        <button
          key={path}
          type="button"
          className={styles.crumb}
          disabled={index === way.length - 1}
          onClick={() => onOpen(path)}
        >
          {name || '창고'}
        </button>
      ))}
    </nav>
  )
}

const folderRow =
  (onOpen: (path: string) => void) =>
  (folder: LibraryFolderNode): LibraryRow => ({
    key: folder.path,
    icon: '📁',
    title: folder.name,
    count: `${countTreeWorks(folder)}개`,
    onClick: () => onOpen(folder.path),
  })

const workRow =
  (onPick: OriginalPickerProps['onPick']) =>
  (work: LibraryWork): LibraryRow => {
    const { title, files } = work
    const usable = originalWork(work)
    const isSeries = files.length > 1
    const disabled = usable.fileCount === 0
    return {
      // Two works can have one title, but not one file.
      key: files[0]?.local_video_id ?? title,
      icon: isSeries ? '📺' : '🎬',
      title: isSeries ? `${title} · ${files.length}편` : title,
      note: disabled ? '파일 없음 (이동·삭제됨)' : isSeries ? scenesFrom(usable) : analysisState(work),
      tip: disabled ? '파일이 원래 자리에 없어요 (이동·삭제됨)' : files.map(({ file_name }) => file_name).join('\n'),
      disabled,
      onClick: () => onPick(usable),
    }
  }

/** None when the work isn't meant. */
function foundRow(work: LibraryWork, wanted: string, onPick: OriginalPickerProps['onPick']): readonly LibraryRow[] {
  const name = nameFound(work, wanted)
  if (name === undefined) return []
  const row = workRow(onPick)(work)
  const isInside = work.files.length > 1 && name !== work.title.normalize('NFC')
  return [isInside ? { ...row, note: `${name} · ${row.note}` } : row]
}

export const scenesFrom = ({ fileCount }: OriginalWork): string => `${fileCount}편에서 장면을 찾아요`

const analysisState = ({ files: [file] }: LibraryWork) => (file?.indexed_at ? '분석 끝남' : '분석 전 (골라도 돼요)')
