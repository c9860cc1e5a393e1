/*
 * Draws the drawer that filters the saved references and writes each choice straight into `direct`
 * of the hub record. Titles and chips come from `referenceFilterGroups`, whose keys name the lists
 * in that filter. Nothing is held back until the end, so 적용 merely closes the drawer, while 초기화
 * clears the star switch and three lists and leaves it open.
 */
import { referenceFilterGroups } from '../../../../common/monitor/hub-choices.ts'
import { patchStore } from '../../../../common/store.ts'
import { Button } from '../../../kit/button.tsx'
import { SideDrawer } from '../detail/side-drawer.tsx'
import { Chip } from '../frame/chip.tsx'
import { useHub, useHubRecord } from '../state/hub.ts'
import type { DirectFilter } from '../state/hub-record.ts'
import styles from './reference-filter.module.css'
import { useReferenceLayers } from './reference-layers.ts'

/** Narrows the saved references; what is chosen holds at once. */
export function ReferenceFilterDrawer() {
  const hub = useHub()
  const { isFiltering } = useReferenceLayers()
  const filter = useHubRecord(({ direct }) => direct)
  if (!isFiltering) return null
  const close = () => patchStore(hub.referenceLayers, { isFiltering: false })
  // Starts from the current filter, so that fields the reset doesn't name, such as `tag` and
  // `origin`, keep their values.
  const change = (fields: Partial<DirectFilter>) => patchStore(hub.store, { direct: { ...filter, ...fields } })
  // Chosen values stand in the order they were pressed: from ['a', 'b'], pressing a leaves ['b'],
  // and pressing it again gives ['b', 'a']. A new list is made each time.
  const toggle = (key: (typeof referenceFilterGroups)[number]['key'], value: string) => {
    const chosen = filter[key]
    change({ [key]: chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value] })
  }
  return (
    <SideDrawer
      title="필터 · 좁혀보기"
      onClose={close}
      foot={
        <div className={styles.answers}>
          <Button look="quiet" onClick={() => change({ favoritesOnly: false, fCountry: [], fGenre: [], fScore: [] })}>
            초기화
          </Button>
          <Button look="panel" onClick={close}>
            적용
          </Button>
        </div>
      }
    >
      <label className={styles.favorites}>
        <input
          type="checkbox"
          checked={filter.favoritesOnly}
          onChange={(event) => change({ favoritesOnly: event.target.checked })}
        />
        ⭐ 즐겨찾기한 것만 보기
      </label>
      {referenceFilterGroups.map(({ title, key, chips }) => (
        <fieldset key={key} className={styles.group}>
          <legend>{title}</legend>
          {chips.map(({ value, label }) => (
            <Chip key={value} isOn={filter[key].includes(value)} onClick={() => toggle(key, value)}>
              {label}
            </Chip>
          ))}
        </fieldset>
      ))}
    </SideDrawer>
  )
}
