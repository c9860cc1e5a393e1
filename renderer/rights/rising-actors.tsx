/*
 * Draws two ranked cards, domestic and international, or a waiting or failure text while there are
 * no actors. Nothing is loaded here: the caller passes the value and the error of its own load.
 * The rank is simply the position in the list, so the actors must arrive in their final order.
 */
import type { RisingActor, RisingActors } from '../../common/monitor/market-feeds.ts'
import { groupedNumber } from '../../common/number-text.ts'
import { LoadedPicture } from '../kit/loaded-picture.tsx'
import styles from './rising-actors.module.css'

/**
 * Keyed by the values `riskLabel` may take. Null is part of the key type so that a work without a
 * level can be looked up directly; it has no entry.
 */
const riskLevelLabels: ReadonlyMap<string | null, { readonly text: string; readonly color: string }> = new Map([
  ['safe', { text: '안전', color: '#7EE7C7' }],
  ['caution', { text: '주의', color: '#FFC27E' }],
  ['danger', { text: '위험', color: '#FF8FA3' }],
  ['high_risk', { text: '고위험', color: '#FF6B85' }],
])

interface RisingActorCardsProps {
  readonly actors: RisingActors | null
  readonly error: string | null
}

/** Actors whose works are being cut into shorts right now. */
export function RisingActorCards({ actors, error }: RisingActorCardsProps) {
  // Actors that have come are shown whatever `error` says. Without them, a null error means that
  // the load is still running.
  if (!actors) {
    return (
      <div className={styles.empty}>
        <b>{error === null ? '떡상 배우를 불러오는 중이에요…' : '떡상 배우를 불러오지 못했어요.'}</b>
        {error && <p>{error}</p>}
      </div>
    )
  }
  return (
    <div className={styles.cards}>
      <ActorCard name="국내" actors={actors.korean} asOf={actors.asOf} />
      <ActorCard name="해외" actors={actors.international} asOf={actors.asOf} />
    </div>
  )
}

interface ActorCardProps {
  readonly name: string
  readonly actors: readonly RisingActor[]
  readonly asOf: string
}

/**
 * An empty `asOf` leaves the date out, and an empty list gets a sentence of its own. The initial
 * is taken by spreading the name into code points, so a first character made of two UTF-16 units
 * isn't cut in half.
 */
function ActorCard({ name, actors, asOf }: ActorCardProps) {
  return (
    <section className={styles.card}>
      <header className={styles.head}>
        <h3>{`떡상 ${name} 배우`}</h3>
        {asOf && <small>{`기준 ${asOf}`}</small>}
      </header>
      <p className={styles.note}>인기 작품 + 유튜브 쇼츠 언급 기반</p>
      {actors.length === 0 && <p className={styles.note}>아직 집계된 배우가 없어요.</p>}
      <ol className={styles.actors}>
        {actors.map((actor, index) => (
          <li key={actor.tmdbId}>
            <b className={styles.rank}>{index + 1}</b>
            <span className={styles.face}>
              {[...actor.name][0]}
              <LoadedPicture src={actor.profileUrl} />
            </span>
            <div className={styles.words}>
              <p>
                <b>{actor.name}</b>
                <small title="이번 집계 1위를 100으로 놓은 상대 점수 — 인기 작품 60% + 유튜브 쇼츠 언급 40%">
                  {`떡상지수 ${actor.popularity}`}
                </small>
                {actor.mentionCount > 0 && (
                  <small
                    className={styles.mentions}
                    title="이 배우가 나온 작품이 유튜브 쇼츠에서 언급된 횟수 — 공동 출연자는 같은 숫자입니다"
                  >
                    {`쇼츠 ${groupedNumber(actor.mentionCount)}회`}
                  </small>
                )}
              </p>
              <ul className={styles.works}>
                {actor.works.map(({ title, year, riskLabel }) => {
                  // Undefined for null and for a level that isn't listed; the work then appears
                  // without a mark.
                  const risk = riskLevelLabels.get(riskLabel)
                  // The year is part of the key because one actor may have two works of the same
                  // title, such as a remake.
                  return (
                    <li key={`${title} ${year}`}>
                      {`${title}${year ? ` (${year})` : ''}`}
                      {risk && <b style={{ color: risk.color }}>{risk.text}</b>}
                    </li>
                  )
                })}
              </ul>
            </div>
          </li>
        ))}
      </ol>
    </section>
  )
}
