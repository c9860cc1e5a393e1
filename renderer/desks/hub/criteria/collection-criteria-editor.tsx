/*
 * Lets the user change what the selected folder collects, as a video form plus a list of rules of
 * which a video need meet only one. A folded header sums up both, and unfolding it shows the form
 * buttons, one row per rule, the presets and the warnings. Edits to the rules travel as functions
 * from old rules to new ones, up to `setFolderCriteria`, and the result comes back through the hub
 * record. Without a selected folder there is nothing to edit, and a single line tells which
 * criteria apply.
 */
import { useState } from 'react'
import { copyCriteria } from '../../../../common/monitor/collection-criteria.ts'
import { allChannels, type FolderForm, type HubFolder } from '../../../../common/monitor/hub-state.ts'
import type { FolderCriterion } from '../../../../common/monitor/monitor-records.ts'
import { compactCount } from '../../../../common/staff/video-texts.ts'
import { classNames } from '../../../kit/class-names.ts'
import { ignoreFailure } from '../../../kit/service/desktop-context.ts'
import { takeAllCriteriaPreset } from '../folders/criteria-presets.ts'
import { setFolderForm } from '../folders/folder-actions.ts'
import { selectedFolder } from '../folders/folder-choice.ts'
import { Chip } from '../frame/chip.tsx'
import { useHub, useHubRecord } from '../state/hub.ts'
import { canEditHub } from '../state/hub-record.ts'
import styles from './collection-criteria-editor.module.css'
import { CommitNumberInput } from './commit-number-input.tsx'
import { folderCriteriaOrDefault, setFolderCriteria } from './folder-criteria.ts'

/**
 * Typed by `FolderForm`, so a form added there doesn't compile until it has a label here.
 */
const formLabels: Readonly<Record<FolderForm, string>> = { shorts: '쇼츠', long: '롱폼', mixed: '혼합(기존)' }

const formButtons = [
  { form: 'shorts', label: '🩳 쇼츠' },
  { form: 'long', label: '🎬 롱폼' },
  { form: 'mixed', label: '쇼츠+롱폼' },
] as const

/**
 * Amounts that are added to a rule's view count, not set as its value: +1만 on 50,000 gives 60,000.
 */
const quickSteps = [
  { label: '1만', amount: 10_000 },
  { label: '5만', amount: 50_000 },
  { label: '10만', amount: 100_000 },
  { label: '50만', amount: 500_000 },
] as const

/** Rules that ask for more collect next to nothing, so they are probably a slip. */
const suspiciousViews = 10_000_000

const ruleText = ({ withinDays, minViews }: FolderCriterion): string => `${withinDays}일 ${compactCount(minViews)}↑`

/** What the selected folder collects: its videos' form, and from which age and view count on they are taken. */
export function CollectionCriteriaEditor() {
  const folderId = useHubRecord(selectedFolder)
  // All channels and the unassigned ones are selections without a stored folder, so this is
  // undefined for them.
  const folder = useHubRecord(({ hub }) => hub.folders.find(({ id }) => id === folderId))
  if (folder) return <FolderCriteria folder={folder} />
  return (
    <p className={styles.line}>
      {`📥 서버 수집 기준 · ${
        folderId === allChannels
          ? '각 폴더에 저장된 형식과 기준을 따릅니다.'
          : '미분류 채널은 쇼츠·롱폼 전역 기본 기준을 따릅니다.'
      }`}
    </p>
  )
}

function FolderCriteria({ folder }: { readonly folder: HubFolder }) {
  // React keeps this state when the selection goes from one folder to another, so an open form
  // stays open. Selecting all or unassigned channels unmounts it, and the next folder begins
  // folded.
  const [isExpanded, setExpanded] = useState(false)
  const isEditable = useHubRecord(canEditHub)
  const state = useHubRecord(({ hub }) => hub)
  const criteria = useHubRecord((record) => record.criteria)
  const rules = folderCriteriaOrDefault({ hub: state, criteria }, folder.id)
  return (
    <section
      className={classNames(styles.block, !isEditable && styles.offline)}
      title={isEditable ? undefined : '서버 연결 후 수집 기준을 편집할 수 있어요'}
      aria-label="서버 수집 기준"
    >
      <button
        type="button"
        className={styles.header}
        aria-expanded={isExpanded}
        disabled={!isEditable}
        onClick={() => setExpanded(!isExpanded)}
      >
        <b className={classNames(isExpanded && styles.open)}>📥 서버 수집 기준</b>
        <span>{`· ${formLabels[folder.form]} · ${rules.map(ruleText).join(' 또는 ')}`}</span>
        <span className={styles.toggle}>{isExpanded ? '닫기 ▲' : '변경 ▼'}</span>
      </button>
      {isExpanded && <CriteriaForm folder={folder} rules={rules} isEditable={isEditable} />}
    </section>
  )
}

