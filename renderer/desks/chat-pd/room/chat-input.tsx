import { useEffect, useRef } from 'react'
import { pathBaseName } from '../../../../common/path-parts.ts'
import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { Button } from '../../../kit/button.tsx'
import { DropZone } from '../../../kit/fields/drop-zone.tsx'
import { useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../../kit/service/desktop-context.ts'
import { prefetchStatusText, useSourcePrefetch } from '../../../longform/source/use-source-prefetch.ts'
import { firstVideo } from '../../../longform/source/video-files.ts'
import { findVideoLink } from '../../../production/video-links.ts'
import { chatLineField, linesOf, nextPieceFields } from '../piece/next-piece.ts'
import { chooseSourceFile } from '../piece/source-file.ts'
import styles from './chat-input.module.css'

interface ChatInputProps {
  readonly isBusy: boolean
  readonly onSend: (line: string) => void
}

export function ChatInput({ isBusy, onSend }: ChatInputProps) {
  const desktop = useDesktop()
  const { text, type, taken } = useUnfinishedText(chatPd, chatLineField)
  const wishes = useUnfinishedText(chatPd, nextPieceFields.wishes)
  const skills = useUnfinishedText(chatPd, nextPieceFields.skills)
  const forNext = [...linesOf(wishes.text), ...linesOf(skills.text).map((name) => `「${name}」 스킬`)].join(' · ')
  const file = useUnfinishedText(chatPd, nextPieceFields.sourceFile)
  const prefetch = prefetchStatusText(useSourcePrefetch(isBusy || file.text ? null : findVideoLink(text)))
  const box = useRef<HTMLTextAreaElement>(null)
  // The box loses the focus while it can't be used; who has gone nowhere else meanwhile goes on typing.
  useEffect(() => {
    if (!isBusy && document.activeElement === document.body) box.current?.focus({ preventScroll: true })
  }, [isBusy])
  const canSend = !isBusy && text.trim() !== ''
  const send = () => {
    if (!canSend) return
    taken(text)
    onSend(text)
  }
  const pickFile = async () => chooseSourceFile(await desktop.longformPickSourceFile().catch(() => null))
  return (
    <DropZone className={styles.place} onPaths={(paths) => chooseSourceFile(firstVideo(paths))}>
      {prefetch && <p className={styles.hint}>{prefetch}</p>}
      {forNext && !isBusy && (
        <div className={styles.file}>
          <p title={forNext}>
            {'📝 다음 편에 얹을 말씀: '}
            <b>{forNext}</b>
          </p>
          <Button
            look="tiny"
            onClick={() => {
              wishes.type('')
              skills.type('')
            }}
          >
            빼기
          </Button>
        </div>
      )}
      {file.text && (
        <div className={styles.file}>
          <p title={file.text}>
            {'🎞 원본 영상 파일: '}
            <b>{pathBaseName(file.text)}</b>
            {' — 링크를 주면 유튜브에서 받지 않고 이 파일로 만들어요'}
          </p>
          <Button look="tiny" onClick={() => file.type('')}>
            빼기
          </Button>
        </div>
      )}
      <div className={styles.row}>
        <textarea
          ref={box}
          className={styles.text}
          rows={2}
          value={text}
          disabled={isBusy}
          aria-label="Sabeth PD에게 할 말"
          placeholder={
            isBusy
              ? '지금 만드는 중이에요 — 끝나면 이어서 들을게요'
              : '유튜브 링크를 붙여 넣거나, 말로 시키세요 — Enter 로 보내기'
          }
          onChange={(event) => type(event.target.value)}
          onKeyDown={(event) => {
            // The Enter that ends a Korean syllable sends nothing.
            if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
            event.preventDefault()
            send()
          }}
        />
        <Button
          look="soft"
          disabled={isBusy}
          title="사제 다운로더로 받은 원본 영상 고르기 — 유튜브에서 받지 않아요"
          onClick={() => void pickFile()}
        >
          영상 파일
        </Button>
        <Button look="main" disabled={!canSend} onClick={send}>
          보내기
        </Button>
      </div>
    </DropZone>
  )
}
