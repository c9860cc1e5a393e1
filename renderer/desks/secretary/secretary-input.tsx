import { type ClipboardEvent, useRef } from 'react'
import { patchStore } from '../../../common/store.ts'
import { blobToDataUrl } from '../../kit/data-url.ts'
import { useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { useStore } from '../../kit/use-store.ts'
import { type SecretaryTalk, sendToSecretary } from './secretary-chat.ts'
import styles from './secretary-input.module.css'
import type { AttachedImage } from './secretary-session.ts'

export function SecretaryInput({ talk }: { readonly talk: SecretaryTalk }) {
  const { session } = talk
  const { waiting, attached: image } = useStore(session)
  const { text, type, taken } = useUnfinishedText('orrin', 'message')
  const field = useRef<HTMLInputElement>(null)
  const attach = (attached: AttachedImage | null) => patchStore(session, { attached })
  const send = () => {
    if (!sendToSecretary(talk, text)) return
    taken(text)
    field.current?.focus()
  }
  const paste = (event: ClipboardEvent) => {
    const picture = pictureIn(event.clipboardData)
    if (!picture) return
    event.preventDefault()
    attachedImage(picture).then(attach, () => {
      // It can be pasted again.
    })
  }
  return (
    <>
      {image && (
        <div className={styles.attached}>
          <img src={image.dataUrl} alt="" />
          <span>이미지 첨부됨 — 보내면 제가 봐드릴게요</span>
          <button type="button" title="이미지 빼기" aria-label="이미지 빼기" onClick={() => attach(null)}>
            ✕
          </button>
        </div>
      )}
      <div className={styles.line}>
        <input
          ref={field}
          value={text}
          aria-label="Orrin에게 할 말"
          placeholder="Orrin에게 편하게 말 걸어보세요 — 뭐든지! (이미지 붙여넣기 OK)"
          onChange={(event) => type(event.target.value)}
          onPaste={paste}
          onKeyDown={(event) => {
            // The Enter that ends a Korean syllable sends nothing.
            if (event.key === 'Enter' && !event.nativeEvent.isComposing) send()
          }}
        />
        <button
          type="button"
          aria-label={waiting ? '답변 작성 중' : '보내기'}
          disabled={waiting || (!text.trim() && !image)}
          onClick={send}
        >
          ↑
        </button>
      </div>
    </>
  )
}

function pictureIn(clipboard: DataTransfer): File | null {
  for (const item of clipboard.items) {
    const file = item.type.startsWith('image/') ? item.getAsFile() : null
    if (file) return file
  }
  return null
}

async function attachedImage(file: File): Promise<AttachedImage> {
  const dataUrl = await blobToDataUrl(file)
  return { dataUrl, mime: file.type || 'image/png', b64: dataUrl.slice(dataUrl.indexOf(',') + 1) }
}