interface CriteriaFormProps {
  readonly folder: HubFolder
  readonly rules: readonly FolderCriterion[]
  readonly isEditable: boolean
}

function CriteriaForm({ folder, rules, isEditable }: CriteriaFormProps) {
  const hub = useHub()
  // `usesPreset` separates the two callers: the form buttons pass false, the presets pass true
  // after the user has confirmed.
  const setForm = (form: FolderForm, usesPreset: boolean) =>
    ignoreFailure(setFolderForm(hub, folder.id, form, usesPreset))
  // Takes a function instead of finished rules, so that an edit is applied to the latest rules and
  // not to those last drawn. The promise is handed on because the number fields wait for it.
  const setRules = (change: (rules: readonly FolderCriterion[]) => readonly FolderCriterion[]) =>
    setFolderCriteria(hub, folder.id, change)
  // A row changes only the rule at its own index. `flatMap` puts the new rule in its place, or
  // nothing when the row passes null: removing index 1 from [a, b, c] leaves [a, c].
  return (
    <div className={styles.form}>
      <div className={styles.row}>
        영상 형식
        {formButtons.map(({ form, label }) => (
          <Chip key={form} isOn={folder.form === form} onClick={() => setForm(form, false)}>
            {label}
          </Chip>
        ))}
        {folder.form === 'mixed' && <small>기존 폴더 호환값입니다. 가능하면 실제 형식을 골라주세요.</small>}
      </div>
      {rules.map((rule, index) => (
        <RuleRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a rule is nothing but its place and its two numbers
          key={index}
          rule={rule}
          isOnly={rules.length === 1}
          isEditable={isEditable}
          onChange={(next) =>
            setRules((latest) => latest.flatMap((other, at) => (at === index ? (next ?? []) : other)))
          }
        />
      ))}
      <PresetRow folder={folder} rules={rules} setRules={setRules} setForm={setForm} />
      <Warnings rules={rules} />
      <p className={styles.foot}>
        💡 형식과 조건은 <b>{`「${folder.name}」 폴더에만`}</b> 서버 저장되고 다른 PC에도 자동으로 동기화돼요. 기준이나
        형식을 바꾸면 서버가 이 폴더 채널만 다시 수집하도록 표시합니다.
      </p>
    </div>
  )
}

interface RuleRowProps {
  readonly rule: FolderCriterion
  /**
   * Hides the delete button on the last rule, so a folder can't be left without rules from here.
   */
  readonly isOnly: boolean
  readonly isEditable: boolean
  /** Null takes the rule away. */
  readonly onChange: (next: FolderCriterion | null) => Promise<void>
}

function RuleRow({ rule, isOnly, isEditable, onChange }: RuleRowProps) {
  const { withinDays, minViews } = rule
  // For the chips, which have nowhere to show a failure. The number fields get the bare `onChange`
  // instead, since they wait for its promise and fall back to the stored value when it ends.
  const change = (next: FolderCriterion | null) => ignoreFailure(onChange(next))
  return (
    <div className={styles.row}>
      올라온 지
      <CommitNumberInput
        value={withinDays}
        kind="days"
        label="며칠 안에 올라온 영상"
        disabled={!isEditable}
        onCommit={(days) => onChange({ ...rule, withinDays: days })}
      />
      일 안 · 조회수
      <CommitNumberInput
        value={minViews}
        kind="views"
        label="최소 조회수"
        disabled={!isEditable}
        onCommit={(views) => onChange({ ...rule, minViews: views })}
      />
      {`이상 (${compactCount(minViews)})`}
      {quickSteps.map(({ label, amount }) => (
        <Chip
          key={label}
          title={`조회수 ${label} 더하기`}
          onClick={() => change({ ...rule, minViews: minViews + amount })}
        >
          {`+${label}`}
        </Chip>
      ))}
      {minViews > 0 && (
        <Chip title="0으로 지우기" onClick={() => change({ ...rule, minViews: 0 })}>
          지우기
        </Chip>
      )}
      {!isOnly && (
        <Chip title="이 조건 삭제" label="이 조건 삭제" onClick={() => change(null)}>
          ✕
        </Chip>
      )}
    </div>
  )
}

interface PresetRowProps extends Pick<CriteriaFormProps, 'folder' | 'rules'> {
  readonly setRules: (change: (rules: readonly FolderCriterion[]) => readonly FolderCriterion[]) => Promise<void>
  readonly setForm: (form: FolderForm, usesPreset: boolean) => void
}

/**
 * The length is checked because `every` is true for an empty list. Days play no part: a single
 * rule of 30 days and 0 views takes all, but adding a second one with 100,000 views makes this
 * false.
 */
