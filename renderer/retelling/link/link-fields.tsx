import type { Ref } from 'react'
import { isWebLink } from '../../../common/search/web-link.ts'
import { patchStore } from '../../../common/store.ts'
import { TextField } from '../../kit/fields/text-field.tsx'
import { typeAt, useTypedLink } from '../../office/state/typed-link.ts'
import { keywordPieces, maxExtraKeywords, splitExtraKeywords } from '../rules/reference-script.ts'
import type { ShortKind } from '../short-kind.ts'
import styles from './link-fields.module.css'
import { useSearchWords } from './typed-for-short.ts'

interface LinkFieldsProps {
  readonly kind: ShortKind
  readonly placeholder: string
  readonly linkField: Ref<HTMLInputElement>
  readonly onEnter: () => void
}

/** The link, and words that are looked for beside the usual ones. */
export function LinkFields({ kind, placeholder, linkField, onEnter }: LinkFieldsProps) {
  const { board, member } = kind.desk
  const url = useTypedLink(member)
  const { text: words, type } = useSearchWords(member)
  const examples = `검색어 더하기(선택) — 예: ${kind.texts.keywordExamples}`
  return (
    <>
      <div className={styles.field}>
        <TextField
          ref={linkField}
          value={url}
          onChange={(text) => {
            typeAt(member, text)
            patchStore(board, { longRef: null })
          }}
          onEnter={onEnter}
          label={placeholder}
          placeholder={placeholder}
          invalid={url !== '' && !isWebLink(url)}
          isLink
        />
      </div>
      <div className={styles.field} title={examples}>
        <TextField value={words} onChange={type} onEnter={onEnter} label="검색어 더하기(선택)" placeholder={examples} />
      </div>
      <p className={styles.hint}>{keywordHint(words)}</p>
    </>
  )
}

export function keywordHint(addText: string): string {
  const keywords = splitExtraKeywords(addText)
  if (keywords.length === 0) {
    return '비워 두면 자동 검색어로만 찾아요. 쉼표로 나눠 3개까지 적을 수 있고, 하나마다 검색을 한 번 더 해요.'
  }
  const quoted = keywords.map((keyword) => `「${keyword}」`).join(' · ')
  const cut = keywordPieces(addText).length > maxExtraKeywords ? ' (앞 3개까지)' : ''
  return `자동 검색어에 더해 ${quoted}로도 사진·영상을 찾아요${cut}.`
}
