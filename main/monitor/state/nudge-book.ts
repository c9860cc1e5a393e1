import type { MonitoredChannel } from '../../../common/monitor/monitor-records.ts'

const nudgeSpacingMs = 5_000

/** Remembers when channels were due before the user asked for them sooner, so that the request can be taken back. */
export class NudgeBook {
  readonly #dueBefore = new Map<string, number>()

  forget(channelId: string): void {
    this.#dueBefore.delete(channelId)
  }

  clear(): void {
    this.#dueBefore.clear()
  }

  nudge(channels: readonly MonitoredChannel[], ids: ReadonlySet<string>, now: number): readonly MonitoredChannel[] {
    let nudged = 0
    return channels.map((channel) => {
      if (!ids.has(channel.id)) return channel
      if (!this.#dueBefore.has(channel.id)) this.#dueBefore.set(channel.id, channel.nextCheckAt)
      const nextCheckAt = now + nudged * nudgeSpacingMs
      nudged += 1
      return { ...channel, nextCheckAt }
    })
  }

  /** Channels that were checked meanwhile stay as they are. */
  takeBack(channels: readonly MonitoredChannel[], ids: ReadonlySet<string>): readonly MonitoredChannel[] {
    return channels.map((channel) => {
      const nextCheckAt = ids.has(channel.id) ? this.#dueBefore.get(channel.id) : undefined
      if (nextCheckAt === undefined) return channel
      this.#dueBefore.delete(channel.id)
      return { ...channel, nextCheckAt }
    })
  }
}
