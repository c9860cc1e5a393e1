/*
 * Carries out what the user does with collected videos: changing status, correcting forms,
 * dismissing and marking as seen. Changes run through the store's mutation queue and follow one
 * order: save through core, then change the local state. A failed save therefore leaves the state
 * as it was. Saved fields are merged into the matches that the store holds at that moment, not
 * into the copies taken before the save. Most actions return the resulting view of matches.
 */
import { isRecord, listOf } from '../../common/json-fields.ts'
import {
  type FormCorrection,
  type MatchesView,
  type MatchStatus,
  type MonitorMatch,
  matchStatuses,
  videoForms,
} from '../../common/monitor/monitor-records.ts'
import { videoIdFromLink } from '../../common/projects/video-id.ts'
import type { ActionParts } from './channel-actions.ts'
import { trimmedOwner } from './state/monitor-state.ts'

/** What the user does with collected videos. */
export function matchActions({ store, core, timers }: ActionParts) {
  /** Takes the fields that the server has accepted; the collector may have refreshed the others meanwhile. */
  const take = (changed: readonly MonitorMatch[], fields: (match: MonitorMatch) => Partial<MonitorMatch>) => {
    // Looked up by video id, so a match that has left the store during the save isn't brought
    // back.
    const byId = new Map(changed.map((match) => [match.videoId, match]))
    store.change({
      matches: store.state.matches.map((match) => {
        const change = byId.get(match.videoId)
        return change ? { ...match, ...fields(change) } : match
      }),
    })
  }

  // The update time is copied only if there is one; an undefined value in the spread would erase
  // the stored time.
  const progress = ({ status, todoAt, remadeAt, updatedAt }: MonitorMatch): Partial<MonitorMatch> => ({
    status,
    todoAt,
    remadeAt,
    ...(updatedAt !== undefined && { updatedAt }),
  })

  const saveProgress = async (changed: readonly MonitorMatch[]) => {
    await core.saveMatchStatuses(changed)
    take(changed, progress)
  }

  return {
    setMatchStatus: (ids: readonly string[], status: MatchStatus) =>
      store.mutations.run(async (): Promise<MatchesView> => {
        const asked = new Set(listOf(ids))
        // An unknown status changes nothing and the current view is still returned. withStatus has
        // no case for other values and relies on this check.
        if (matchStatuses.includes(status)) {
          const now = timers.now()
          // Ids that the store doesn't hold are ignored.
          const chosen = store.state.matches.filter(({ videoId }) => asked.has(videoId))
          await saveProgress(chosen.map((match) => withStatus(match, status, now)))
        }
        return store.matches()
      }),

    correctMatchForms: (corrections: readonly FormCorrection[]) =>
      store.mutations.run(async (): Promise<MatchesView> => {
        // A form that isn't among the known ones becomes undefined and is skipped below. If a
        // video is named twice, the last correction counts.
        const forms = new Map(
          listOf(corrections)
            .filter(isRecord)
            .map(({ videoId, form }) => [videoId, videoForms.find((known) => known === form)]),
        )
        // Matches that already have the right form aren't sent.
        const wrong = store.state.matches.flatMap((match) => {
          const form = forms.get(match.videoId)
          return form && form !== match.form ? [{ ...match, form }] : []
        })
        const saved = await core.saveMatches(wrong)
        if (saved.length > 0) {
          // Taken from what core returned, not from what was asked, so a correction that it didn't
          // return stays out of the state.
          take(saved, ({ form, updatedAt }) => ({
            ...(form && { form }),
            ...(updatedAt !== undefined && { updatedAt }),
          }))
        }
        return store.matches()
      }),

    /** A video was made after this one. */
    markRemade: async (address: string): Promise<void> => {
      const videoId = videoIdFromLink(String(address))
      if (videoId === null) return
      await store.mutations.run(async () => {
        const match = store.state.matches.find((candidate) => candidate.videoId === videoId)
        // A video that is already done is left alone, which keeps its first remade time. A video
        // that wasn't collected is no error.
        if (match && match.status !== 'done') await saveProgress([withStatus(match, 'done', timers.now())])
      })
    },

    dismissMatch: (videoId: string) =>
      store.mutations.run(async (): Promise<MatchesView> => {
        // If this fails, the match stays in the list.
        await core.removeMatch(videoId)
        store.change({ matches: store.state.matches.filter((match) => match.videoId !== videoId) })
        return store.matches()
      }),

    markSeen: async (owner: string): Promise<void> => {
      // Remembered before the first wait, so that a change of account and back is noticed too,
      // provided it raised the generation.
      const { generation } = store
      const check = () => {
        if (trimmedOwner(owner) === store.owner && generation === store.generation) return
        throw new Error('계정이 바뀌어 읽음 처리를 취소했습니다.')
      }
      check()
      await store.mutations.run(async () => {
        // The account can change before the queued work begins and again during the save, hence a
        // check on both sides of the request.
        check()
        const lastSeenAt = await core.markSeen()
        check()
        store.change({ lastSeenAt, settingsUpdatedAt: lastSeenAt })
      })
    },
  }
}

function withStatus(match: MonitorMatch, status: MatchStatus, now: number): MonitorMatch {
  const changed = { ...match, status, updatedAt: now }
  switch (status) {
    case 'todo':
      return { ...changed, todoAt: match.todoAt ?? now }
    case 'discovered':
      return { ...changed, todoAt: null }
    case 'done':
      return { ...changed, remadeAt: match.remadeAt ?? now }
  }
}
