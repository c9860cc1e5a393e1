import { ColorField } from '../controls/color-field.tsx'
import { ToggleRow } from '../controls/on-off-dial.tsx'
import { StyleSlider } from '../controls/style-slider.tsx'
import type { StyleDesk } from '../style-desk.ts'
import { PartHead, PartNote } from './panel-part.tsx'

interface SectionProps {
  readonly desk: StyleDesk
}

function titleHint({ dressesCut, article }: StyleDesk): string {
  if (article) return '기사 틀 제목 한 줄 · 완성본 내내'
  return dressesCut ? '편집본에 바로 · 템플릿 탭에도' : '템플릿 타임라인'
}

export function TitleSection({ desk }: SectionProps) {
  const { style, change, article } = desk
  return (
    <>
      <PartHead title="상단문구" hint={titleHint(desk)} />
      <StyleSlider
        label="크기"
        readout={`${style.titleSizePct}pt`}
        min={8}
        max={30}
        value={style.titleSizePct}
        onChange={(titleSizePct) => change({ titleSizePct })}
      />
      <div>
        <ColorField label="첫 줄" value={style.titleColor1} onChange={(titleColor1) => change({ titleColor1 })} />
        <ColorField label="둘째 줄" value={style.titleColor2} onChange={(titleColor2) => change({ titleColor2 })} />
      </div>
      {article && (
        <PartNote>
          제목은 대본의 상단 훅을 한 줄로 이어 써요. 그 밑 작은 줄에 「채널 이름 | 만든 시각」이 들어가요. 제목을 옮기면
          위아래 가로줄과 머리(로고 · 채널 이름)가 같이 따라와요.
        </PartNote>
      )}
    </>
  )
}

export function ScreenTextSection({ desk: { style, change } }: SectionProps) {
  return (
    <>
      <PartHead title="화면 텍스트" hint="레퍼런스 화면의 글자 · 효과음·상황 설명" />
      <ToggleRow
        on={style.screenOn}
        set={(screenOn) => change({ screenOn })}
        label="화면 텍스트 넣기"
        hint="원본 화면에 그 글이 없으면 자동으로 안 나와요"
      />
      {style.screenOn && (
        <>
          <StyleSlider
            label="크기"
            readout={`${style.screenSizePct}%`}
            min={2}
            max={10}
            value={style.screenSizePct}
            onChange={(screenSizePct) => change({ screenSizePct })}
          />
          <ColorField label="글자" value={style.screenColor} onChange={(screenColor) => change({ screenColor })} />
        </>
      )}
    </>
  )
}

export function SubtitleSection({ desk: { style, change } }: SectionProps) {
  return (
    <>
      <PartHead title="음성과 나레이션 자막" />
      <StyleSlider
        label="크기"
        readout={`${style.midSizePct}%`}
        min={2}
        max={12}
        value={style.midSizePct}
        onChange={(midSizePct) => change({ midSizePct })}
      />
      <div>
        <ColorField label="음성 자막 색" value={style.midColor} onChange={(midColor) => change({ midColor })} />
        <ColorField label="나레이션 색" value={style.naColor} onChange={(naColor) => change({ naColor })} />
      </div>
      <PartNote>
        원본 소리의 음성 자막과 우리가 읽는 나레이션 자막이에요. 크기·자리는 같고, 색만 따로 정할 수 있어요.
      </PartNote>
    </>
  )
}
