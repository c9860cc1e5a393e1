/*
 * Puts a modal question over the desk for as long as sync is 'awaiting-legacy'. Either button
 * hands its answer to folders.answerLegacy: true brings the old folders in, false starts without
 * them. Nothing here closes the dialog; it goes when sync moves on to another state, and until
 * then the backdrop and onClose do nothing.
 */
import { useId, useRef } from 'react'
import { DialogButton } from '../../../kit/dialogs/dialog-button.tsx'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import { useHub, useHubRecord } from '../state/hub.ts'
import styles from './legacy-question.module.css'

/** Asks once what becomes of folders from before accounts. There is no way past it but an answer. */
export function LegacyQuestion() {
  const { folders } = useHub()
  const isOpen = useHubRecord((record) => record.sync === 'awaiting-legacy')
  // Gets the focus first, so that a hasty Enter doesn't bring in folders that may belong to
  // somebody else.
  const startAnew = useRef<HTMLButtonElement>(null)
  const id = useId()
  if (!isOpen) return null
  return (
    <ModalLayer
      role="alertdialog"
      labelledBy={`${id}-title`}
      describedBy={`${id}-text`}
      initialFocus={startAnew}
      className={styles.box}
      closeOnBackdrop={false}
      onClose={() => undefined}
    >
      <h2 id={`${id}-title`} className={styles.title}>
        이 PC의 예전 폴더를 가져올까요?
      </h2>
      <p id={`${id}-text`} className={styles.text}>
        서버에는 아직 폴더가 없고, 계정 구분 전 방식으로 저장된 폴더 데이터가 이 PC에 남아 있습니다. 본인 데이터가 맞을
        때만 가져와 주세요. 선택한 뒤에는 모든 PC에서 같은 폴더를 사용합니다.
      </p>
      <div className={styles.answers}>
        <DialogButton ref={startAnew} onClick={() => void folders.answerLegacy(false)}>
          새로 시작
        </DialogButton>
        <DialogButton look="accent" onClick={() => void folders.answerLegacy(true)}>
          예전 폴더 가져오기
        </DialogButton>
      </div>
    </ModalLayer>
  )
}
