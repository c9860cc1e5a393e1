/*
 * Lets the user view and edit the details of one archived video, with its taxonomy levels, notes,
 * links and memo history. The edits live in a form that sets the stored values, the last settled
 * values and the current fields side by side; their differences tell what is unsaved. That unsaved
 * part is kept outside the component while the user types and laid over the stored values when the
 * drawer opens again. Saving and taxonomy changes go through the desktop service, then onChanged
 * tells the parent, and a changed item coming back is merged into the form during render.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import { referenceThumbnailUrl } from '../../../common/archive/reference-link.ts'
import {
  categoryOptions,
  countryOptions,
  defaultTaxonomy,
  mergeTaxonomyValues,
  subtypeOptions,
  taxonomyLevelLabels,
  ytTypes,
} from '../../../common/archive/taxonomy.ts'
import type { ReferenceItem, TaxonomyEntry, TaxonomyLevel } from '../../../common/references/reference-records.ts'
import { Button } from '../../kit/button.tsx'
import { copyText } from '../../kit/clipboard.ts'
import { useConfirm } from '../../kit/dialogs/confirm.tsx'
import { DialogHead } from '../../kit/dialogs/dialog-head.tsx'
import { usePrompt } from '../../kit/dialogs/prompt.tsx'
import { LoadedPicture } from '../../kit/loaded-picture.tsx'
import { keepText, textTaken, unfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { openLink } from '../../kit/service/open-link.ts'
import styles from './detail-drawer.module.css'
import {
  type DetailFields,
  openDetailForm,
  overlayOf,
  ownItemOf,
  pickDetailValue,
  refillDetailForm,
  unsavedDetails,
  withUnsavedDetails,
} from './detail-form.ts'
import { useFailureMessage } from './failure-message.ts'
import { LevelMenu } from './level-menu.tsx'
import { MemoHistory } from './memo-history.tsx'

interface ReferenceDetailDrawerProps {
  readonly item: ReferenceItem
  readonly taxonomy: readonly TaxonomyEntry[]
  readonly onClose: () => void
  /** Null while nobody can make a video of it. */
  readonly onMake: ((item: ReferenceItem) => void) | null
  readonly onChanged: () => void
  readonly onZoom: (picture: string) => void
  readonly onSubscribed: () => void
}

/**
 * The order sets both the layout and the numbers in the headings: category is shown as 1, country
 * as 5.
 */
const shownLevels: readonly TaxonomyLevel[] = ['category', 'subtype', 'bucket', 'yt_type', 'country']

