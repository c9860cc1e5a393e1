import { TtsKeyRows } from '../../api-keys/speech-key-rows.tsx'
import type { SavedSpeechKeys, SpeechKeyId } from '../../api-keys/speech-keys.ts'
import { HintRow, NoteBox } from '../../kit/notices/note-box.tsx'
import styles from './prep-section.module.css'

interface DeskLabels {
  readonly short: string
  readonly long: string
}

const films: DeskLabels = { short: '영드', long: '영화·드라마 쇼츠' }

const deskLabels: Readonly<Record<string, DeskLabels>> = {
  zorrow: films,
  quenna: films,
  merrit: { short: '자막형 쇼츠', long: '자막형 쇼츠' },
  vadivuv: { short: '예능', long: '예능 쇼츠' },
  issuepd: { short: '인물이슈', long: '인물이슈 쇼츠' },
  shoppd: { short: '쇼핑', long: '쇼핑 쇼츠' },
  shoppd2: { short: '쇼핑', long: '기사 틀 쇼핑 쇼츠' },
}

interface PrepSectionProps {
  readonly member: string
  readonly savedKeys: SavedSpeechKeys
  readonly onSaved: (id: SpeechKeyId, saved: boolean) => void
  readonly onOpenClass: () => void
}

export function PrepSection({ member, savedKeys, onSaved, onOpenClass }: PrepSectionProps) {
  const { short, long } = deskLabels[member] ?? { short: '', long: '쇼츠' }
  return (
    <div className={styles.section}>
      <NoteBox
        big={true}
        title={`📝 ${short ? `${short} ` : ''}제작 — API 키 등록 없이 무료`}
        note={
          <>
            {long}는 <b>추가 비용 없이</b> 만들 수 있어요. 대본·분석·목소리까지 회사가 내드리니, 키 등록 없이 그냥
            제작하세요.
          </>
        }
      />
      <NoteBox
        title="🔊 TTS(AI 목소리) 추가"
        note={
          <>
            더 다양한 유료 목소리를 쓰려면 <b>그 서비스의 API 키</b>를 등록해요(선택). 여기 넣은 키는 녹음실·다른 담당자
            화면에서도 그대로 쓰여요.
          </>
        }
      >
        <div className={styles.keys}>
          <TtsKeyRows savedKeys={savedKeys} onSaved={onSaved} startIndex={1} />
        </div>
      </NoteBox>
      <HintRow
        text="등록 방법을 모르겠으면 TLW클래스에서 동영상으로 보세요."
        label="▶ TLW클래스 가이드 보기"
        onClick={onOpenClass}
      />
    </div>
  )
}
