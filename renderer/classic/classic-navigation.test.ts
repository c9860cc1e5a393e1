import { describe, expect, it } from 'vitest'
import {
  changeTab,
  initialLegacyState,
  navigateClassic,
  type RemakeRequest,
  startRemake,
} from './classic-navigation.ts'

const busy = { ...initialLegacyState, newJobInProgress: true, tab: 'monitor', resumeSession: 'saved' } as const
const idle = { ...busy, newJobInProgress: false }
const remake: RemakeRequest = { url: 'https://example.com/v', mode: 'C', nonce: 5 }

describe('the classic wizard', () => {
  it('starts anew when the user goes home, but never loses a running job', () => {
    expect(changeTab(idle, 'home')).toMatchObject({ tab: 'home', newJobKey: 1, resumeSession: null })
    expect(changeTab(busy, 'home')).toMatchObject({ tab: 'home', newJobKey: 0, resumeSession: 'saved' })
    expect(navigateClassic(idle, 'reference')).toMatchObject({ tab: 'home', newJobKey: 1 })
    // Who has made a video before still gets to the archive.
    expect(navigateClassic({ ...busy, produceNav: 2 }, 'reference')).toMatchObject({ produceNav: 0, archiveNav: 1 })
  })

  it('is kept by the way into its produce tab', () => {
    expect(navigateClassic(idle, 'video')).toMatchObject({ tab: 'home', newJobKey: 0, produceNav: 1 })
  })

  it('takes a remake itself while it runs', () => {
    expect(startRemake(busy, remake)).toMatchObject({ newJobKey: 0, remakeRequest: remake, tab: 'home' })
    expect(startRemake(idle, remake)).toMatchObject({ newJobKey: 1, remakeRequest: remake, resumeSession: null })
  })
})
