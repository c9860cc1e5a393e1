/*
 * Lets the user pick one original from the archive. It follows the library through useLibrary,
 * keeps the typed filter as its own state, and turns the files whose names contain that filter
 * into rows for LibraryDialog. A click hands the file's id, name and path to onPick. Because the
 * library is followed while the picker is open, rows can appear or change without the user doing
 * anything.
 */
import { type ReactNode, useState } from 'react'
import type { ListedLibraryVideo } from '../../../common/search/library-video.ts'
import { archiveManager } from '../../../common/staff/desk-roles.ts'
import type { MemberId } from '../../../common/staff/member-ids.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import type { LibraryPick } from '../../office/state/member-state.ts'
import { LibraryDialog, type LibraryRow } from './library-dialog.tsx'
import { filterText, useLibrary } from './use-library.ts'

interface LibraryFilePickerProps {
  /** The picker stays open; whoever shows it closes it. */
  readonly onPick: (choice: LibraryPick) => void
  readonly onClose: () => void
  /** Who asks for the file; without them the archive manager shows what he has. */
  readonly member?: MemberId
  readonly title?: string
  readonly notice?: ReactNode
  readonly onGoToWarehouse?: (() => void) | undefined
}

/** Picks one file out of the originals that the archive keeps. */
export function LibraryFilePicker(props: LibraryFilePickerProps) {
  const { member, title = '원본으로 쓸 파일 고르기', notice, onPick, onClose, onGoToWarehouse } = props
  const library = useLibrary()
  const [filter, setFilter] = useState('')
  // Serves both as the search text and as the identity of the list: ' TIDE' and 'tide' both give
  // 'tide', so a stray space doesn't send the list back to its top.
  const wanted = filterText(filter)
  // Empty while loading or after a failure too; the dialog then tells the status instead of
  // emptyText.
  const videos = library.status === 'listed' ? library.videos : []
  return (
    <LibraryDialog
      host={staffById(member ?? archiveManager)}
      {...(member ? { hostLabel: '담당자' } : { hostLabel: 'Nolwen 팀장', hostTip: 'Nolwen 팀장 라이브러리' })}
      title={title}
      notice={notice}
      handOver={onGoToWarehouse ? { text: '찾는 원본이 안 보이시나요?', onGo: onGoToWarehouse } : null}
      filter={filter}
      onFilter={setFilter}
      filterHint="파일 이름 찾기"
      library={library}
      rows={videos.filter((video) => video.file_name.toLowerCase().includes(wanted)).map(fileRow(onPick))}
      listed={wanted}
      emptyText={
        wanted
          ? '검색과 일치하는 파일이 없어요.'
          : '분석해 둔 파일이 없어요 — Nolwen 팀장 화면에서 파일·폴더를 먼저 넣어 분석을 맡겨 주세요.'
      }
      onClose={onClose}
    />
  )
}

const fileRow =
  (onPick: LibraryFilePickerProps['onPick']) =>
  (video: ListedLibraryVideo): LibraryRow => {
    const { local_video_id: video_id, file_name, file_path, file_missing: disabled } = video
    return {
      key: video_id,
      icon: '🎞️',
      title: file_name,
      note: fileStatus(video),
      tip: disabled ? '파일이 원래 자리에 없어요 (이동·삭제됨)' : file_path,
      disabled,
      onClick: () => onPick({ video_id, file_name, file_path }),
    }
  }

/**
 * A missing file is reported first, even if it was analysed, because its row is disabled. A file
 * without indexed_at can still be chosen.
 */
function fileStatus({ file_missing, indexed_at, chunks }: ListedLibraryVideo): string {
  if (file_missing) return '파일 없음 (이동·삭제됨)'
  return indexed_at ? `분석 끝남 · 지문 ${chunks}개` : '분석 전 (골라도 돼요 — 대조 때 지문을 만들어요)'
}
