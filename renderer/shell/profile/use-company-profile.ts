import { useState } from 'react'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { showToast } from '../../kit/notices/toast.tsx'
import { changeForm, formTaken, useUnfinishedForm } from '../../kit/saving/unfinished-form.ts'
import { type Desktop, useDesktop } from '../../kit/service/desktop-context.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import { useIsShown } from '../../kit/use-is-shown.ts'

type ProfilePatch = Parameters<Desktop['profileUpdate']>[0]
export type ProfileImage = 'avatar' | 'logo'

export interface ProfileTexts {
  readonly nickname: string
  readonly companyName: string
  readonly companySlogan: string
}

/** What the texts may hold, in UTF-16 units. */
const profileTextLimits: Readonly<Record<keyof ProfileTexts, number>> = {
  nickname: 40,
  companyName: 40,
  companySlogan: 100,
}

function storedTexts({ profile }: Pick<AccountSession, 'profile'>): ProfileTexts {
  const { nickname, company_name, company_slogan } = profile
  return { nickname: nickname ?? '', companyName: company_name ?? '', companySlogan: company_slogan ?? '' }
}

const textNames = ['nickname', 'companyName', 'companySlogan'] as const

/** What differs from what is stored, without the blanks around it. */
export function changedTexts(typed: ProfileTexts, session: Pick<AccountSession, 'profile'>): Partial<ProfileTexts> {
  const stored = storedTexts(session)
  const changed = textNames.filter((name) => typed[name].trim() !== stored[name].trim())
  return Object.fromEntries(changed.map((name) => [name, typed[name].trim()]))
}

/** What was typed and not saved waits here, also for the other screen that shows the profile. */
const place = { desk: 'company', field: 'profile' }
const noMessages: { readonly message: string | null; readonly error: string | null } = { message: null, error: null }

/** The company as the user is editing it. Fields that nobody has touched follow changes made elsewhere. */
export function useCompanyProfile(session: AccountSession, onSessionChange: (session: AccountSession) => void) {
  const desktop = useDesktop()
  const edits = useUnfinishedForm(place)
  const [said, setSaid] = useState(noMessages)
  const [busy, setBusy] = useState(false)
  const isShown = useIsShown()
  const stored = storedTexts(session)
  const typed: ProfileTexts = { ...stored, ...edits }
  const fail = (failure: unknown, fallback: string) => {
    const error = failureSentence(failure, 'company', fallback)
    setSaid({ message: null, error })
    if (!isShown()) showToast({ kind: 'error', text: `회사 정보 — ${error}`, hold: true })
  }

  const apply = async (patch: ProfilePatch, done = '저장했어요.'): Promise<boolean> => {
    setBusy(true)
    setSaid(noMessages)
    const sent = Object.fromEntries(textNames.flatMap((name) => (name in patch ? [[name, typed[name]]] : [])))
    try {
      const answer = await desktop.profileUpdate(patch)
      if (!answer.ok) {
        fail(answer.message, '저장에 실패했어요.')
        return false
      }
      formTaken(place, sent)
      setSaid({ message: done, error: null })
      onSessionChange(answer.state)
      return true
    } catch (failure) {
      fail(failure, '저장에 실패했어요.')
      return false
    } finally {
      setBusy(false)
    }
  }

  return {
    ...typed,
    busy,
    ...said,
    apply,
    edit: (name: keyof ProfileTexts, text: string) => {
      // The limit may fall into the middle of an emoji, whose half nobody can read.
      const cut = text
        .normalize('NFC')
        .slice(0, profileTextLimits[name])
        .replace(/\p{Surrogate}$/u, '')
      if (cut === stored[name]) formTaken(place, { [name]: typed[name] })
      else changeForm(place, { [name]: cut })
    },
    pickAndUpload: async (kind: ProfileImage): Promise<boolean> => {
      try {
        const path = await desktop.profilePickImage()
        return path ? await apply(kind === 'avatar' ? { avatarPath: path } : { logoPath: path }) : false
      } catch (failure) {
        fail(failure, '이미지를 불러오지 못했어요.')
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
