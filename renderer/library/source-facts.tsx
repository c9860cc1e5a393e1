/*
 * Lays out what is known of a clip's origin as a list of labelled facts, and shows the raw answer
 * behind a button. Facts without a value are left out. The links can be opened, and each carries
 * the result of a check that the caller may pass in; nothing is checked here.
 */
import { useState } from 'react'
import type { SourceInfo } from '../../common/archive/source-info.ts'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { openLink } from '../kit/service/open-link.ts'
import type { LinkCheckState } from './link-checks.ts'
import styles from './source-facts.module.css'

interface SourceFactsProps {
  readonly info: SourceInfo
  /** Whether the links still lead anywhere, where somebody looked. */
  readonly checks?: ReadonlyMap<string, LinkCheckState>
}

/**
 * The text for 'unknown' is empty on purpose of display: a link nobody could check carries no
 * remark, neither good nor bad. The record type demands a text for every state that is added.
 */
const checkTexts: Readonly<Record<LinkCheckState, string>> = {
  checking: '확인 중…',
  alive: '● 재생 가능',
  dead: '● 재생 불가 (삭제·비공개)',
  unknown: '',
}

/** What was found out about where a clip is from. */
export function SourceFacts({ info, checks }: SourceFactsProps) {
  const desktop = useDesktop()
  // The order here is the order on screen. `as const` keeps each pair a tuple, so label and value
  // hold their own types when taken apart below.
  const facts = [
    ['프로그램명', info.program],
    ['시즌·회차', info.episode],
    ['코너명', info.corner],
    ['방영일자', info.airDate],
  ] as const
  // `info.link` decides whether the row for the viewing path appears at all. Its own text is shown
  // only if `info.links` is empty; otherwise the single links stand in its place.
  return (
    <dl className={styles.facts}>
      {facts.map(
        ([label, value]) =>
          value && (
            <div key={label} className={styles.fact}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ),
      )}
      {info.link && (
        <div className={styles.fact}>
          <dt>시청 경로</dt>
          <dd>
            {info.links.length === 0 && info.link}
            {info.links.map((link) => {
              // Covers both a caller without checks and a link missing from the map. The state
              // then picks the class as well as the text.
              const check = checks?.get(link) ?? 'unknown'
              return (
                <span key={link} className={styles.way}>
                  <button type="button" className={styles.link} onClick={() => openLink(desktop, link)}>
                    {link}
                  </button>
                  <span className={styles[check]}>{checkTexts[check]}</span>
                </span>
              )
            })}
          </dd>
        </div>
      )}
    </dl>
  )
}

/** The answer as it came, for whoever wants to see more. */
export function RawAnswer({ answer }: { readonly answer: string }) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <>
      <button type="button" className={styles.toggle} aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
        {isOpen ? '분석 원문 접기' : '분석 원문 보기'}
      </button>
      {isOpen && <p className={styles.raw}>{answer}</p>}
    </>
  )
}
