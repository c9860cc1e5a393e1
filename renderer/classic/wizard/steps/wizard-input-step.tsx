/*
 * Edits the addresses and choices that a job starts from, with each change written straight into
 * the wizard's record. Mode 'B' decides the shape of the form: it brings the count slider and the
 * preset and template lists, while the other modes bring the reference address instead. Nothing is
 * submitted here, and hiding a field does not clear its value. The Gemini key is only looked at;
 * changing it goes through the room's settings opener.
 */
import { patchStore } from '../../../../common/store.ts'
import { classNames } from '../../../kit/class-names.ts'
import { Button } from '../../../kit/classic/button.tsx'
import { Field, TextInput } from '../../../kit/classic/form.tsx'
import { Card, PageTitle, Paragraph } from '../../../kit/classic/surface.tsx'
import { Icon, iconPaths } from '../../../kit/icon.tsx'
import { useWizardRecord, useWizardRoom } from '../wizard-room.ts'
import styles from './wizard-steps.module.css'

/**
 * Made once for both address fields, since a React element is immutable and may stand in several
 * places.
 */
const linkIcon = <Icon path={iconPaths.link} size={16} />

/** Which film is cut, and how. */
export function WizardInputStep() {
  const { store } = useWizardRoom().wizard
  // The form reads many fields, so it takes the record whole. The selector hands back the record
  // itself and not an object built anew on each call.
  const record = useWizardRecord((whole) => whole)
  // Modes 'A' and 'C' both fall on the other side of this test and get the same two address
  // fields.
  const isCurated = record.mode === 'B'
  // The slider is read through valueAsNumber, so the record's count stays a number from 1 to 10
  // and does not turn into text. The preset and template lists are left out while empty, so no
  // heading stands over nothing. The key is trimmed before the test, so one made of spaces counts
  // as missing.
  return (
    <section className={styles.page}>
      <PageTitle>{isCurated ? '원본 영상 주소를 넣어주세요' : '레퍼런스와 원본 영상 주소를 넣어주세요'}</PageTitle>
      <Paragraph>유튜브 주소만 있으면 돼요. 영상 자체를 받지 않으니까 빠르고 가벼워요.</Paragraph>
      <Card style={{ display: 'grid', gap: 20 }}>
        {!isCurated && (
          <Field label="본떠서 만들 레퍼런스 쇼츠" hint="이미 잘 만들어진 1~3분 영상" required>
            <TextInput
              type="url"
              value={record.referenceUrl}
              prefix={linkIcon}
              placeholder="https://www.youtube.com/shorts/…"
              onChange={(referenceUrl) => patchStore(store, { referenceUrl })}
            />
          </Field>
        )}
        <Field label="자를 원본 영상" hint="최대 8시간" required>
          <TextInput
            type="url"
            value={record.sourceUrl}
            prefix={linkIcon}
            placeholder="https://www.youtube.com/watch?v=…"
            onChange={(sourceUrl) => patchStore(store, { sourceUrl })}
          />
        </Field>
        {isCurated && (
          <Field label="몇 개의 쇼츠를 만들까요?" hint="1~10개">
            <span className={styles.slider}>
              <input
                type="range"
                min={1}
                max={10}
                value={record.shortsCount}
                onChange={(event) => patchStore(store, { shortsCount: event.target.valueAsNumber })}
              />
              <b>{`${record.shortsCount}개`}</b>
            </span>
          </Field>
        )}
        {isCurated && record.presets.length > 0 && (
          <Choices
            label="리메이크 스타일"
            hint="Gemini 가 이 스타일로 각 구간을 리믹스해요"
            columns
            chosen={record.presetId}
            options={record.presets.map(({ id, name, summary, kind }) => ({
              id,
              name,
              note: summary,
              tag: kind === 'remake' ? '체인' : null,
            }))}
            onChoose={(presetId) => patchStore(store, { presetId })}
          />
        )}
        {isCurated && record.templates.length > 0 && (
          <Choices
            label="컷 구조 템플릿"
            hint="쇼츠 한 편의 슬롯 구성 방식"
            chosen={record.templateId}
            options={record.templates.map(({ id, label, description }) => ({ id, name: label, note: description }))}
            onChoose={(templateId) => patchStore(store, { templateId })}
          />
        )}
        <GeminiKeyNotice hasKey={record.geminiKey.trim() !== ''} isRequired={isCurated} />
        <p className={classNames(styles.notice, styles.warn)}>
          <Icon path={iconPaths.bell} size={16} />
          <span>
            <b>참고 — </b>한국어 자막이 자동 추출 가능한 영상이어야 해요. 자막이 없는 영상은 아직 지원하지 않아요.
          </span>
        </p>
      </Card>
    </section>
  )
}

