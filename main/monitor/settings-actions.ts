/*
 * Changes the account's criteria and schedules inside `store.mutations`. Each action works out the
 * complete new list, sends it with `core.patchSettings` and only then changes the store, so a
 * failed request leaves the local state as it was. Input is brought into range instead of being
 * refused.
 */
import { isRecord, listOf, recordOf } from '../../common/json-fields.ts'
import {
  defaultCriteria,
  type MonitorConfig,
  type MonitorCriterion,
  type MonitorSchedule,
} from '../../common/monitor/monitor-records.ts'
import type { ActionParts } from './channel-actions.ts'

/** A change of a schedule; what is absent stays. */
export interface ScheduleChange {
  readonly hour?: number
  readonly minute?: number
  readonly enabled?: boolean
}

/** The account's general criteria and the times at which every channel is checked. */
export function settingsActions({ store, core, timers, newId }: ActionParts) {
  const changeSchedules = (change: (schedules: readonly MonitorSchedule[]) => readonly MonitorSchedule[]) =>
    store.mutations.run(async (): Promise<MonitorConfig> => {
      // Read inside the mutation, so the change builds on the schedules of that moment and not on
      // those of the call.
      const schedules = change(store.state.schedules)
      // Taken before the request, so the time spent waiting for it doesn't count.
      const settingsUpdatedAt = timers.now()
      await core.patchSettings({ schedules })
      store.change({ schedules, settingsUpdatedAt })
      store.onSchedules()
      return store.config()
    })

  return {
    setCriteria: (given: readonly MonitorCriterion[]) =>
      store.mutations.run(async () => {
        const entries = listOf(given).filter(isRecord)
        // An empty list, or one without a usable entry, brings the default criteria back.
        const criteria = entries.length > 0 ? entries.map(readCriterion) : defaultCriteria
        await core.patchSettings({ criteria })
        return store.applyCriteria(criteria)
      }),

    addSchedule: (hour: number, minute: number) =>
      changeSchedules((schedules) => [
        ...schedules,
        { id: newId(), hour: wholeUpTo(hour, 23), minute: wholeUpTo(minute, 59), enabled: true },
      ]),

    updateSchedule: (id: string, change: ScheduleChange) => {
      const { hour, minute, enabled } = recordOf(change)
      // A minute of 75 alone turns 9:30 into 9:59. An unknown id changes no entry, but the list is
      // still sent.
      return changeSchedules((schedules) =>
        schedules.map((schedule) =>
          schedule.id !== id
            ? schedule
            : {
                id,
                hour: wholeUpTo(hour ?? schedule.hour, 23),
                minute: wholeUpTo(minute ?? schedule.minute, 59),
                enabled: typeof enabled === 'boolean' ? enabled : schedule.enabled,
              },
        ),
      )
    },

    removeSchedule: (id: string) => changeSchedules((schedules) => schedules.filter((schedule) => schedule.id !== id)),
  }
}

/**
 * Any form but "long" becomes "shorts". 0.4 days round to 0 and are raised to 1.
 */
function readCriterion({ form, withinDays, minViews }: Readonly<Record<string, unknown>>): MonitorCriterion {
  return {
    form: form === 'long' ? 'long' : 'shorts',
    withinDays: Math.max(1, rounded(withinDays)),
    minViews: Math.max(0, rounded(minViews)),
  }
}

/**
 * What is no finite number counts as 0, so an infinite hour becomes 0 and not 23.
 */
const rounded = (value: unknown): number => {
  const number = Math.round(Number(value))
  return Number.isFinite(number) ? number : 0
}

const wholeUpTo = (value: unknown, most: number): number => Math.min(most, Math.max(0, rounded(value)))
