import { useId, useState } from 'react'
import { pathBaseName } from '../../../../common/path-parts.ts'
import { Button } from '../../../kit/button.tsx'
import { DialogHead } from '../../../kit/dialogs/dialog-head.tsx'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import { showToast } from '../../../kit/notices/toast.tsx'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { readableFailure } from '../../../longform/delivery/readable-failure.ts'
import { ColorField } from '../../../style-editor/controls/color-field.tsx'
import { StyleSection } from '../../../style-editor/controls/style-section.tsx'
import { StyleSlider } from '../../../style-editor/controls/style-slider.tsx'
import { usePicture } from '../../../style-editor/use-picture.ts'
import { parseVoiceKey, voiceKey } from '../../../voice/catalogue/voice-key.ts'
import { VoiceChip } from '../../../voice/voice-chip.tsx'
import { VoicePickerDialog } from '../../../voice/voice-picker-dialog.tsx'
import { FishAudioKeyForm } from './fish-audio-key.tsx'
import { type ReviewRenderStyle, reviewRenderStyleDefaults } from './render-style.ts'
import { dialChange, dialValue, type ReviewDial, reviewDials } from './review-dials.ts'
import type { ReviewKeys } from './review-keys.ts'
import { reviewTtsSpeed, reviewVoiceId } from './review-settings.ts'
import styles from './review-style-dialog.module.css'
import type { ReviewVoice } from './review-voice.ts'

interface ReviewStyleDialogProps {
  readonly style: ReviewRenderStyle
  readonly onChange: (changes: Partial<ReviewRenderStyle>) => void
  readonly voice: ReviewVoice
  readonly keys: ReviewKeys
  readonly onClose: () => void
}

/** How film reviews look and sound. Whatever is changed is saved. */
export function ReviewStyleDialog({ style, onChange, voice, keys, onClose }: ReviewStyleDialogProps) {
  const id = useId()
  const sliders = (dials: readonly ReviewDial[]) =>
    dials.map((dial) => {
      const value = dialValue(dial, style)
      return (
        <StyleSlider
          key={dial.field}
          label={dial.label}
          min={dial.min}
          max={dial.max}
          value={value}
          readout={`${Math.round(value)}${dial.unit}`}
          onChange={(next) => onChange(dialChange(dial, next))}
          {...(dial.mark && {
            mark: dialValue(dial, reviewRenderStyleDefaults),
            markLabel: dial.mark,
            onMark: () => onChange({ [dial.field]: reviewRenderStyleDefaults[dial.field] }),
          })}
        />
      )
    })
  return (
    <ModalLayer labelledBy={id} className={styles.dialog} onClose={onClose}>
      <DialogHead id={id} title="🎨 스타일" onClose={onClose}>
        <span className={styles.hint}>16:9 가로 · 바꾸는 대로 저장돼요</span>
      </DialogHead>
      <div className={styles.columns}>
        <div className={styles.sections}>
          <StyleSection tone="#7C9CFF" title="🖥 화면" hint="16:9 가로 · 나레이션 구간만">
            <p className={styles.hint}>
              나레이션이 깔리는 구간만 화면을 키워 원본에 박힌 자막을 프레임 밖으로 밀어요. 대사 씬은 그대로 둡니다.
            </p>
            {sliders(reviewDials.picture)}
          </StyleSection>
          <StyleSection tone="#F0913A" title="🔊 소리" hint="원음과 나레이션의 균형">
            {sliders(reviewDials.sound)}
          </StyleSection>
          <StyleSection tone="#3DE07A" title="💬 자막" hint="나레이션 줄이 화면 아래에 깔려요">
            {sliders(reviewDials.subtitles)}
            <ColorField label="바 색" value={style.subBgColor} onChange={(subBgColor) => onChange({ subBgColor })} />
            {sliders(reviewDials.bar)}
          </StyleSection>
          <StyleSection tone="#F0C674" title="🏷 로고" hint="아직 제작에 안 들어가요 — 자리만 잡는 중">
            <LogoRow path={style.logoPath} onPath={(logoPath) => onChange({ logoPath })} />
            {sliders(reviewDials.logo)}
          </StyleSection>
          <StyleSection tone="#B48CFF" title="📺 채널명" hint="영상 앞 5초 인트로로 떠요">
            <input
              className={styles.name}
              aria-label="채널명"
              value={style.channelName}
              placeholder="비우면 인트로 없음"
              onChange={(event) => onChange({ channelName: event.target.value })}
            />
          </StyleSection>
          <StyleSection tone="#FF8BA7" title="🎙 나레이션" hint="이 목소리로 녹음돼요">
            <Narration voice={voice} keys={keys} />
          </StyleSection>
        </div>
        <Preview style={style} />
      </div>
    </ModalLayer>
  )
}