/**
 * Describes a group of buttons of which one is chosen. The owner keeps the chosen id and changes
 * it in onChoose; the group holds no choice of its own.
 */
interface ChoicesProps {
  readonly label: string
  readonly hint: string
  readonly columns?: boolean
  /**
   * Compared with the id of each option; a value that matches none leaves all buttons unpressed.
   */
  readonly chosen: string
  readonly options: readonly {
    readonly id: string
    readonly name: string
    readonly note: string
    /**
     * A short mark beside the name. Null, absent and empty all show nothing.
     */
    readonly tag?: string | null
  }[]
  readonly onChoose: (id: string) => void
}

/**
 * A fieldset with a legend lets assistive technology announce label and hint as the name of the
 * group, while aria-pressed tells which option is chosen. Pressing the chosen option again calls
 * onChoose with the same id, so a choice can be replaced here but not taken back.
 */
function Choices({ label, hint, columns = false, chosen, options, onChoose }: ChoicesProps) {
  return (
    <fieldset className={styles.choices}>
      <legend>
        {label}
        <small>{` · ${hint}`}</small>
      </legend>
      <div className={classNames(styles.options, columns && styles.twoColumns)}>
        {options.map(({ id, name, note, tag }) => (
          <button key={id} type="button" aria-pressed={id === chosen} onClick={() => onChoose(id)}>
            <b>
              {name}
              {tag && <i>{tag}</i>}
            </b>
            <span>{note}</span>
          </button>
        ))}
      </div>
    </fieldset>
  )
}

/**
 * Takes only whether a key exists, so the key itself does not reach the notice. A present key
 * gives the confirmation whatever isRequired says. Without a key, isRequired picks between the
 * error look, for work that cannot go on, and the warning look, for work that goes on with less.
 */
function GeminiKeyNotice({ hasKey, isRequired }: { readonly hasKey: boolean; readonly isRequired: boolean }) {
  const { openSettings } = useWizardRoom()
  if (hasKey) {
    return (
      <p className={classNames(styles.notice, styles.ok)}>
        <Icon path={iconPaths.check} size={16} strokeWidth={2.2} />
        <span>
          <b>Gemini API 키 등록됨</b> · 자동으로 사용돼요
        </span>
        <button type="button" onClick={openSettings}>
          키 변경 →
        </button>
      </p>
    )
  }
  return (
    <div className={classNames(styles.notice, isRequired ? styles.error : styles.warn)}>
      <Icon path={iconPaths.key} size={16} />
      <span>
        <b>{isRequired ? 'Gemini API 키가 필요해요' : 'Gemini API 키가 없어요'}</b>
        <br />
        {isRequired
          ? '자동 큐레이션은 AI 호출에 키가 필수예요. 설정에서 한 번만 등록하면 다음부터는 자동으로 쓰여요.'
          : '키가 없으면 매칭만으로 작업해요. AI 보충 + 자막 추천을 쓰려면 설정에서 등록하세요.'}
      </span>
      <Button kind="secondary" size="sm" onClick={openSettings}>
        설정 열기
      </Button>
    </div>
  )
}
