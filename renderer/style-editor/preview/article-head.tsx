/*
 * Draws the rules, byline, logo and channel name that surround an article's title. The heights
 * come from articleHead, which derives them from the title's place and size, so the whole head
 * follows when the title is dragged.
 */
import type { StyleRenderParams } from '../render-params.ts'
import type { StyleDesk } from '../style-desk.ts'
import styles from './article-head.module.css'
import { articleHead } from './frame-measures.ts'

interface ArticleHeadProps {
  readonly desk: StyleDesk
  readonly params: StyleRenderParams
  readonly opacity: number
}

/** What an article has around its title. It can't be moved by itself. */
export function ArticleHead({ desk, params, opacity }: ArticleHeadProps) {
  const logo = desk.logo.picture.url
  const channel = desk.style.channelName.trim()
  // Goes by the loaded picture, not by the path, so the placeholder's height holds until there is
  // an address. A title at 0% with 14 points puts logoHeight at about -5.5, hence the floor of
  // zero below.
  const at = articleHead(params, logo !== null)
  return (
    <div className={styles.article} style={{ opacity }}>
      <span className={styles.rule} style={{ top: `${at.ruleTop}%` }} />
      <span className={styles.rule} style={{ top: `${at.ruleBottom}%` }} />
      <span className={styles.byline} style={{ top: `${at.byline}%` }}>{`${channel || '채널 이름'} | 19:27`}</span>
      <div className={styles.head} style={{ top: `${at.head}%`, '--logo': Math.max(0, at.logoHeight) }}>
        {logo ? (
          <img className={styles.logo} src={logo} alt="" draggable={false} />
        ) : (
          <span className={styles.noLogo}>로고 자리</span>
        )}
        <b className={styles.channel} style={{ opacity: channel ? 1 : 0.45 }}>
          {channel || '채널 이름'}
        </b>
      </div>
    </div>
  )
}
