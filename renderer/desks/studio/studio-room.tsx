import { PersonaCard } from '../../office/desk/persona-card.tsx'
import { useOfficeRoom } from '../../office/shell/office-room.ts'
import { DeskLayout } from '../../office/workspace-layout.tsx'
import { processingSignals } from '../../production/progress/figure-signals.ts'
import { studioPersonaFace } from '../../staff-pictures/persona-images.ts'
import { studioPersonaPoses } from '../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../staff-pictures/standing-figure.tsx'
import { RecordingStudio } from './recording-studio.tsx'
import styles from './studio-room.module.css'

const name = 'Calvey 음향감독'
const studioStatusLines = {
  idle: '여기저기 흩어진 AI 목소리들, 여기 한 곳에 모아 뒀어요 — 창 옮겨 다닐 것 없이 골라 쓰세요.',
}
const studioOutputChips = { label: '나오는 것', chips: ['🔊 음성 파일', '📄 자막 파일'] }

/** The studio's place in the office. It has a sound director and no desk. */
export default function StudioRoom() {
  const { openClassDesk } = useOfficeRoom()
  return (
    <DeskLayout
      sidePanel={
        <div className={styles.figure}>
          <StandingFigure
            name={name}
            images={studioPersonaPoses}
            lines={studioStatusLines}
            style={studioOutputChips}
            signals={processingSignals(false)}
          />
        </div>
      }
    >
      <PersonaCard
        face={studioPersonaFace}
        title="녹음실"
        tag={`담당 · ${name}`}
        quote="대표님, 목소리는 제가 맡을게요."
        zoomName={name}
        zoomLine={'"목소리는 제가 맡을게요."'}
        facePosition="center 18%"
      />
      <RecordingStudio onGoClass={openClassDesk} />
    </DeskLayout>
  )
}
