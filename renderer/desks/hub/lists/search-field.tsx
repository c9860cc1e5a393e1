import { patchStore } from '../../../../common/store.ts'
import controls from '../frame/hub-controls.module.css'
import { useHub, useHubRecord } from '../state/hub.ts'

/** Narrows the lists by what the videos are called. The lists follow a moment later, so typing never waits for them. */
export function SearchField({ placeholder }: { readonly placeholder: string }) {
  const { store } = useHub()
  const search = useHubRecord((record) => record.search)
  return (
    <input
      className={controls.search}
      type="search"
      value={search}
      placeholder={placeholder}
      aria-label={placeholder}
      spellCheck={false}
      onChange={(event) => patchStore(store, { search: event.target.value.normalize('NFC') })}
    />
  )
}
