import { useEffect, useMemo, useState } from 'react'
import { hasPermission } from '../../../common/account/permissions.ts'
import { isWebLink } from '../../../common/search/web-link.ts'
import { Button } from '../../kit/button.tsx'
import { TextField } from '../../kit/fields/text-field.tsx'
import { LibraryDropZone } from '../../library/library-drop-zone.tsx'
import { countedFilms } from '../../library/library-words.ts'
import { useLibraryFilms } from '../../library/use-library-films.ts'
import { DeskHeader } from '../../office/desk/desk-header.tsx'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { ResumeButton } from '../../office/desk/resume-button.tsx'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { typedAt } from '../../office/state/typed-link.ts'
import { LibraryManagement } from './library-management.tsx'
import { isGenericFileTitle } from './library-match.ts'
import styles from './source-library-desk.module.css'
import { SourceTraceResult } from './source-trace-result.tsx'
import { findWork } from './trace-clip.ts'

/** The archive's desk: tells where a clip is from, and takes in the originals that the others work with. */
export default function SourceLibraryDesk({ desk }: { readonly desk: DeskViewModel }) {
  const { session, department } = useOfficeRoom()
  const library = useLibraryFilms()
  const [isManaging, setIsManaging] = useState(false)
  const hasChannels = hasPermission(session, 'app.corpus') && department.category?.archiveChannels === true
  const unnamed = useMemo(
    () => (library.films ?? []).filter(({ file_name }) => isGenericFileTitle(file_name)).length,
    [library.films],
  )
  return (
    <>
      <DeskHeader persona={desk.persona} session={session} action={<ResumeButton member={desk.member} />} />
      <div className={styles.room}>
        <div className={styles.card}>
          <section className={styles.side}>
            <h2 className={styles.title}>🔍 원본 출처 찾기</h2>
            <p className={styles.lead}>쇼츠 링크를 주시면 어느 작품 몇 화인지 찾아 드려요.</p>
            <p className={styles.note}>긴 영상은 안 돼요.</p>
            <TraceOrder desk={desk} />
            {desk.work.findPhase !== 'idle' && <SourceTraceResult work={desk.work} films={library.films} />}
            {desk.persona.reassure && <p className={styles.note}>{desk.persona.reassure}</p>}
          </section>
          <span className={styles.versus} aria-hidden="true">
            VS
          </span>
          <section className={styles.side}>
            <h2 className={styles.title}>📁 확보한 원본 분석·저장</h2>
            <p className={styles.lead}>
              원본을 확보하셨으면 넣어 주세요 — 자막·음성을 분석해서 어느 장면이 몇 분에 있는지까지 외워 둘게요.
            </p>
            <LibraryDropZone />
            <p className={styles.note}>💡 파일 이름에 작품 이름을 넣어 주세요 — 「바다일기 12화.mp4」처럼요.</p>
          </section>
        </div>
      </div>
      <div className={styles.strip}>
        <span className={styles.count}>{countedFilms('맡기신 원본', '편', library)}</span>
        {unnamed > 0 && <span className={styles.chip}>{`이름만으론 못 알아본 파일 ${unnamed}개`}</span>}
        <button
          type="button"
          className={styles.toggle}
          aria-expanded={isManaging}
          onClick={() => {
            // Films that have moved since are found out now.
            library.reload()
            setIsManaging(!isManaging)
          }}
        >
          {isManaging ? '접기 ⌃' : hasChannels ? '원본 · 채널 관리 ⌄' : '맡긴 원본 보기 ⌄'}
        </button>
      </div>
      {isManaging && <LibraryManagement library={library} hasChannels={hasChannels} />}
    </>
  )
}

function TraceOrder({ desk: { member, persona, typed, work } }: { readonly desk: DeskViewModel }) {
  const { actions, context } = useOfficeRoom()
  const { findPhase, findUrl } = work
  // A question that another desk handed over shows its link here too.
  useEffect(() => {
    if (findUrl && findPhase !== 'idle' && typedAt(member).trim() === '') actions.setTyped(findUrl)
  }, [actions, member, findPhase, findUrl])
  const link = typed.trim()
  const isFinding = findPhase === 'finding'
  const canTrace = isWebLink(link) && !isFinding
  const trace = () => {
    if (canTrace) void findWork(context, link, '')
  }
  return (
    <div className={styles.order}>
      <TextField
        value={typed}
        onChange={actions.setTyped}
        onEnter={trace}
        label="출처가 궁금한 쇼츠 링크"
        placeholder={persona.inputPh}
        isLink
      />
      <Button
        look="main"
        disabled={!canTrace}
        title={isWebLink(link) ? 'AI가 어떤 작품·몇 화인지 웹에서 역추적해요' : '유튜브 링크를 넣으면 눌러볼 수 있어요'}
        onClick={trace}
      >
        {isFinding ? '출처 찾는 중…' : '출처(원작) 찾아보기 →'}
      </Button>
    </div>
  )
}