/** One video of the archive with everything that the user knows of it. Shown anew for each video. */
export function ReferenceDetailDrawer(props: ReferenceDetailDrawerProps) {
  const { item, taxonomy, onClose, onMake, onChanged, onZoom, onSubscribed } = props
  const desktop = useDesktop()
  const confirm = useConfirm()
  const prompt = usePrompt()
  // Memoised because the effect below depends on this object; a new one on each render would run
  // the effect each time.
  const place = useMemo(() => ({ desk: 'archive', field: `details of ${item.id}` }), [item.id])
  const [form, setForm] = useState(() => withUnsavedDetails(openDetailForm(item), unfinishedText(place)))
  const [openMenu, setOpenMenu] = useState<TaxonomyLevel | null>(null)
  const [isSaving, setIsSaving] = useState(false)
  // The ref returned as `place` goes on the drawer element. With it, say can tell that the drawer
  // lies in a hidden page, and then shows a toast that names the video by this title instead of
  // setting the message.
  const { message, setMessage, say, place: drawer } = useFailureMessage(`‘${item.title}’ 상세페이지`)
  // Merged during render, so fields from an outdated item are not painted first. refillDetailForm
  // returns the same object when the stored fields are unchanged, and this identity is what ends
  // the loop: after setForm the next render finds nothing to take over. If the stored country
  // changes while a comment is being typed, the new country comes in and the comment stays.
  const current = refillDetailForm(form, item)
  if (current !== form) {
    setForm(current)
    setOpenMenu(null)
    setMessage(null)
  }
  const { fields } = current
  const unsaved = unsavedDetails(current)
  useEffect(() => {
    if (unfinishedText(place) !== unsaved) keepText(place, unsaved)
  }, [place, unsaved])
  // Applies the change to the newest form, not to the one of this render, because add and hide
  // call it after waiting for the service.
  const edit = (change: (fields: DetailFields) => DetailFields) =>
    setForm((now) => ({ ...now, fields: change(now.fields) }))
  // A closing menu clears the state only if it is still the open one. If country has opened and
  // bucket then reports that it closed, country stays open.
  const toggleMenu = useCallback(
    (level: TaxonomyLevel) => (isOpen: boolean) => setOpenMenu((now) => (isOpen ? level : now === level ? null : now)),
    [],
  )
  const pick = (level: TaxonomyLevel, value: string) => {
    edit((now) => pickDetailValue(now, level, value))
    setOpenMenu(null)
  }

  const add = async (level: TaxonomyLevel) => {
    // Keyed by level and not by video, so a value that could not be added is offered again in the
    // next prompt for that level, whichever video is shown.
    const refused = { desk: 'archive', field: `new ${level}` }
    const value = (
      await prompt({ title: `${taxonomyLevelLabels[level]} 추가`, initial: unfinishedText(refused) })
    )?.trim()
    if (!value) return
    keepText(refused, value)
    // Still the value from the render in which the add button was clicked, even though the prompt
    // has been awaited since. The comparison after the request therefore also notices a pick made
    // while the prompt was open.
    const before = fields[level]
    try {
      await desktop.referenceTaxonomyUpsert(level, value)
      textTaken(refused, value)
      // The user may have picked something else meanwhile.
      edit((now) => (now[level] === before ? pickDetailValue(now, level, value) : now))
      onChanged()
    } catch (failure) {
      say(failure, '태그 추가에 실패했습니다.')
    }
  }
  const hide = async (level: TaxonomyLevel, value: string) => {
    const agreed = await confirm({
      title: `"${value}" 항목을 삭제할까요?`,
      description: '목록에서 사라집니다 — 이미 이 값을 쓰는 영상의 기록은 그대로예요.',
      confirmLabel: '삭제',
      tone: 'light',
    })
    if (!agreed) return
    try {
      await desktop.referenceTaxonomyHide(level, value)
      // Clears the field only if it still holds the hidden value. Going through pickDetailValue
      // means that emptying a category or kind of video also empties the levels below it, except
      // country. This changes the form alone and becomes part of the record when the user saves.
      edit((now) => (now[level] === value ? pickDetailValue(now, level, '') : now))
      onChanged()
    } catch (failure) {
      say(failure, '태그 삭제에 실패했습니다.')
    }
  }
  // Works with the fields and unsaved text of the render in which the button was clicked, so what
  // is typed during the request is not sent. If the comment 'a' is sent and becomes 'ab'
  // meanwhile, settled gets 'a', the field keeps 'ab', and the comment still counts as unsaved.
  const save = async () => {
    setIsSaving(true)
    setMessage(null)
    try {
      // The user's own item is sent as a complete draft, with link, title and score; for other
      // items just the editable fields go out, under the item's id.
      if (item.origin === 'mine') await desktop.referenceUserItemSave(ownItemOf(item, fields))
      else await desktop.referenceOverlayUpsert(item.id, overlayOf(fields))
      textTaken(place, unsaved)
      // Whatever is typed from now on is newer than what comes back.
      setForm((now) => ({ ...now, settled: fields }))
      onChanged()
    } catch (failure) {
      say(failure, '저장에 실패했습니다.')
    } finally {
      setIsSaving(false)
    }
  }

  // Computed from the form and not from the stored item, so the category and subtype menus follow
  // a kind of video that was picked but not yet saved.
  const options: Readonly<Record<TaxonomyLevel, readonly string[]>> = {
    bucket: mergeTaxonomyValues(defaultTaxonomy.bucket, 'bucket', taxonomy),
    yt_type: mergeTaxonomyValues(ytTypes, 'yt_type', taxonomy),
    country: countryOptions(taxonomy),
    category: categoryOptions(fields.yt_type, taxonomy),
    subtype: subtypeOptions(fields.yt_type, fields.category, taxonomy),
  }
  const picture = referenceThumbnailUrl(item.url)
  return (
    <aside ref={drawer} className={styles.drawer} aria-label="상세페이지">
      <div className={styles.scroll}>
        <DialogHead title="상세페이지" onClose={onClose} />
        <div className={styles.picture}>
          <LoadedPicture src={picture} className={styles.image} />
          <button type="button" className={styles.zoom} onClick={() => onZoom(picture)}>
            확대
          </button>
        </div>
        <h2 className={styles.title}>{item.title}</h2>
        <ItemLinks url={item.url} onSubscribed={onSubscribed} />
        <div className={styles.levels}>
          {shownLevels.map((level, index) => (
            <section key={level} className={styles.box}>
              <h3 className={styles.boxTitle}>
                {`${index + 1}. ${taxonomyLevelLabels[level]}`}
                <button
                  type="button"
                  className={styles.add}
                  aria-label={`${taxonomyLevelLabels[level]} 추가`}
                  onClick={() => void add(level)}
                >
                  +
                </button>
              </h3>
              <LevelMenu
                level={level}
                value={fields[level]}
                options={options[level]}
                isOpen={openMenu === level}
                onToggle={toggleMenu(level)}
                onPick={(value) => pick(level, value)}
                onHide={(value) => void hide(level, value)}
              />
            </section>
          ))}
        </div>
        <label className={styles.box}>
          <span className={styles.boxTitle}>특이점</span>
          <textarea
            className={styles.area}
            rows={3}
            value={fields.feature}
            onChange={({ target }) => edit((now) => ({ ...now, feature: target.value }))}
          />
        </label>
        <section className={styles.box}>
          <label className={styles.areaLabel}>
            <span className={styles.boxTitle}>PD 코멘트</span>
            <textarea
              className={styles.area}
              rows={4}
              value={fields.comment}
              onChange={({ target }) => edit((now) => ({ ...now, comment: target.value }))}
            />
          </label>
          {message && (
            <p className={styles.message} role="alert">
              {message}
            </p>
          )}
          {unsaved && !isSaving && <p className={styles.note}>아직 저장하지 않은 내용이 있어요.</p>}
          <Button look="panel" disabled={isSaving} onClick={() => void save()}>
            {isSaving ? '저장 중...' : '상세페이지 저장'}
          </Button>
        </section>
        <MemoHistory key={item.id} item={item.id} />
      </div>
      {onMake && (
        <footer className={styles.foot}>
          <Button look="main" onClick={() => onMake(item)}>
            이 영상으로 제작
          </Button>
        </footer>
      )}
    </aside>
  )
}

