import { type CSSProperties, useState } from 'react'
import { pathBaseName } from '../../../common/path-parts.ts'
import { Button } from '../../kit/button.tsx'
import { classNames } from '../../kit/class-names.ts'
import { MenuEntry, PopUpMenu } from '../../kit/dialogs/pop-up-menu.tsx'
import { StyleSlider } from '../controls/style-slider.tsx'
import { TextRow } from '../controls/text-row.tsx'
import type { StyleDesk } from '../style-desk.ts'
import { channelNameMaxLength } from '../style-profile.ts'
import styles from './logo-section.module.css'
import { PartError, PartHead, PartNote } from './panel-part.tsx'

interface LogoSectionProps {
  readonly desk: StyleDesk
  readonly onClose: () => void
}

const menuSize = { width: 140, height: 116 }

export function LogoSection({ desk, onClose }: LogoSectionProps) {
  const { style, change, logo, article } = desk
  const [menuAt, setMenuAt] = useState<CSSProperties | null>(null)
  const chosen = style.logoPath !== null
  const entry = (run: () => void) => () => {
    setMenuAt(null)
    run()
  }
  return (
    <>
      <PartHead title={article ? '머리 로고와 채널 이름' : '로고 및 이미지'} />
      <button
        type="button"
        className={styles.place}
        title="클릭 또는 Ctrl+V 로 붙여넣기 · 오른쪽 클릭하면 메뉴"
        onClick={logo.paste}
        onContextMenu={(event) => {
          event.preventDefault()
          setMenuAt({
            left: Math.min(event.clientX, window.innerWidth - menuSize.width),
            top: Math.min(event.clientY, window.innerHeight - menuSize.height),
          })
        }}
      >
        <LogoPlace path={style.logoPath} picture={logo.picture} />
      </button>
      {menuAt && (
        <PopUpMenu
          label="로고 메뉴"
          minWidth={menuSize.width}
          place={() => menuAt}
          onClose={() => setMenuAt(null)}
          onEscape={onClose}
        >
          <MenuEntry onClick={entry(logo.paste)}>📋 붙여넣기</MenuEntry>
          <MenuEntry onClick={entry(logo.pick)}>파일에서…</MenuEntry>
          {chosen && <MenuEntry onClick={entry(logo.remove)}>빼기</MenuEntry>}
        </PopUpMenu>
      )}
      <div className={styles.line}>
        <Button look="tiny" disabled={logo.busy} onClick={logo.paste}>
          {chosen ? '📋 붙여넣기로 바꾸기 (Ctrl+V)' : '📋 붙여넣기 (Ctrl+V)'}
        </Button>
        <Button look="quiet" disabled={logo.busy} onClick={logo.pick}>
          파일
        </Button>
        {chosen && (
          <Button look="quiet" onClick={logo.remove}>
            빼기
          </Button>
        )}
      </div>
      <div className={classNames(styles.line, !chosen && styles.idle)} inert={!chosen}>
        <Button
          look="quiet"
          disabled={logo.busy}
          title="단색 배경을 빼서 투명하게 — 누를 때만 돌아요"
          onClick={() => logo.prepare('cutout')}
        >
          {logo.busy ? '…' : '누끼 따기'}
        </Button>
        <Button
          look="quiet"
          disabled={logo.busy}
          title="가운데를 원으로 잘라요 — 사람 사진을 로고로 쓸 때"
          onClick={() => logo.prepare('circle')}
        >
          원형 크롭
        </Button>
        <span className={styles.hint}>배경을 빼려면 누끼 따기, 사진이면 원형 크롭</span>
      </div>
      <div className={classNames(!chosen && styles.idle)} inert={!chosen}>
        <StyleSlider
          label="크기"
          readout={`${style.logoScalePct}%`}
          min={3}
          max={30}
          value={style.logoScalePct}
          onChange={(logoScalePct) => change({ logoScalePct })}
        />
      </div>
      {article && (
        <TextRow
          label="채널 이름"
          value={style.channelName}
          placeholder="예) 신사들"
          onChange={(name) => change({ channelName: name.slice(0, channelNameMaxLength) })}
        />
      )}
      <PartError>{logo.error}</PartError>
      <PartNote>{article ? articleNote : `${placeNote(desk.dressesCut)}${logoNote}`}</PartNote>
    </>
  )
}

function LogoPlace({
  path,
  picture,
}: {
  readonly path: string | null
  readonly picture: StyleDesk['logo']['picture']
}) {
  if (path === null) {
    return (
      <>
        <span className={styles.none}>🖼</span>
        여기에 그림을 붙여넣으세요 — 클릭 또는 Ctrl+V, 오른쪽 클릭하면 메뉴
      </>
    )
  }
  return (
    <>
      {picture.url ? (
        <img className={styles.thumbnail} src={picture.url} alt="" draggable={false} />
      ) : (
        <span className={styles.waiting}>{picture.missing ? '그림을 열 수 없어요' : '불러오는 중…'}</span>
      )}
      <span className={styles.fileName}>{pathBaseName(path)}</span>
    </>
  )
}

const articleNote =
  '맨 위 머리에 로고(왼쪽)와 채널 이름(오른쪽)이 나란히 영상 내내 떠요. 자리는 틀이 잡아요 — 제목 위 가로줄 바로 위, 가운데. 로고를 안 넣으면 채널 이름만 가운데에 나와요. 배경을 빼려면 「누끼 따기」를 누르세요.'

const logoNote =
  ' 「붙여넣기」나 「파일」로 그림을 넣으면 손잡이가 살아나요. 그림은 그대로 들어가고, 배경을 빼려면 「누끼 따기」를 누르세요. 자리는 미리보기에서 끌어서 잡으세요.'

function placeNote(dressesCut: boolean): string {
  return dressesCut
    ? '로고나 그림은 편집본의 아래 띠 위에 영상 내내 뜨고, 템플릿 탭에도 들어가요.'
    : '로고나 그림은 템플릿 타임라인에 영상 내내 떠요.'
}
