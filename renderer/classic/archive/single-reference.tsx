import { referenceThumbnailUrl } from '../../../common/archive/reference-link.ts'
import {
  categoryOptions,
  countryOptions,
  defaultTaxonomy,
  scoreValues,
  subtypeOptions,
  ytTypes,
} from '../../../common/archive/taxonomy.ts'
import type { TaxonomyEntry } from '../../../common/references/reference-records.ts'
import styles from './archive-dialogs.module.css'
import { type NewReference, withLink } from './new-reference-form.ts'

interface SingleReferenceProps {
  readonly entry: NewReference
  readonly onChange: (entry: NewReference) => void
  readonly taxonomy: readonly TaxonomyEntry[]
}

/** The entry for one video, with its picture as soon as the link is known. */
export function SingleReference({ entry, onChange, taxonomy }: SingleReferenceProps) {
  const { url, title, yt_type, category } = entry
  const change = (changes: Partial<NewReference>) => onChange({ ...entry, ...changes })
  return (
    <section className={styles.card}>
      <label className={styles.field}>
        <span>유튜브 링크 *</span>
        <input
          type="url"
          required
          value={url}
          placeholder="https://www.youtube.com/shorts/… 또는 https://www.youtube.com/watch?v=…"
          onChange={({ target }) => onChange(withLink(entry, target.value))}
        />
        <small>쇼츠/롱폼은 링크 기반 자동 추정 · 미드폼은 직접 선택</small>
      </label>
      <div className={styles.preview}>
        <img src={referenceThumbnailUrl(url.trim())} alt="썸네일 미리보기" />
        <label className={styles.field}>
          <span>제목 *</span>
          <input
            required
            value={title}
            placeholder="예: 감동 후킹 멘트 구조 분석"
            onChange={({ target }) => change({ title: target.value })}
          />
          <small>카드와 상세페이지 대표 이름</small>
        </label>
      </div>
      <div className={styles.selects}>
        <Choice
          label="상위분류"
          value={entry.bucket}
          options={defaultTaxonomy.bucket}
          onChoose={(bucket) => change({ bucket })}
        />
        <Choice
          label="유튜브종류"
          value={yt_type}
          options={ytTypes}
          onChoose={(type) => change({ yt_type: type, category: '', subtype: '' })}
        />
        <Choice
          label="국가"
          none="국가 선택"
          value={entry.country}
          options={countryOptions(taxonomy)}
          onChoose={(country) => change({ country })}
        />
        <Choice
          label="중분류"
          none="중분류 선택"
          help="유튜브종류에 따라 옵션이 바뀝니다."
          value={category}
          options={categoryOptions(yt_type, taxonomy)}
          onChoose={(chosen) => change({ category: chosen, subtype: '' })}
        />
        <Choice
          label="소분류"
          none="소분류 선택"
          help="중분류에 따라 옵션이 바뀝니다."
          value={entry.subtype}
          options={subtypeOptions(yt_type, category, taxonomy)}
          onChoose={(subtype) => change({ subtype })}
        />
        <Choice label="평가" value={entry.score} options={scoreValues} onChoose={(score) => change({ score })} />
      </div>
      <label className={styles.field}>
        <span>특이점</span>
        <input
          value={entry.feature}
          placeholder="예: 바로 본론 진입 / 지역별 음원 차이"
          onChange={({ target }) => change({ feature: target.value })}
        />
      </label>
      <label className={styles.field}>
        <span>PD 코멘트</span>
        <textarea
          rows={3}
          value={entry.comment}
          placeholder="포맷 포인트, 응용 포인트, 제작 방향"
          onChange={({ target }) => change({ comment: target.value })}
        />
      </label>
    </section>
  )
}

interface ChoiceProps {
  readonly label: string
  readonly value: string
  readonly options: readonly string[]
  readonly onChoose: (value: string) => void
  /** Stands for no value. */
  readonly none?: string
  readonly help?: string
}

function Choice({ label, value, options, onChoose, none, help }: ChoiceProps) {
  // A value from a pasted chat may be none of the usual ones; it is shown all the same.
  const shown = value === '' || options.includes(value) ? options : [...options, value]
  return (
    <label className={styles.field}>
      <span>{label}</span>
      <select value={value} onChange={({ target }) => onChoose(target.value)}>
        {none && <option value="">{none}</option>}
        {shown.map((option) => (
          <option key={option}>{option}</option>
        ))}
      </select>
      {help && <small>{help}</small>}
    </label>
  )
}
