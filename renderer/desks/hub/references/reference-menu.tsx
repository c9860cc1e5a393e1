/*
 * Draws the menu of a saved reference and the question that follows from it. The menu's place and
 * item id stand in the hub record, the question in the reference layers: choosing an entry clears
 * the first and fills the second. The item's origin and the user's permission decide which actions
 * are offered, and the chosen action then picks the wording, the button's look and the consequence
 * that is told.
 */
import { hasPermission } from '../../../../common/account/permissions.ts'
import { type ReferenceItemAction, referenceItemActions } from '../../../../common/monitor/hub-choices.ts'
import { patchStore } from '../../../../common/store.ts'
import { DialogButton } from '../../../kit/dialogs/dialog-button.tsx'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import { MenuEntry, PopUpMenu } from '../../../kit/dialogs/pop-up-menu.tsx'
import { Icon } from '../../../kit/icon.tsx'
import { useHub, useHubRecord } from '../state/hub.ts'
import { askToRemove, confirmRemoval, useReferenceLayers } from './reference-layers.ts'
import styles from './reference-menu.module.css'

/**
 * The text for hiding starts with a space, because a drawn eye stands before it. The others bring
 * their own sign.
 */
const entryLabels: Readonly<Record<ReferenceItemAction, string>> = {
  'hide-base': ' 숨기기',
  'delete-base': '🗑 추천에서 삭제',
  'delete-mine': '🗑 삭제',
}

/** Opens at the pointer over a saved reference. */
export function ReferenceMenu() {
  const hub = useHub()
  const menu = useHubRecord(({ referenceMenu }) => referenceMenu)
  // Looked up by id in the current items, so the menu disappears by itself when its item leaves
  // the list.
  const item = useHubRecord(({ items, referenceMenu }) => items.find(({ id }) => id === referenceMenu?.itemId))
  if (!menu || !item) return null
  const close = () => patchStore(hub.store, { referenceMenu: null })
  const mayDelete = hasPermission(hub.office.session(), 'app.corpus')
  return (
    <PopUpMenu
      key={item.id}
      label={item.title}
      minWidth={160}
      place={() => ({ left: menu.x, top: menu.y })}
      onClose={close}
    >
      {referenceItemActions(item.origin, mayDelete).map((action) => (
        <MenuEntry
          key={action}
          onClick={() => {
            // Clears the menu before the question opens over the list.
            close()
            askToRemove(hub, item, action)
          }}
        >
          <span className={action === 'hide-base' ? undefined : styles.danger}>
            {action === 'hide-base' && <HiddenEye size={14} />}
            {entryLabels[action]}
          </span>
        </MenuEntry>
      ))}
    </PopUpMenu>
  )
}

const questions: Readonly<Record<ReferenceItemAction, string>> = {
  'delete-base': '🗑 추천 영상을 삭제할까요?',
  'delete-mine': '🗑 이 영상을 삭제할까요?',
  'hide-base': ' 이 영상을 숨길까요?',
}

/** Stays open until it is done, or says why it couldn't be. */
export function RemovalDialog() {
  // Works with the item as it was when the question was asked, so a refresh of the list doesn't
  // change the title under the user's eyes.
  const hub = useHub()
  const { removal } = useReferenceLayers()
  if (!removal) return null
  const { item, action, isBusy, problem } = removal
  const close = () => {
    // Stays open while the request runs. Were it closed midway, a failure would write `removal`
    // again and bring the dialog back.
    if (!isBusy) patchStore(hub.referenceLayers, { removal: null })
  }
  // The label is trimmed, since the question for hiding begins with the space that follows its
  // icon.
  return (
    <ModalLayer role="alertdialog" label={questions[action].trim()} className={styles.box} onClose={close}>
      <h2>
        {action === 'hide-base' && <HiddenEye size={18} />}
        {questions[action]}
      </h2>
      <p>
        <b>{item.title}</b>
        <br />
        <Consequence action={action} />
      </p>
      {problem && (
        <p className={styles.danger} role="alert">
          {`실패: ${problem}`}
        </p>
      )}
      <div className={styles.answers}>
        <DialogButton disabled={isBusy} onClick={close}>
          취소
        </DialogButton>
        <DialogButton
          look={action === 'hide-base' ? 'accent' : 'danger'}
          disabled={isBusy}
          onClick={() => void confirmRemoval(hub)}
        >
          {isBusy ? '처리 중…' : action === 'hide-base' ? '숨기기' : '삭제'}
        </DialogButton>
      </div>
    </ModalLayer>
  )
}

const HiddenEye = ({ size }: { readonly size: number }) => (
  <Icon
    path="M3 3l18 18M10.6 10.6a2 2 0 0 0 2.8 2.8M9.9 5.2A9.8 9.8 0 0 1 12 5c5 0 8.5 4.5 9.5 7a13 13 0 0 1-2.6 3.9M6.3 6.5C4.3 7.9 3 10 2.5 12c1 2.5 4.5 7 9.5 7 1.6 0 3-.4 4.3-1.1"
    size={size}
    strokeWidth={2}
    // Stands in the line, before its words.
    style={{ display: 'inline-block', verticalAlign: -3 }}
  />
)

/**
 * The three actions differ in reach: hiding changes the user's own list only, `delete-mine`
 * removes what the user saved, and `delete-base` takes the video from everybody's recommendations.
 */
function Consequence({ action }: { readonly action: ReferenceItemAction }) {
  if (action === 'delete-mine') return '내가 담은 영상이 목록에서 완전히 삭제돼요.'
  if (action === 'hide-base') {
    return '추천 영상이라 삭제되진 않고, 내 목록에서만 안 보이게 돼요. (다른 팀원에겐 그대로 보여요)'
  }
  return (
    <>
      공용 추천 목록에서 완전히 삭제되어 <b>모든 사용자</b>의 Tembry 작가 화면에서 사라져요. 각 사용자의 ‘내 영상’은
      유지돼요.
    </>
  )
}
