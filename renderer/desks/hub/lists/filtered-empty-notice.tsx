/*
 * Explains an empty list by the filter conditions that are on, each with a button that lifts it,
 * and ends with one that lifts them all. The filter comes from the record, and each button goes
 * through changeFilter.
 */
import { changeFilter, shownFilter } from '../folders/folder-filter.ts'
import controls from '../frame/hub-controls.module.css'
import { useHub, useHubRecord } from '../state/hub.ts'
import { allConditionsOff, emptyListReasons } from './filter-conditions.ts'
import styles from './notices.module.css'

/** Stands where a list has become empty, and leads out of it. */
export function FilteredEmptyNotice() {
  const hub = useHub()
  const filter = useHubRecord(shownFilter)
  const reasons = emptyListReasons.filter(({ isOn }) => isOn(filter))
  // With no condition on there is nothing to lift, so the text points to collecting videos
  // instead.
  if (reasons.length === 0) {
    return (
      <section className={styles.notice}>
        <h2>아직 모아온 영상이 없어요.</h2>
        <p>
          위에서 폴더를 고르고 <b>🚀 Kivra 출동</b>을 눌러보세요.
        </p>
      </section>
    )
  }
  // Each button passes only its own condition's fields, so the remaining reasons stay listed until
  // they are lifted too.
  return (
    <section className={styles.notice}>
      <h2>조건에 맞는 영상이 없어요</h2>
      {reasons.map(({ key, reason, fixLabel, off }) => (
        <p key={key}>
          {`· ${reason(filter)} `}
          <button type="button" className={controls.link} onClick={() => changeFilter(hub, off)}>
            {fixLabel}
          </button>
        </p>
      ))}
      <button type="button" className={controls.chip} onClick={() => changeFilter(hub, allConditionsOff)}>
        필터 전부 초기화
      </button>
    </section>
  )
}
