/** What is known about a runner method. */
interface RunnerMethodRules {
  /** How long a call may take when its caller sets no limit and watches no progress. */
  readonly limit?: 'long' | 'veryLong'
  /** Keeps the display awake, holds background work back, and is preceded by a check of the runner's files. */
  readonly heavy?: true
  /** Called so often that only its failures are worth a log line. */
  readonly quiet?: true
  /** Stays usable while the account service demands a newer application. */
  readonly withoutUpdate?: true
}

/** Every method that the application calls. One that isn't here can't be called. */
const runnerMethods = {
  'assistant.chat': {},
  'capcut.install_draft': { limit: 'long', heavy: true, withoutUpdate: true },
  'capcut.locate': { quiet: true, withoutUpdate: true },
  'cutout.remove': { limit: 'veryLong', heavy: true },
  'frame.extract': {},
  'issue.clips': { limit: 'long', heavy: true },
  'issue.export_plan': {},
  'issue.export': { limit: 'veryLong', heavy: true },
  'issue.materials': { limit: 'long', heavy: true },
  'issue.photo_add': { limit: 'long', heavy: true },
  'issue.photo_source': { limit: 'long', heavy: true },
  'issue.photos': { limit: 'long', heavy: true },
  'issue.prepare': { limit: 'long', heavy: true },
  'issue.write': { limit: 'long', heavy: true },
  'longform.execute': { limit: 'veryLong', heavy: true },
  'longform.fetch_source': { limit: 'long', heavy: true },
  'longform.length_preview': {},
  'longform.place_source': { limit: 'long', heavy: true },
  'longform.prefetch': { quiet: true },
  'longform.prepare': { heavy: true },
  'longform.probe': {},
  'longform.teodin_produce': { heavy: true },
  'longform.teodin_rerun_plan': {},
  'longform.thumb_frames': { limit: 'long', heavy: true },
  'longform.tts_plan': {},
  'merrit.materials': {},
  'mode.finalize_capcut': { limit: 'long', heavy: true },
  'mode_a.analyze': { limit: 'long', heavy: true },
  'mode_a.execute': { limit: 'long', heavy: true },
  'mode_a.plan': { limit: 'long', heavy: true },
  'mode_b.analyze': { limit: 'long', heavy: true },
  'mode_b.execute': { limit: 'long', heavy: true },
  'mode_b.probe_source': {},
  'mode_c.analyze': { limit: 'long', heavy: true },
  'mode_c.extract_subtitles': { limit: 'long', heavy: true },
  'mode_c.finalize_capcut': { limit: 'long', heavy: true },
  'mode_c.find_original': { limit: 'long', heavy: true },
  'mode_c.generate_scripts': { limit: 'long', heavy: true },
  'mode_c.list_presets': {},
  'mode_c.list_remake_styles': {},
  'mode_c.match_original': { limit: 'long', heavy: true },
  'mode_c.probe_source': {},
  'mode_c.remake_export': { limit: 'veryLong', heavy: true },
  'mode_c.remake_export_premiere': { limit: 'veryLong', heavy: true },
  'mode_c.remake_extract_frame': { limit: 'long', heavy: true },
  'mode_c.remake_install': { limit: 'veryLong', heavy: true },
  'mode_c.remake_prewarm': { limit: 'veryLong', heavy: true },
  'mode_c.remake_regen': { limit: 'long', heavy: true },
  'mode_c.srt_locate': {},
  'mode_c.srt_reclassify': {},
  'mode_c.srt_scorecard': {},
  'mode_c.stt_locate': {},
  ping: { withoutUpdate: true },
  'pipeline.execute': { limit: 'long', heavy: true },
  'project.bundle_extract': { heavy: true, withoutUpdate: true },
  'project.bundle_inspect': { withoutUpdate: true },
  'project.bundle_scan': { withoutUpdate: true },
  'project.bundle_write': { heavy: true, withoutUpdate: true },
  'proxy.path': {},
  'reference.append_memo': {},
  'reference.bulk_import': {},
  'reference.channel_fetch_avatar': {},
  'reference.delete': {},
  'reference.favorite_set': {},
  'reference.get_memos': {},
  'reference.item_remove': {},
  'reference.list': {},
  'reference.list_channel_subs': {},
  'reference.list_v2': {},
  'reference.overlay_upsert': {},
  'reference.save': {},
  'reference.subscribe_channel': {},
  'reference.taxonomy_hide': {},
  'reference.taxonomy_list': {},
  'reference.taxonomy_upsert': {},
  'reference.toggle_favorite': {},
  'reference.unsubscribe_channel': {},
  'reference.user_item_bulk': {},
  'reference.user_item_save': {},
  'reference.user_memo_append': {},
  'reference.user_memo_list': {},
  'runner.bundle_health': { quiet: true, withoutUpdate: true },
  'runner.cancel': { withoutUpdate: true },
  'search.channel_progress': {},
  'search.channel_progress_all': {},
  'search.hide_channel': {},
  'search.index': { limit: 'long', heavy: true },
  'search.list_subscriptions': {},
  'search.local_delete': {},
  'search.local_thumbnail': {},
  'search.local_upload': { limit: 'long', heavy: true },
  'search.query': { limit: 'long', heavy: true },
  'search.query_url': { limit: 'long', heavy: true },
  'search.run_indexing': { limit: 'long' },
  'search.subscribe_channel': { limit: 'long', heavy: true },
  'search.unsubscribe': {},
  'search.video_meta': {},
  'search.visual_prewarm': { limit: 'long', heavy: true },
  'search.visual_prewarm_status': {},
  'search.visual_query': { limit: 'long', heavy: true },
  'search.visual_query_url': { limit: 'long', heavy: true },
  'shopping.scenes': { limit: 'long', heavy: true },
  'style.prepare_image': {},
  'subtitles.propose': { limit: 'long', heavy: true },
  'templates.list': {},
  'tts.check_account': {},
  'tts.estimate_cost': {},
  'tts.local_prefetch': { limit: 'long', heavy: true, withoutUpdate: true },
  'tts.local_status': { quiet: true, withoutUpdate: true },
  'tts.preview': { limit: 'long' },
  'tts.remote_voices': {},
  'tts.render_lines': { limit: 'long', heavy: true },
  'tts.render_script': { limit: 'long', heavy: true },
  'tts.voices': {},
  'voice.add_lines': {},
  'voice.info': {},
} as const satisfies Readonly<Record<string, RunnerMethodRules>>

