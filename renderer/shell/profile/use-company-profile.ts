import { useState } from 'react'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { type Desktop, useDesktop } from '../../kit/desktop-context.ts'
import { failureSentence } from '../../kit/task-errors.ts'

type ProfilePatch = Parameters<Desktop['profileUpdate']>[0]
export type ProfileImage = 'avatar' | 'logo'

export interface ProfileTexts {
  readonly nickname: string
  readonly companyName: string
  readonly companySlogan: string
}

/** What the texts may hold, in UTF-16 units. */
export const profileTextLimits: Readonly<Record<keyof ProfileTexts, number>> = {
  nickname: 40,
  companyName: 40,
  companySlogan: 100,
}

export function storedTexts({ profile }: Pick<AccountSession, 'profile'>): ProfileTexts {
  const { nickname, company_name, company_slogan } = profile
  return { nickname: nickname ?? '', companyName: company_name ?? '', companySlogan: company_slogan ?? '' }
}

const textNames = ['nickname', 'companyName', 'companySlogan'] as const
const sameTexts = (one: ProfileTexts, other: ProfileTexts) => textNames.every((name) => one[name] === other[name])

/** What differs from what is stored, without the blanks around it. */
export function changedTexts(typed: ProfileTexts, session: Pick<AccountSession, 'profile'>): Partial<ProfileTexts> {
  const stored = storedTexts(session)
  const changed = textNames.filter((name) => typed[name].trim() !== stored[name].trim())
  return Object.fromEntries(changed.map((name) => [name, typed[name].trim()]))
}

interface Editing {
  readonly email: string
  /** The stored texts that the typed ones began with. */
  readonly stored: ProfileTexts
  readonly typed: ProfileTexts
  readonly message: string | null
  readonly error: string | null
}

const beginWith = (session: AccountSession): Editing => {
  const stored = storedTexts(session)
  return { email: session.email, stored, typed: stored, message: null, error: null }
}

/** The company as the user is editing it. Another account, or a change made elsewhere, begins anew. */
export function useCompanyProfile(session: AccountSession, onSessionChange: (session: AccountSession) => void) {
  const desktop = useDesktop()
  const [kept, setEditing] = useState(() => beginWith(session))
  const [busy, setBusy] = useState(false)
  let editing = kept
  // The session brings what this very page is saving before the answer comes.
  const changedElsewhere = !busy && !sameTexts(kept.stored, storedTexts(session))
  if (kept.email !== session.email || changedElsewhere) {
    editing = beginWith(session)
    setEditing(editing)
  }
  const { typed, message, error } = editing
  const fail = (failure: string) => setEditing((now) => ({ ...now, message: null, error: failure }))

  const apply = async (patch: ProfilePatch, done = '저장했어요.'): Promise<boolean> => {
    setBusy(true)
    setEditing((now) => ({ ...now, message: null, error: null }))
    try {
      const answer = await desktop.profileUpdate(patch)
      if (!answer.ok) {
        fail(answer.message || '저장에 실패했어요.')
        return false
      }
      const saved = storedTexts(answer.state)
      setEditing((now) => {
        // What was typed while the save ran, or what it didn't hold, is still to be saved.
        const isSaved = (name: keyof ProfileTexts) =>
          now.typed[name] === (patch[name] === undefined ? now.stored[name] : typed[name])
        const unsaved = textNames.filter((name) => !isSaved(name)).map((name) => [name, now.typed[name]])
        return {
          email: answer.state.email,
          stored: saved,
          typed: { ...saved, ...Object.fromEntries(unsaved) },
          message: done,
          error: null,
        }
      })
      onSessionChange(answer.state)
      return true
    } catch (failure) {
      fail(failureSentence(failure, 'company', '저장에 실패했어요.'))
      return false
    } finally {
      setBusy(false)
    }
  }

  return {
    ...typed,
    busy,
    message,
    error,
    apply,
    edit: (name: keyof ProfileTexts, text: string) =>
      setEditing((now) => ({ ...now, typed: { ...now.typed, [name]: text.slice(0, profileTextLimits[name]) } })),
    pickAndUpload: async (kind: ProfileImage): Promise<boolean> => {
      try {
        const path = await desktop.profilePickImage()
        return path ? await apply(kind === 'avatar' ? { avatarPath: path } : { logoPath: path }) : false
      } catch (failure) {
        fail(failureSentence(failure, 'company', '이미지를 불러오지 못했어요.'))
        return false
      }
    },
    removeImage: (kind: ProfileImage): Promise<boolean> =>
      kind === 'avatar'
        ? apply({ avatarPath: null }, '대표 이미지를 지웠어요.')
        : apply({ logoPath: null }, '회사 이미지를 지웠어요.'),
  }
}

export type CompanyProfile = ReturnType<typeof useCompanyProfile>