const takesAll = (rules: readonly FolderCriterion[]): boolean =>
  rules.length > 0 && rules.every(({ minViews }) => minViews <= 0)

function PresetRow({ folder, rules, setRules, setForm }: PresetRowProps) {
  const { office } = useHub()
  // Shared by the presets, which replace what the folder has now and therefore ask first. `run` is
  // called only on a yes.
  const ask = async (title: string, description: string, confirmLabel: string, run: () => void) => {
    if (await office.confirm({ title, description, confirmLabel, danger: false })) run()
  }
  // `rulesText` only feeds the question; what is sent is the form together with the preset flag.
  // If the preset's numbers change, the texts passed in here have to change too.
  const askForPreset = (form: 'shorts' | 'long', name: string, rulesText: string) =>
    void ask(
      `「${folder.name}」를 ${name} 기준으로 바꿀까요?`,
      `${name} 형식과 ${rulesText} 기준을 함께 서버에 저장합니다.`,
      '이걸로',
      () => setForm(form, true),
    )
  // Replaces all rules, whatever the latest ones are, and leaves the folder's form as it is.
  const askForAll = () =>
    void ask(
      `「${folder.name}」를 전부 담기로 바꿀까요?`,
      '조회수 문턱을 없애고 최근 30일 영상을 전부 담습니다. 조회수 문턱은 유닛을 아껴주지 않아요 — 상세는 어차피 다 받아오고 문턱 미달을 버리기만 합니다. 좁혀 보실 땐 필터를 쓰세요(필터는 언제든 되돌릴 수 있지만, 안 담긴 영상은 못 되살립니다).',
      '전부 담기',
      () => ignoreFailure(setRules(() => copyCriteria(takeAllCriteriaPreset))),
    )
  const mark = (isCurrent: boolean) => (isCurrent ? ' ← 현재' : '')
  // An added rule goes to the end of the latest list with 3 days and 150,000 views as a starting
  // point, and is stored right away. Its row then lets the user adjust it.
  return (
    <div className={styles.row}>
      <Chip
        title="조건을 하나 더 — 하나만 맞아도 담깁니다. 롱폼용 낮은 기준을 따로 걸 때 쓰세요"
        onClick={() => ignoreFailure(setRules((latest) => [...latest, { withinDays: 3, minViews: 150_000 }]))}
      >
        ＋ 조건 추가
      </Chip>
      <Chip isOn={takesAll(rules)} title="날짜·조회수로 안 자르고 유튜브가 주는 대로 전부 — 권장" onClick={askForAll}>
        {`📦 전부 담기 (날짜·문턱 없음)${mark(takesAll(rules))}`}
      </Chip>
      <Chip onClick={() => askForPreset('shorts', '쇼츠', '7일 안 10만 이상 · 1일 안 1만 이상')}>
        {`🩳 쇼츠 기준 (10만 · 1만)${mark(folder.form === 'shorts')}`}
      </Chip>
      <Chip onClick={() => askForPreset('long', '롱폼', '7일 안 5천 이상 · 1일 안 1천 이상')}>
        {`🎬 롱폼 기준 (5천 · 1천)${mark(folder.form === 'long')}`}
      </Chip>
    </div>
  )
}

function Warnings({ rules }: { readonly rules: readonly FolderCriterion[] }) {
  // One matching rule is enough, so only videos below the lowest threshold are missed whatever
  // their age. With rules of 100,000 and 10,000 views the warning names 10,000; if one of them
  // asks for 0, it doesn't appear. The warning about very high counts looks at each rule by
  // itself, so both can show at once.
  const least = Math.min(...rules.map(({ minViews }) => minViews))
  return (
    <>
      {rules.some(({ minViews }) => minViews >= suspiciousViews) && (
        <p className={styles.warning}>
          ⚠ 조회수 기준이 <b>1000만 이상</b>으로 잡힌 조건이 있어요 — 이러면 거의 아무것도 안 담깁니다. 잘못 입력된 값
          같으면 위 버튼으로 되돌려 주세요.
        </p>
      )}
      {!takesAll(rules) && least > 0 && (
        <p className={styles.warning}>
          ⚠ 지금은 <b>{`조회수 ${compactCount(least)} 미만은 아예 안 담습니다.`}</b> 나중에 필터를 다 꺼도 그 영상은
          없어요 — <b>수집은 되돌릴 수 없습니다.</b> 조회수 문턱은 유닛을 아껴주지도 않아요(상세는 어차피 전부 받고 문턱
          미달을 버립니다). 좁혀 보시려면 <b>필터</b>를 쓰세요.
        </p>
      )}
    </>
  )
}