/**
 * The names stay literal because the table is `as const`, and `satisfies` checks each entry's
 * rules without widening the keys to `string`. A new entry in the table therefore extends this
 * type by itself.
 */
export type RunnerMethod = keyof typeof runnerMethods

/**
 * The lookups below take any string, so they go through a Map: on the plain object, a name such as
 * `constructor` would find an inherited member, while the Map gives undefined. The declared value
 * type also lets the optional rules be read from entries that leave them out.
 */
const table: ReadonlyMap<string, RunnerMethodRules> = new Map(Object.entries(runnerMethods))

const minute = 60_000
/**
 * In milliseconds: 30,000 for `short`, 1,800,000 for `long` and 5,400,000 for `veryLong`. The last
 * two keys must match the values of `limit` in the rules, because `runnerTimeoutFor` uses that
 * value as the index; `short` is the default and is never written in the table.
 */
const limits = { short: minute / 2, long: 30 * minute, veryLong: 90 * minute }

/** Time limit of a call that has neither a limit of its own nor an idle watch. */
export function runnerTimeoutFor(method: string): number {
  // A method without a `limit`, or one that isn't in the table, gets the short limit.
  // `issue.export` gives 90 minutes, but `longform.prepare` gives 30 seconds although it is heavy:
  // `heavy` doesn't lengthen the limit.
  return limits[table.get(method)?.limit ?? 'short']
}

/**
 * Reads the `heavy` rule alone, which is independent of the time limit: `search.run_indexing` may
 * take 30 minutes and still isn't heavy, while `project.bundle_write` is heavy with the short
 * limit. An unlisted method counts as not heavy.
 */
export function isHeavyRunnerMethod(method: string): boolean {
  return table.get(method)?.heavy === true
}

/**
 * Marks a `ping` as quiet when sent as its `message`. The comparison is exact, so a caller that
 * wants the quiet treatment has to send this very constant.
 */
export const bootstrapMessage = '__bootstrap__'

/**
 * The parameters matter for `ping` only. It has no `quiet` rule of its own, so a ping with another
 * message, or with none, is still logged like an ordinary call; the other quiet methods are quiet
 * whatever their parameters.
 */
export function isQuietCall(method: string, params: Readonly<Record<string, unknown>>): boolean {
  return table.get(method)?.quiet === true || (method === 'ping' && params.message === bootstrapMessage)
}

/**
 * False is the strict answer: `createRunner` then runs the version check before the call. An
 * unlisted method therefore falls under the check, and a new method that must stay usable during a
 * demanded update needs the rule set in its entry, as `capcut.locate` has.
 */
export function worksWithoutUpdate(method: string): boolean {
  return table.get(method)?.withoutUpdate === true
}
