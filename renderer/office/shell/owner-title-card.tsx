/*
 * Edits the title that stands under the user's name. What is typed or picked from the suggestions
 * stays a local draft until a save, which writes the title under the account's scope id and then
 * updates the shared room state, so the rest of the office sees it at once.
 */
import { useState } from 'react'
import { accountScopeId } from '../../../common/account/account-scope.ts'
import { Button } from '../../kit/button.tsx'
import { PanelCard } from '../../kit/panel-card.tsx'
import { TextField } from '../../kit/text-field.tsx'
import {
  clampOwnerTitle,
  defaultOwnerTitle,
  ownerTitleMaxLength,
  ownerTitleSuggestions,
  writeOwnerTitle,
} from '../sidebar/stored-owner-title.ts'
import { useOfficeRoom } from './office-room.ts'
import styles from './owner-title-card.module.css'

/** What the user calls themself under their name. */
export function OwnerTitleCard() {
  const { session, ownerTitle, setOwnerTitle } = useOfficeRoom()
  // Takes the room's title only on the first render, so `save` has to set the draft itself.
  const [typed, setTyped] = useState(ownerTitle)
  const title = clampOwnerTitle(typed)
  // Compares the clamped draft, so a difference that clamping removes leaves the save button
  // disabled.
  const changed = title !== ownerTitle
  const save = () => {
    // Enter calls this too, and the disabled button does not hold that back.
    if (!changed) return
    writeOwnerTitle(accountScopeId(session), title)
    // An emptied field is written as it is, but the room and the field go back to the default
    // title.
    setOwnerTitle(title || defaultOwnerTitle)
    setTyped(title || defaultOwnerTitle)
  }
  return (
    <PanelCard title="🏆 내 칭호" hint={`왼쪽 이름 아래 · ${ownerTitleMaxLength}자까지 · 이 컴퓨터에만`}>
      <div className={styles.row}>
        <TextField
          label="내 칭호"
          value={typed}
          // A blank at the end may be the one between two words.
          onChange={(text) => setTyped([...text.trimStart()].slice(0, ownerTitleMaxLength).join(''))}
          onEnter={save}
          placeholder={defaultOwnerTitle}
        />
        <Button look="main" onClick={save} disabled={!changed}>
          저장
        </Button>
      </div>
      <div className={styles.suggestions}>
        {ownerTitleSuggestions.map((suggestion) => (
          <button
            key={suggestion}
            type="button"
            className={styles.suggestion}
            aria-pressed={suggestion === title}
            onClick={() => setTyped(suggestion)}
          >
            {suggestion}
          </button>
        ))}
      </div>
    </PanelCard>
  )
}
