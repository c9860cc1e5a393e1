import { TextInput } from '../../kit/classic/form.tsx'
import { DropZone } from '../../kit/fields/drop-zone.tsx'
import { Icon } from '../../kit/icon.tsx'
import { useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import styles from './clip-drop-zone.module.css'
import { linkPlace } from './clip-search.ts'
import { searchIcons } from './search-theme.ts'
import { SearchButton } from './search-widgets.tsx'

/** Takes the clip whose original is wanted: a file, or an address. */
export function ClipDropZone({ onClip }: { readonly onClip: (clip: string, kind: 'file' | 'url') => void }) {
  const desktop = useDesktop()
  const { text: address, type: setAddress } = useUnfinishedText(linkPlace.desk, linkPlace.field)
  const link = address.trim()
  const pick = async () => {
    const file = await desktop.searchPickMediaFile()
    if (file) onClip(file, 'file')
  }
  const searchLink = () => {
    if (!link) return
    setAddress(link)
    onClip(link, 'url')
  }
  return (
    <div className={styles.zone}>
      <DropZone
        onPaths={([file]) => {
          if (file) onClip(file, 'file')
        }}
      >
        <button type="button" className={styles.drop} onClick={() => void pick()}>
          <Icon path={searchIcons.upload} size={32} />
          <strong>클립을 여기에 끌어다 놓으세요</strong>
          <span className={styles.note}>또는 클릭해서 파일 선택 · 쇼츠·편집 클립 (MP4, MOV, 음원) 지원</span>
        </button>
      </DropZone>
      <p className={styles.or}>또는 YouTube URL로</p>
      <form
        className={styles.link}
        onSubmit={(event) => {
          event.preventDefault()
          searchLink()
        }}
      >
        <TextInput
          value={address}
          onChange={setAddress}
          prefix={<Icon path={searchIcons.link} size={16} />}
          placeholder="https://www.youtube.com/shorts/…"
          label="YouTube URL"
        />
        <SearchButton kind="accent" icon={searchIcons.search} type="submit" disabled={!link}>
          찾기
        </SearchButton>
      </form>
    </div>
  )
}
