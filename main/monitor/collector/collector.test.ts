/*
 * Runs the collector through simulated days and expects new videos to reach the matches in spite
 * of a changed clock or a short failure. The services are made anew before each test, and time
 * goes on only as a test passes it.
 */
import { beforeEach, expect, it } from 'vitest'
import { call, simulateServices } from '../../../stand-ins/simulated-monitors.ts'

/** A computer that stays on for days. */

const me = 'haneul@tallowin.example'
const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

let services: ReturnType<typeof simulateServices>
beforeEach(() => {
  services = simulateServices()
})

async function started() {
  const computer = services.computer(me)
  await computer.monitor.start()
  return computer
}

it('goes on when the clock is set back', async () => {
  const here = await started()
  const { channel } = await here.monitorAddChannel(call, '@one', me)
  // Shortly after the morning's round.
  await services.pass(day + hour)
  const { now } = services.timers
  // The old function is taken out beforehand; looked up inside the new one, it would call itself
  // without end.
  Object.assign(services.timers, { now: () => now() - 9 * hour })
  services.videos.publish({ channelId: channel.id, title: '새 영상', views: 9 })
  await here.monitorCheckNow(call, me)
  await services.pass(5 * minute)
  expect((await here.monitorGetMatches(call, me)).matches.map(({ title }) => title)).toContain('새 영상')
})

it.each([
  ['the account service fails', 503, null],
  ['the account service refuses finds', 409, null],
  ['the platform asks for a slower pace', null, 429],
])('shows a morning’s news in the morning when %s for a moment', async (_what, status, platformStatus) => {
  const here = await started()
  const { channel } = await here.monitorAddChannel(call, '@one', me)
  await services.pass(day + 10 * minute)
  await here.monitorCheckNow(call, me)
  await services.pass(15 * minute)
  services.videos.publish({ channelId: channel.id, title: '아침 영상', views: 9 })
  // Only calls with "discover" in their name fail, and only in the rows that give a status.
  services.state.trouble = ({ fn }) => (status && /discover/.test(fn) ? { status } : null)
  services.state.platformStatus = platformStatus
  await services.pass(7 * minute)
  services.state.trouble = () => null
  services.state.platformStatus = null
  // Rounds are 11 or 13 hours apart, while retries after 1, 5 and 15 minutes fit into this hour.
  await services.pass(hour)
  expect((await here.monitorGetMatches(call, me)).matches.map(({ title }) => title)).toContain('아침 영상')
})