function LogoRow({ path, onPath }: { readonly path: string; readonly onPath: (path: string) => void }) {
  const desktop = useDesktop()
  const pick = async () => {
    try {
      const picked = await desktop.stylePickImage()
      if (!picked) return
      const prepared = await desktop.stylePrepareImage({ path: picked })
      if (prepared.path) onPath(prepared.path)
      else showToast({ kind: 'error', text: '로고로 쓸 수 없는 그림이에요 — 다른 그림을 골라 주세요.' })
    } catch (failure) {
      showToast({ kind: 'error', text: `로고를 넣지 못했어요 — ${readableFailure(failure)}` })
    }
  }
  return (
    <div className={styles.row}>
      <span className={styles.file} title={path}>
        {path ? pathBaseName(path) : '고른 로고가 없어요'}
      </span>
      <Button look="tiny" onClick={() => void pick()}>
        {path ? '바꾸기' : '고르기'}
      </Button>
      {path && (
        <Button look="tiny" onClick={() => onPath('')}>
          빼기
        </Button>
      )}
    </div>
  )
}

function Narration({ voice: { catalog, row }, keys }: Pick<ReviewStyleDialogProps, 'voice' | 'keys'>) {
  const [isPicking, setIsPicking] = useState(false)
  const value = row ? voiceKey(row.provider, row.id) : ''
  return (
    <>
      {keys.isLoaded &&
        (keys.fishAudio ? (
          <p className={styles.row}>
            <b className={styles.good}>✓ 키 등록됨</b>
            <span className={styles.file}>나레이션은 대표님 계정으로 만들어져요</span>
            <Button look="tiny" onClick={keys.replaceFishAudio}>
              바꾸기
            </Button>
          </p>
        ) : (
          <div className={styles.missing}>
            <b>목소리 API 키를 넣어 주세요</b>
            <p>
              롱폼은 나레이션이 길어서 <b>대표님 계정으로</b> 만들어요 — 쇼츠는 회사가 냅니다.
            </p>
            <FishAudioKeyForm />
          </div>
        ))}
      {catalog.loaded ? (
        <VoiceChip
          providers={catalog.providers}
          value={value}
          defaultProvider={null}
          speed={reviewTtsSpeed}
          onOpen={() => setIsPicking(true)}
        />
      ) : (
        <p className={styles.hint}>목소리 목록 불러오는 중…</p>
      )}
      {isPicking && (
        <VoicePickerDialog
          providers={catalog.providers}
          value={value}
          speed={reviewTtsSpeed}
          title="Teodin 나레이터 목소리"
          onPick={(key) => {
            const picked = parseVoiceKey(key)
            if (picked) reviewVoiceId.set(picked.voice)
          }}
          onClose={() => setIsPicking(false)}
        />
      )}
    </>
  )
}

const narrowestBar = 12
const faintestBar = 0.15
/** The logo's size is a share of the picture's height. */
const logoWidth = 2.6

function Preview({ style }: { readonly style: ReviewRenderStyle }) {
  const { channelName, logoPath, logoBottom, logoSize, subBgColor, subBgAlpha, subBgWidth } = style
  const { url } = usePicture(logoPath || null)
  return (
    <aside className={styles.preview}>
      <h4>미리보기</h4>
      <div className={styles.frame}>
        {channelName.trim() && <span className={styles.channel}>{channelName}</span>}
        <span className={styles.film}>영상</span>
        <span className={styles.subtitle} style={{ minWidth: `${Math.max(narrowestBar, subBgWidth * 100)}%` }}>
          <i style={{ background: subBgColor, opacity: Math.max(faintestBar, subBgAlpha) }} />
          <span>나레이션 자막</span>
        </span>
        {logoPath && (
          <span className={styles.logo} style={{ bottom: `${logoBottom}%`, width: `${logoSize * logoWidth}%` }}>
            {url ? <img src={url} alt="로고" /> : '로고'}
          </span>
        )}
      </div>
      <p className={styles.hint}>실제 문구는 대본이 나온 뒤에 채워져요 — 여기선 자리만 봅니다.</p>
    </aside>
  )
}