function ItemLinks({ url, onSubscribed }: { readonly url: string; readonly onSubscribed: () => void }) {
  const desktop = useDesktop()
  const [isSubscribing, setIsSubscribing] = useState(false)
  const { message: status, setMessage: setStatus, say, place } = useFailureMessage('채널 구독')
  const subscribe = async () => {
    setIsSubscribing(true)
    setStatus(null)
    try {
      const { title, channel_id, channel_url } = await desktop.referenceSubscribeChannel(url)
      setStatus(`'${title || '채널'}' 구독됨 ✓`)
      onSubscribed()
      if (channel_url) {
        // Not awaited, so the button is released without waiting for the picture. onSubscribed
        // runs a second time once the picture is fetched, and a failure here leaves the success
        // message standing.
        desktop.referenceChannelFetchAvatar(channel_id, channel_url).then(onSubscribed, () => {
          // The channel has a letter in place of its picture.
        })
      }
    } catch (failure) {
      say(failure, '구독에 실패했습니다.')
    } finally {
      setIsSubscribing(false)
    }
  }
  return (
    <>
      <div ref={place} className={styles.links}>
        <Button look="tiny" onClick={() => openLink(desktop, url)}>
          원본 영상 열기 ↗
        </Button>
        <Button look="tiny" onClick={() => void copyText(url)}>
          링크복사
        </Button>
        <Button look="tiny" disabled={isSubscribing} onClick={() => void subscribe()}>
          {isSubscribing ? '구독 중…' : '＋ 채널 구독'}
        </Button>
      </div>
      {status && (
        <p className={styles.note} role="status">
          {status}
        </p>
      )}
    </>
  )
}
