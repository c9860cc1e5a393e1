/*
 * Shows the lessons of one teacher as cards by section, with a row of buttons to change teachers
 * and a player over the window for the open lesson. The chosen teacher and the place of the open
 * lesson are the only state here; sections, neighbours and the lesson itself are worked out from
 * them and the curriculum on each render. A card sets the place, the player moves it to a
 * neighbour or clears it, and a change of teacher clears it too. With no curriculum at hand,
 * classSections supplies the built-in lessons.
 */
import { useCallback, useState } from 'react'
import { isMemberId, type MemberId } from '../../../../common/staff/member-ids.ts'
import { entryOnTab } from '../../../../common/staff/staff-entry.ts'
import { staffById } from '../../../../common/staff/staff-roster.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { useLoaded } from '../../../kit/service/use-loaded.ts'
import { accentStyle } from '../../../kit/team-accents.ts'
import { renderBoldMarkup } from '../../../kit/texts/bold-markup.tsx'
import type { DeskViewModel } from '../../../office/desk/desk-view-model.ts'
import { ZoomablePhoto } from '../../../office/desk/zoomable-photo.tsx'
import { useOfficeRoom } from '../../../office/shell/office-room.ts'
import { memberFace } from '../../../staff-pictures/persona-images.ts'
import { builtinCurriculum } from './builtin-curriculum.ts'
import styles from './class-desk.module.css'
import { LessonCard } from './lesson-card.tsx'
import { LessonPlayer } from './lesson-player.tsx'
import { classSections, type LessonPlace, lessonsBeside } from './lesson-view.ts'

/**
 * The buttons follow the order of the keys in builtinCurriculum, and only its members can get one.
 * The filter also narrows the plain strings from Object.keys to MemberId.
 */
const teachers = Object.keys(builtinCurriculum).filter(isMemberId)

/** A member as a teacher, and the way to the others: not each of them has a place in the sidebar. */
export default function ClassDesk({ desk }: { readonly desk: DeskViewModel }) {
  const desktop = useDesktop()
  const { department } = useOfficeRoom()
  const curriculum = useLoaded(() => desktop.eduCurriculum(), 'lessons')
  // The desk's member only sets the first teacher; after that the buttons alone change it.
  const [teacher, setTeacher] = useState(desk.member)
  // Holds indexes, not the lesson, so the player shows what stands at that place in the current
  // sections.
  const [open, setOpen] = useState<LessonPlace | null>(null)
  const close = useCallback(() => setOpen(null), [])

  const entryOf = (member: MemberId) => entryOnTab(staffById(member), department.copy, department.screens)
  // The desk's member may be no known MemberId. Then there is no roster entry to look up and the
  // persona of the desk is shown.
  const teaching = isMemberId(teacher) ? entryOf(teacher) : desk.persona
  const sections = classSections(curriculum, teacher)
  // The chosen teacher stays in the row even without lessons, the others need at least one
  // section. If only hadric has a published guide and is chosen, one name is left and the row
  // isn't drawn.
  const others = teachers.filter((member) => member === teacher || classSections(curriculum, member).length > 0)
  // A place can point past the end when the sections change under an open player. The lookups then
  // give undefined and no player is drawn.
  const openSection = open && sections[open.section]
  const openLesson = open && openSection?.lessons[open.lesson]
  // Steps run across sections: in the built-in key course, whose first section has two lessons,
  // section 0, lesson 1 has section 0, lesson 0 before it and section 1, lesson 0 after it.
  const { previous, next } = open ? lessonsBeside(sections, open) : { previous: null, next: null }
  // The intro comes from the built-in course even when the lessons are published ones; members
  // without such a course get none.
  const intro = isMemberId(teacher) && builtinCurriculum[teacher]?.intro
  const face = memberFace(teacher)
  return (
    <div className={styles.desk} style={accentStyle(teaching.accent, teaching.accentText)}>
      {others.length > 1 && (
        <nav className={styles.teachers} aria-label="강의 고르기">
          {others.map((member) => {
            const { feat } = entryOf(member)
            return (
              <button
                key={member}
                type="button"
                className={styles.teacher}
                aria-pressed={member === teacher}
                onClick={() => {
                  setTeacher(member)
                  // The open place counts within the old teacher's sections. Kept, it would show
                  // whichever lesson of the new teacher has the same indexes.
                  close()
                }}
              >
                {feat}
              </button>
            )
          })}
        </nav>
      )}
      <header className={styles.header}>
        {face && (
          <ZoomablePhoto
            className={styles.face}
            src={face}
            alt={teaching.name}
            caption={teaching.name}
            captionRest={teaching.feat}
          >
            <img src={face} alt="" draggable={false} />
          </ZoomablePhoto>
        )}
        <div className={styles.words}>
          <div className={styles.line}>
            <h1 className={styles.title}>{teaching.feat}</h1>
            <span className={styles.chip}>{`담당 · ${teaching.name}`}</span>
          </div>
          {intro && <p className={styles.intro}>{renderBoldMarkup(intro)}</p>}
        </div>
      </header>
      {sections.map(({ title, lessons }, section) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two sections may have one title
        <section key={section} aria-label={title}>
          <div className={styles.head}>
            <h2 className={styles.name}>{title}</h2>
            <span className={styles.count}>{`${lessons.length}강`}</span>
            <span className={styles.rule} />
          </div>
          <div className={styles.cards}>
            {lessons.map((view, lesson) => (
              <LessonCard key={view.key} lesson={view} onOpen={() => setOpen({ section, lesson })} />
            ))}
          </div>
        </section>
      ))}
      {open && openSection && openLesson && (
        <LessonPlayer
          lesson={openLesson}
          place={`${openSection.title} · ${open.lesson + 1}강`}
          onPrevious={previous && (() => setOpen(previous))}
          onNext={next && (() => setOpen(next))}
          onClose={close}
        />
      )}
    </div>
  )
}
