import { useState } from 'react'
import { defaultTargetMinutes } from '../../../../common/longform/length-targets.ts'
import type { TasteMemory, TasteMemoryOp } from '../../../../common/longform/taste-memory.ts'
import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { Button } from '../../../kit/button.tsx'
import { ModalLayer } from '../../../kit/dialogs/modal-layer.tsx'
import { unfinishedText, useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import styles from './taste-panel.module.css'
import { TasteSkills } from './taste-skills.tsx'

interface TasteMemoryPanelProps {
  readonly memory: TasteMemory
  /** Tells whether the change was written down. */
  readonly onOp: (op: TasteMemoryOp) => Promise<boolean>
  readonly onOpenFolder: () => void
  readonly onClose: () => void
}

/** What the user wants of every piece, to be read and changed by hand. Shows what is written down, and nothing else. */
export function TasteMemoryPanel({ memory, onOp, onOpenFolder, onClose }: TasteMemoryPanelProps) {
  const { account, rules, skills, targetMinutes } = memory
  const [length, setLength] = useState(() => String(targetMinutes ?? ''))
  const [sentLength, setSentLength] = useState(length)
  const sendLength = (text: string) => {
    setLength(text)
    if (text === sentLength) return
    setSentLength(text)
    void onOp({ kind: 'setTargetMinutes', minutes: text === '' ? null : Number(text) })
  }
  const close = () => {
    // A press beside the panel takes no focus from the field.
    sendLength(length)
    onClose()
  }
  return (
    <ModalLayer label="취향 노트" className={styles.panel} onClose={close}>
      <header className={styles.head}>
        <div>
          <h2>📒 취향 노트</h2>
          <p className={styles.note}>
            Sabeth가 매 편 지키는 대표님의 지시예요. 대화창에서 말해도 여기에 쌓이고, 여기서 고치면 다음 편부터 그대로
            가요. · {account === '기본' ? '이 컴퓨터' : account} 칸
          </p>
        </div>
        <Button look="tiny" title="메모장으로 직접 고쳐도 돼요" onClick={onOpenFolder}>
          📁 폴더 열기
        </Button>
        <Button look="tiny" onClick={close}>
          닫기
        </Button>
      </header>
      <section className={styles.section}>
        <h3>
          상시 지시 <small>{`모든 편에 적용 · ${rules.length}개`}</small>
        </h3>
        {rules.length === 0 && (
          <p className={styles.note}>
            아직 없어요. 대화창에서 「앞으로는 인트로에 채널 슬로건 넣어 줘」처럼 말하거나, 아래에 적어 두세요.
          </p>
        )}
        <ul className={styles.list}>
          {rules.map((rule, index) => (
            <li key={rule} className={styles.row}>
              <span className={styles.grow}>{rule}</span>
              <Button
                look="tiny"
                title="지우기"
                label={`「${rule}」 지우기`}
                onClick={() => void onOp({ kind: 'removeRule', index, text: rule })}
              >
                ✕
              </Button>
            </li>
          ))}
        </ul>
        <NewRule onAdd={(text) => onOp({ kind: 'addRule', text })} />
      </section>
      <section className={styles.section}>
        <h3>영상 길이</h3>
        <div className={styles.row}>
          <input
            className={styles.minutes}
            inputMode="numeric"
            aria-label="영상 길이(분)"
            placeholder={String(defaultTargetMinutes)}
            value={length}
            onChange={(event) => setLength(event.target.value.replaceAll(/\D/g, '').slice(0, 2))}
            onBlur={() => sendLength(length)}
            onKeyDown={(event) => {
              if (event.key === 'Enter') event.currentTarget.blur()
            }}
          />
          <span className={styles.grow}>분 안팎</span>
          {targetMinutes !== null && (
            <Button look="tiny" onClick={() => sendLength('')}>
              {`기본(${defaultTargetMinutes}분)으로`}
            </Button>
          )}
        </div>
        <p className={styles.note}>
          대본 분량이 이 길이에 맞춰 나와요(3~40분). 대화에서 「10분대로 만들어 줘」라고 말해도 바뀌어요.
        </p>
      </section>
      <TasteSkills skills={skills} onOp={onOp} />
    </ModalLayer>
  )
}

function NewRule({ onAdd }: { readonly onAdd: (text: string) => Promise<boolean> }) {
  const { text, type, taken } = useUnfinishedText(chatPd, 'rule')
  const rule = text.trim()
  const add = async () => {
    if (rule === '') return
    taken(text)
    // What couldn't be written down is there to be sent again.
    if (!(await onAdd(rule)) && unfinishedText({ desk: chatPd, field: 'rule' }) === '') type(rule)
  }
  return (
    <div className={styles.row}>
      <input
        className={styles.grow}
        aria-label="새 상시 지시"
        placeholder="예: 시청자 호칭은 「여러분」 · 마지막엔 구독 부탁 한 줄"
        value={text}
        onChange={(event) => type(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === 'Enter' && !event.nativeEvent.isComposing) void add()
        }}
      />
      <Button look="panel" disabled={rule === ''} onClick={() => void add()}>
        추가
      </Button>
    </div>
  )
}
