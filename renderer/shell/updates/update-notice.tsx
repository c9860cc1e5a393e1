import { type ReactNode, useState } from 'react'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { useConfirm } from '../../kit/dialogs/confirm.tsx'
import { mainButtonMark } from '../../kit/notices/notice-place.ts'
import { preferences } from '../../kit/saving/preferences.ts'
import { ignoreFailure, useDesktop } from '../../kit/service/desktop-context.ts'
import { openLink } from '../../kit/service/open-link.ts'
import { wholePercent } from '../../kit/texts/whole-percent.ts'
import styles from './update-notice.module.css'
import {
  type Dismissals,
  dismissedFailure,
  formatUpdateSize,
  formatUpdateSpeed,
  type UpdateNews,
  updateHintOf,
  updateNews,
} from './update-view.ts'
import { useUpdaterState } from './use-updater-state.ts'

const dismissedKey = 'kestrelby:update-notice-dismissed'

/** A small banner about a newer version. Nothing is downloaded or installed without the user's word. */
export function UpdateNotice({ session }: { readonly session: AccountSession | null }) {
  const state = useUpdaterState()
  const hint = updateHintOf(session)
  const [dismissals, setDismissals] = useState<Dismissals>(() => ({
    stored: preferences.read(dismissedKey),
    installLater: null,
  }))
  const news = updateNews(state, hint, dismissals)
  if (!news) return null
  const dismiss = (stored: string) => {
    preferences.write(dismissedKey, stored)
    setDismissals((now) => ({ ...now, stored }))
  }
  return (
    // The notices of the work stand above it, as above a desk's main button.
    <aside className={styles.notice} aria-label="업데이트 알림" {...{ [mainButtonMark]: '' }}>
      <NoticeContent
        news={news}
        downloadUrl={hint?.download_url ?? null}
        onDismiss={dismiss}
        onInstallLater={(version) => setDismissals((now) => ({ ...now, installLater: version }))}
      />
    </aside>
  )
}

interface NoticeContentProps {
  readonly news: UpdateNews
  readonly downloadUrl: string | null
  readonly onDismiss: (what: string) => void
  readonly onInstallLater: (version: string) => void
}

function NoticeContent({ news, downloadUrl, onDismiss, onInstallLater }: NoticeContentProps) {
  const desktop = useDesktop()
  const confirm = useConfirm()
  const download = () => ignoreFailure(desktop.updaterDownload())
  const openPage = (url: string | null) => {
    if (url) openLink(desktop, url)
  }
  switch (news.kind) {
    case 'offer': {
      const size = formatUpdateSize(news.sizeBytes)
      return (
        <NoticeRow glyph="↑" onPress={download} onDismiss={() => onDismiss(news.version)}>
          새 버전 <b>{news.version}</b>이 나왔어요 — 지금 받기{size && ` (${size})`}
        </NoticeRow>
      )
    }
    case 'progress': {
      const percent = wholePercent(news.percent)
      return (
        <>
          <div className={styles.row}>
            <p className={styles.text} aria-live="polite">
              <span aria-hidden="true">↓</span>
              <span>
                새 버전 <b>{news.version}</b> 받는 중 … {percent}% · {formatUpdateSpeed(news.bytesPerSecond)}
              </span>
            </p>
            <button
              type="button"
              className={styles.side}
              title="받기 취소"
              onClick={() => ignoreFailure(desktop.updaterCancelDownload())}
            >
              취소
            </button>
          </div>
          <div className={styles.track}>
            <div className={styles.filled} style={{ width: `${percent}%` }} />
          </div>
        </>
      )
    }
    case 'ready': {
      const install = async () => {
        const agreed = await confirm({
          title: `지금 재시작해서 ${news.version}(으)로 업데이트할까요?`,
          description:
            '진행 중인 작업이 있으면 끊겨요.\n앱이 닫히고 설치 창이 떠요(1분 안팎). 끝나면 앱이 자동으로 다시 열려요.\n「나중에」를 고르면 다음에 앱을 켤 때 다시 물어봐요.',
          confirmLabel: '재시작하고 설치',
          cancelLabel: '나중에',
          danger: false,
          tone: 'light',
        })
        if (agreed) ignoreFailure(desktop.updaterInstall())
      }
      return (
        <NoticeRow glyph="✓" onPress={() => void install()} onDismiss={() => onInstallLater(news.version)}>
          새 버전 <b>{news.version}</b> 준비 완료 — 지금 재시작해서 설치
        </NoticeRow>
      )
    }
    case 'failure': {
      const { phase, version, message } = news
      const isDownload = phase === 'download'
      return (
        <NoticeRow
          glyph="!"
          title={message}
          onPress={() => (isDownload ? download() : openPage(downloadUrl))}
          onDismiss={() => onDismiss(dismissedFailure(version))}
        >
          새 버전 <b>{version}</b>
          {isDownload ? '을 받지 못했어요 — 다시 받기' : ' 설치에 실패했어요 — 받으러 가기'}
        </NoticeRow>
      )
    }
    case 'hint': {
      const { version, download_url } = news.hint
      return (
        <NoticeRow glyph="↑" onPress={() => openPage(download_url)} onDismiss={() => onDismiss(version)}>
          새 버전 <b>{version}</b>이 나왔어요 — 받으러 가기
        </NoticeRow>
      )
    }
  }
}

interface NoticeRowProps {
  readonly glyph: string
  readonly title?: string
  readonly onPress: () => void
  readonly onDismiss: () => void
  readonly children: ReactNode
}

function NoticeRow({ glyph, title, onPress, onDismiss, children }: NoticeRowProps) {
  return (
    <div className={styles.row}>
      <button type="button" className={styles.text} title={title} onClick={onPress}>
        <span aria-hidden="true">{glyph}</span>
        <span>{children}</span>
      </button>
      <button type="button" className={styles.side} aria-label="이 알림 닫기" title="이 알림 닫기" onClick={onDismiss}>
        ✕
      </button>
    </div>
  )
}
