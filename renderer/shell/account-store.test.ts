/*
 * Checks how the account store orders its steps: when it resets, when it tells listeners, and
 * which of two competing sessions it keeps. The reset function is passed in, so the cases can
 * record what the store held at that moment. A desktop double and hand-driven timers stand in for
 * the service and the clock, which lets answers and retries come exactly when a case wants them.
 */
import { describe, expect, it } from 'vitest'
import type { AccountSession } from '../../common/account/account-session.ts'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { createDesktopDouble } from '../kit/service/desktop-double.ts'
import { AccountStore } from './account-store.ts'

const session = (email: string, nickname: string | null = null): AccountSession => ({
  status: 'valid',
  email,
  profile: { nickname, company_name: null, company_slogan: null, avatar_url: null, logo_url: null },
  role: null,
  badges: [],
  permissions: [],
  device_id: 'device',
  update_feed_url: null,
})

/**
 * setImmediate fires after the promise callbacks already queued, so a pending answer has been
 * taken in by then.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve))

describe('AccountStore', () => {
  it('empties the old account’s stores before anybody hears of the new one', () => {
    const story: string[] = []
    // Reads the store during the reset, which shows that the old session is still in place while
    // the stores are emptied.
    const store = new AccountStore(() => story.push(`reset while ${store.get()?.email ?? 'nobody'}`))
    store.subscribe(() => story.push(`shown ${store.get()?.email}`))
    store.replace(session('a@example.com'))
    // Same address, new nickname: listeners hear of it, but nothing is reset.
    store.replace(session('a@example.com', '민서'))
    store.replace(session('b@example.com'))
    expect(story).toEqual([
      'reset while nobody',
      'shown a@example.com',
      'shown a@example.com',
      'reset while a@example.com',
      'shown b@example.com',
    ])
  })

  it('keeps the stores of an account that has to update first', () => {
    const resets: (string | undefined)[] = []
    const store = new AccountStore(() => resets.push(store.get()?.email))
    const demanded = { ...session('a@example.com'), status: 'update_required' } as const
    for (const next of [session('a@example.com'), demanded, session('a@example.com')]) store.replace(next)
    // One reset for three sessions: the first moves from nobody to the account, while the demand
    // to update and the return from it keep the scope.
    expect(resets).toEqual([undefined])
    store.replace(demanded)
    // The demand kept the first account's scope, so a different address resets once, with the old
    // address still readable.
    store.replace(session('b@example.com'))
    expect(resets).toEqual([undefined, 'a@example.com'])
  })

  it('prefers a change to an answer that was asked for earlier', async () => {
    const answer = Promise.withResolvers<AccountSession>()
    const service = createDesktopDouble({ accountSession: () => answer.promise })
    const store = new AccountStore(() => undefined)
    store.follow(service.desktop, createHandDrivenTimers())
    // The change arrives while the question is open, so the count of changes no longer matches the
    // one noted before asking, and the late answer is dropped.
    service.emit('onAccountSession', session('new@example.com'))
    answer.resolve(session('old@example.com'))
    await settle()
    expect(store.get()?.email).toBe('new@example.com')
  })

  it('asks again while there is no answer', async () => {
    let asked = 0
    const service = createDesktopDouble({
      accountSession: () => {
        asked += 1
        if (asked === 1) throw new Error('socket broke')
        return session('a@example.com')
      },
    })
    const timers = createHandDrivenTimers()
    const store = new AccountStore(() => undefined)
    store.follow(service.desktop, timers)
    await settle()
    expect(store.get()).toBeNull()
    // Matches the store's retry delay of 1,000 ms; a longer delay there would leave the session
    // null here.
    await timers.advance(1_000)
    await settle()
    expect(store.get()?.email).toBe('a@example.com')
  })
})
