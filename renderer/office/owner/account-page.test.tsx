// @vitest-environment happy-dom
import { act, useState } from 'react'
import { afterEach, expect, it } from 'vitest'
import type { AccountProfile, AccountSession } from '../../../common/account/account-session.ts'
import { createStore, type Store } from '../../../common/store.ts'
import { enterAccount } from '../../kit/account/account-resets.ts'
import { findByText, type MountedForTest, mountForTest, press, typeInto } from '../../kit/mount-for-test.tsx'
import { preferences } from '../../kit/saving/preferences.ts'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { useStore } from '../../kit/use-store.ts'
import type { Office } from '../actions/office.ts'
import { openOfficeForTests } from '../actions/office-for-tests.ts'
import { type OfficeRoom, OfficeRoomContext } from '../shell/office-room.ts'
import { openDepartment } from '../state/department.ts'
import AccountPage from './account-page.tsx'

const noProfile: AccountProfile = {
  nickname: null,
  company_name: null,
  company_slogan: null,
  avatar_url: null,
  logo_url: null,
}
let mounted: MountedForTest | undefined
let leave: () => void = () => undefined
afterEach(async () => {
  await mounted?.unmount()
  leave()
  enterAccount('signed-out')
})

async function openPage(
  profile: Partial<AccountProfile>,
  save: (patch: object, session: AccountSession) => unknown,
  more: Partial<AccountSession> = {},
) {
  const office = openOfficeForTests({})
  leave = office.leave
  const session = createStore<AccountSession>({
    ...office.context.session(),
    ...more,
    profile: { ...noProfile, ...profile },
  })
  const double = createDesktopDouble({ profileUpdate: (patch) => save(patch, session.get()) })
  mounted = await mountForTest(<Room session={session} office={office} />, double.desktop)
  return { ...double, session }
}

function Room({ session, office }: { readonly session: Store<AccountSession>; readonly office: Office }) {
  const [ownerTitle, setOwnerTitle] = useState('콘텐츠 제국의 오너')
  const room: OfficeRoom = {
    session: useStore(session),
    replaceSession: session.set,
    ownerTitle,
    setOwnerTitle,
    department: openDepartment(''),
    actions: office.actions,
    context: office.context,
    openArchiveDesk: () => undefined,
    openKeysDesk: () => undefined,
    openClassDesk: () => undefined,
    scouting: createStore(false),
  }
  return (
    <OfficeRoomContext value={room}>
      <AccountPage />
    </OfficeRoomContext>
  )
}

const field = (label: string) => findByText('input', label) as HTMLInputElement
const saveButton = () => findByText('button', '저장') as HTMLButtonElement
const text = () => document.body.textContent

it('saves only what has changed, trimmed, and keeps what could not be saved', async () => {
  let refused = true
  const { calls } = await openPage({ company_name: '하늘' }, (_patch, session) => {
    if (refused) return { ok: false, message: '잠시 뒤 다시 해 주세요.' }
    return { ok: true, state: { ...session, profile: { ...session.profile, nickname: '민아' } } }
  })
  await typeInto(field('대표 이름'), '  ')
  expect(saveButton().disabled).toBe(true)
  await typeInto(field('대표 이름'), ' 민아 ')
  expect(text()).toContain('바뀐 내용 있음')
  await press(saveButton())
  expect(text()).toContain('잠시 뒤 다시 해 주세요.')
  expect(field('대표 이름').value).toBe(' 민아 ')
  refused = false
  await press(saveButton())
  expect(calls).toEqual(Array(2).fill(['profileUpdate', { nickname: '민아' }]))
  expect(text()).toContain('저장했어요.')
  expect(field('대표 이름').value).toBe('민아')
  expect(saveButton().disabled).toBe(true)
})

it('keeps no half of an emoji at the end of a long name', async () => {
  await openPage({}, () => undefined)
  await typeInto(field('회사 이름'), `${'가'.repeat(39)}🎬`)
  expect(field('회사 이름').value).toBe('가'.repeat(39))
})

it('keeps what is typed and not saved yet while a picture or another text is saved', async () => {
  const answer = Promise.withResolvers<void>()
  const { session } = await openPage({ logo_url: 'https://example.com/logo.png' }, async (patch, now) => {
    const profile = { ...now.profile, ...('logoPath' in patch ? { logo_url: null } : { nickname: '민아' }) }
    // News of the change are here before the answer.
    await act(async () => session.set({ ...now, profile }))
    await answer.promise
    return { ok: true, state: { ...now, profile } }
  })
  await typeInto(field('대표 이름'), '민아')
  await press(findByText('button', '회사 이미지 삭제'))
  await press(findByText('button', '이미지 지우기'))
  await act(async () => answer.resolve())
  expect(text()).toContain('회사 이미지를 지웠어요.')
  expect(field('대표 이름').value).toBe('민아')

  await press(saveButton())
  await typeInto(field('헤더 문구'), '다음 문구')
  await act(async () => undefined)
  expect(text()).toContain('저장했어요.')
  expect([field('대표 이름').value, field('헤더 문구').value]).toEqual(['민아', '다음 문구'])
})

it('keeps the title on this computer, and asks no service for it', async () => {
  const { calls } = await openPage({}, () => undefined)
  await typeInto(field('내 칭호'), '조회수 ')
  expect(field('내 칭호').value).toBe('조회수 ')
  await press(findByText('button', '조회수 사냥꾼'))
  await press(saveButton())
  expect(preferences.keys().map((name) => preferences.read(name))).toContain('조회수 사냥꾼')
  await typeInto(field('내 칭호'), '')
  await press(saveButton())
  expect(field('내 칭호').value).toBe('콘텐츠 제국의 오너')
  expect(calls).toEqual([])
})

it('begins anew with another account', async () => {
  enterAccount('one')
  const { session } = await openPage({ nickname: '민아' }, () => undefined)
  await typeInto(field('회사 이름'), '아직 저장 안 함')
  const other = { ...session.get(), email: 'other@example.com', profile: { ...noProfile, nickname: '서준' } }
  await act(async () => {
    enterAccount('other')
    session.set(other)
  })
  expect([field('대표 이름').value, field('회사 이름').value]).toEqual(['서준', ''])
})

it('removes a picture only after a question, which stays until it is gone', async () => {
  let works = false
  await openPage({ logo_url: 'https://example.com/logo.png' }, (_patch, session) =>
    works ? { ok: true, state: { ...session, profile: noProfile } } : { ok: false, message: '안 돼요' },
  )
  await press(findByText('button', '회사 이미지 삭제'))
  expect(text()).toContain('지우면 회사 이름의 첫 글자가 표시됩니다.')
  await press(findByText('button', '이미지 지우기'))
  expect(text()).toContain('이미지를 지우지 못했어요.')
  works = true
  await press(findByText('button', '이미지 지우기'))
  expect(document.querySelector('[role=alertdialog]')).toBeNull()
  expect(text()).toContain('회사 이미지를 지웠어요.')
  expect(document.querySelector('[aria-label="회사 이미지 삭제"]')).toBeNull()
})

it.each([
  [{ roles: [], badges: ['admin'] }, '대표'],
  [{ roles: [{ key: 'crew', name: '크루', color: '#123456' }] }, '크루'],
  [{ badges: ['instructor', 'other'] }, '🪄강사'],
])('shows the badges of %o', async (account, expected) => {
  await openPage({}, () => undefined, account as Partial<AccountSession>)
  expect(findByText('section', '계정').firstElementChild?.textContent).toBe(expected)
})
