/*
 * Lists the named skills with a switch, an edit and a delete button for each, and opens an editor
 * below them for one draft at a time. The draft isn't React state: it is kept as JSON in the
 * unfinished text of the desk, so each keystroke goes out through setDraft and comes back through
 * readDraft on the next render. Starting a new skill or editing a listed one replaces the draft
 * that was there. The skills themselves are never changed here: every change is sent as an op
 * through onOp, and the list shows whatever the skills prop holds.
 */
import { useState } from 'react'
import { parseJson, recordOf } from '../../../../common/json-fields.ts'
import { flag, text } from '../../../../common/json-shape.ts'
import type { TasteMemoryOp, TasteSkill } from '../../../../common/longform/taste-memory.ts'
import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { Button } from '../../../kit/button.tsx'
import { ConfirmDialog } from '../../../kit/dialogs/confirm.tsx'
import { unfinishedText, useUnfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import styles from './taste-panel.module.css'

/**
 * Holds the fields as they were typed, outer spaces included. isNew decides three things: whether
 * the name can be edited, whether a clash of names is looked for, and whether saving also switches
 * the skill on.
 */
interface SkillDraft {
  readonly name: string
  readonly body: string
  readonly isNew: boolean
}

/** Null while none is being written. */
function readDraft(stored: string): SkillDraft | null {
  // The parse runs before the test for an empty text, so parseJson and recordOf have to bear an
  // empty string without throwing. What they give for it is then dropped in favour of null.
  const { name, body, isNew } = recordOf(parseJson(stored))
  return stored ? { name: text(name), body: text(body), isNew: flag(isNew) } : null
}

interface TasteSkillsProps {
  readonly skills: readonly TasteSkill[]
  /**
   * Resolves to false when the op could not be written down; save relies on that to bring the
   * draft back.
   */
  readonly onOp: (op: TasteMemoryOp) => Promise<boolean>
}

/** Wishes that go together under a name: for every piece while they are on, else for the one that asks for them. */
export function TasteSkills({ skills, onOp }: TasteSkillsProps) {
  // save looks the same text up again by this desk and field, so the two places must name the same
  // pair.
  const unfinished = useUnfinishedText(chatPd, 'skill')
  const draft = readDraft(unfinished.text)
  // The name of the skill whose removal waits for a yes in the dialog; null while no dialog is
  // open.
  const [leaving, setLeaving] = useState<string | null>(null)
  // No draft is stored as the empty string, which readDraft turns back into null. A draft with
  // empty fields is still a non-empty JSON text, so a new skill opens the editor before anything
  // is typed.
  const setDraft = (skill: SkillDraft | null) => unfinished.type(skill ? JSON.stringify(skill) : '')
  const save = async (skill: SkillDraft) => {
    // Cleared before the wait, so the editor closes at once. The skill parameter still holds the
    // texts in case they have to come back.
    setDraft(null)
    const { name, body, isNew } = skill
    // Only a new skill carries active: true. An edit leaves the key out, so it says nothing about
    // the switch: a new 감동판 sends kind, name, body and active, an edited one just the first three.
    const isWritten = await onOp({ kind: 'saveSkill', name, body, ...(isNew && { active: true }) })
    // What couldn't be written down is there to be sent again.
    if (!isWritten && unfinishedText({ desk: chatPd, field: 'skill' }) === '') setDraft(skill)
  }
  return (
    <section className={styles.section}>
      <div className={styles.row}>
        <h3 className={styles.grow}>
          스킬{' '}
          <small>
            {`이름 붙인 지시 묶음 · ${skills.length}개(켜짐 ${skills.filter(({ active }) => active).length})`}
          </small>
        </h3>
        {!draft && (
          <Button look="tiny" onClick={() => setDraft({ name: '', body: '', isNew: true })}>
            + 새 스킬
          </Button>
        )}
      </div>
      <p className={styles.note}>
        켜 둔 스킬은 매 편 적용돼요. 대화에서 「감동판 스킬로 만들어 줘」처럼 이름을 부르면 그 편에만 적용돼요.
      </p>
      {skills.length === 0 && !draft && (
        <p className={styles.note}>
          아직 없어요. 예: 「짧게」 = 8분 안팎, 육성 위주 · 「감동판」 = 눈물 포인트 셋, 마지막은 헤어짐 장면.
        </p>
      )}
      <ul className={styles.list}>
        {skills.map(({ name, body, active }) => (
          <li key={name} className={styles.row}>
            <button
              type="button"
              className={styles.switch}
              aria-pressed={active}
              aria-label={`${name} ${active ? '켜짐' : '꺼짐'}`}
              title={active ? '끄기' : '켜기'}
              onClick={() => void onOp({ kind: 'setSkillActive', name, active: !active })}
            >
              {active ? '켜짐' : '꺼짐'}
            </button>
            <span className={styles.skill}>
              <b>{name}</b>
              <small>{body.split('\n')[0]}</small>
            </span>
            <Button
              look="tiny"
              title="고치기"
              label={`${name} 고치기`}
              onClick={() => setDraft({ name, body, isNew: false })}
            >
              ✎
            </Button>
            <Button look="tiny" title="지우기" label={`${name} 지우기`} onClick={() => setLeaving(name)}>
              ✕
            </Button>
          </li>
        ))}
      </ul>
      {leaving !== null && (
        <ConfirmDialog
          options={{
            title: `「${leaving}」 스킬을 지울까요?`,
            description: '적어 두신 지시가 사라져요.',
            confirmLabel: '지우기',
          }}
          onSettle={(isSure) => {
            // Closes the dialog for a yes and a no alike. The name is still at hand for the op
            // below, since leaving keeps its value within this render.
            setLeaving(null)
            if (isSure) void onOp({ kind: 'removeSkill', name: leaving })
          }}
        />
      )}
      {draft && (
        <SkillEditor
          draft={draft}
          isTaken={draft.isNew && skills.some(({ name }) => isSameName(name, draft.name))}
          onDraft={setDraft}
          onSave={(skill) => void save(skill)}
        />
      )}
    </section>
  )
}

/** As files on most computers go by their names. */
const isSameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase()

interface SkillEditorProps {
  readonly draft: SkillDraft
  /** A new skill must not write over the one that has its name. */
  readonly isTaken: boolean
  /**
   * Null gives the draft up and closes the editor.
   */
  readonly onDraft: (draft: SkillDraft | null) => void
  /**
   * Gets the draft with its name and body trimmed, neither of them empty.
   */
  readonly onSave: (skill: SkillDraft) => void
}

/**
 * Keeps no state of its own: both fields show the draft and hand a changed copy to onDraft. The
 * name of an existing skill is read-only because ops address a skill by its name alone, so a save
 * under another name would not reach the one being edited.
 */
function SkillEditor({ draft, isTaken, onDraft, onSave }: SkillEditorProps) {
  // The trimmed texts serve the button and the save, while the fields keep showing the raw draft.
  // Trimming the draft itself would swallow the space after a word before the next word could be
  // typed.
  const name = draft.name.trim()
  const body = draft.body.trim()
  return (
    <div className={styles.editor}>
      <input
        aria-label="스킬 이름"
        placeholder="스킬 이름 (예: 짧게, 감동판)"
        value={draft.name}
        readOnly={!draft.isNew}
        onChange={(event) => onDraft({ ...draft, name: event.target.value })}
      />
      <textarea
        rows={5}
        aria-label="스킬 내용"
        placeholder="Sabeth에게 줄 지시를 그대로 적으세요. 예: 8분 안팎으로 짧게. 나레이션은 줄이고 육성 위주로. 마지막은 헤어짐 장면."
        value={draft.body}
        onChange={(event) => onDraft({ ...draft, body: event.target.value })}
      />
      {isTaken && (
        <p className={styles.note} role="alert">
          같은 이름의 스킬이 있어요 — 이름을 바꾸거나, 그 스킬의 ✎ 로 고쳐 주세요.
        </p>
      )}
      <div className={styles.answers}>
        <Button look="quiet" onClick={() => onDraft(null)}>
          취소
        </Button>
        <Button
          look="panel"
          disabled={name === '' || body === '' || isTaken}
          onClick={() => onSave({ ...draft, name, body })}
        >
          {`저장${draft.isNew ? ' · 켜 두기' : ''}`}
        </Button>
      </div>
    </div>
  )
}
