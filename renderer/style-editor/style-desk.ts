import { useState } from 'react'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { failureSentence } from '../kit/texts/task-errors.ts'
import { type ReferenceOverlay, readReferenceOverlay, saveReferenceOverlay } from './reference-overlay.ts'
import { loadStyleProfile, type StyleProfile, saveStyleProfile } from './style-profile.ts'
import { styledMember } from './styled-members.ts'
import { usePicture, usePictureChoice } from './use-picture.ts'
import { type Change, useSavedRecord } from './use-saved-record.ts'

/** All that the parts of the style editor share: the member's style, its pictures, and what changes them. */
export type StyleDesk = ReturnType<typeof useStyleDesk>

export function useStyleDesk(member: string) {
  const [style, change] = useSavedRecord({
    load: () => loadStyleProfile(member),
    save: (profile: StyleProfile) => saveStyleProfile(profile, member),
  })
  const logo = useLogo(style.logoPath, change)
  return {
    member,
    ...styledMember(member),
    style,
    change,
    logo,
    overlay: useOverlay(member),
  }
}

function useOverlay(member: string) {
  const [overlay, change] = useSavedRecord({
    load: () => readReferenceOverlay(member),
    save: (edited: ReferenceOverlay) => saveReferenceOverlay(edited, member),
  })
  const choice = usePictureChoice(
    (path) => change({ path }),
    '클립보드에 이미지가 없어요 — 따라 할 화면을 캡처한 뒤 다시 눌러 주세요.',
  )
  return { ...overlay, ...choice, picture: usePicture(overlay.path), change }
}

function useLogo(path: string | null, change: Change<StyleProfile>) {
  const desktop = useDesktop()
  const [busy, setBusy] = useState(false)
  const choice = usePictureChoice(
    (logoPath) => change({ logoPath }),
    '클립보드에 이미지가 없어요 — 캡처한 뒤 다시 눌러 주세요.',
  )
  const prepare = async (op: 'cutout' | 'circle') => {
    if (!path) return
    choice.setError(null)
    setBusy(true)
    try {
      const prepared = await desktop.stylePrepareImage({ path, op })
      if (!prepared.path) throw new Error('그림을 만들지 못했어요 — 다른 그림으로 해 주세요.')
      // The user may have taken another logo, or none, meanwhile.
      change(({ logoPath }) => (logoPath === path ? { logoPath: prepared.path } : {}))
    } catch (error) {
      choice.setError(failureSentence(error))
    } finally {
      setBusy(false)
    }
  }
  return {
    ...choice,
    busy,
    picture: usePicture(path),
    prepare: (op: 'cutout' | 'circle') => void prepare(op),
    remove: () => change({ logoPath: null }),
  }
}
