import { wholePercent } from '../kit/texts/whole-percent.ts'
import type { BatchNotes, SourceIndexStatus } from './index-batch.ts'
import type { LibraryFilms } from './use-library-films.ts'

/** The office and the classic screens say the same things of the library in slightly different words. */
export interface LibraryWords {
  /** What is done to a film. */
  readonly work: '분석' | '인덱싱'
  readonly plus: '+' | '＋'
  readonly noChannels: string
}

export const officeWords: LibraryWords = {
  work: '인덱싱',
  plus: '＋',
  noChannels: '구독한 채널이 없어요. 위에 채널 URL을 추가하세요.',
}

export const classicWords: LibraryWords = {
  work: '분석',
  plus: '+',
  noChannels: '구독한 채널이 없습니다. 채널 URL을 추가하세요.',
}

/** How many films there are, once that is known: "맡기신 원본 12편". */
export function countedFilms(name: string, unit: '편' | '개', { films, isUnreadable }: LibraryFilms): string {
  if (films) return `${name} ${films.length}${unit}`
  return isUnreadable ? `${name} — 목록을 읽지 못했어요` : name
}

/** What a batch left undone, in one line. */
export function batchNotesText(notes: BatchNotes, { work }: LibraryWords): string {
  switch (notes.kind) {
    case 'failed':
      return notes.message
    case 'all-known':
      return `선택한 ${notes.skipped}개 파일은 이미 ${work === '분석' ? '분석됐거나' : '인덱싱됐거나'} 진행 중입니다.`
    case 'some-left':
      return [
        notes.skipped > 0 && `${notes.skipped}개 이미 ${work}됨(건너뜀)`,
        notes.failures.length > 0 && `${notes.failures.length}개 실패 — ${notes.failures.join(' · ')}`,
      ]
        .filter(Boolean)
        .join(' · ')
  }
}

/** "2/5 · 3화.mp4 · 소리 읽는 중 40%" */
export function busyText({ batch, news }: SourceIndexStatus, { work }: LibraryWords): string {
  const place = batch ? `${batch.done + 1}/${batch.total} · ${batch.name} · ` : ''
  const percent = news ? ` ${wholePercent(news.percent)}%` : ''
  return `${place}${news?.detail || `${work} 중…`}${percent}`
}
