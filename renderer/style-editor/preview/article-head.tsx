import type { StyleRenderParams } from '../render-params.ts'
import type { StyleDesk } from '../style-desk.ts'
import styles from './article-head.module.css'
import { articleHead, frame } from './frame-measures.ts'

interface ArticleHeadProps {
  readonly desk: StyleDesk
  readonly params: StyleRenderParams
  readonly opacity: number
}

const fontPx = (renderedPx: number, least: number) => Math.max(least, (renderedPx * frame.height) / 1920)

/** What an article has around its title. It can't be moved by itself. */
export function ArticleHead({ desk, params, opacity }: ArticleHeadProps) {
  const logo = desk.logo.picture.url
  const channel = desk.style.channelName.trim()
  const at = articleHead(params, logo !== null)
  const height = (frame.height * Math.max(0, at.logoHeight)) / 100
  return (
    <div className={styles.article} style={{ opacity }}>
      <span className={styles.rule} style={{ top: `${at.ruleTop}%` }} />
      <span className={styles.rule} style={{ top: `${at.ruleBottom}%` }} />
      <span className={styles.byline} style={{ top: `${at.byline}%`, fontSize: fontPx(30, 5) }}>
        {`${channel || '채널 이름'} | 19:27`}
      </span>
      <div className={styles.head} style={{ top: `${at.head}%`, gap: frame.width * 0.025 }}>
        {logo ? (
          <img src={logo} alt="" draggable={false} style={{ height, maxWidth: frame.width * 0.61 }} />
        ) : (
          <span className={styles.noLogo} style={{ height }}>
            로고 자리
          </span>
        )}
        <b style={{ fontSize: fontPx(66, 6), opacity: channel ? 1 : 0.45 }}>{channel || '채널 이름'}</b>
      </div>
    </div>
  )
}
