/**
 * What is known about single runner methods: how long a call may take when its caller sets no limit, which calls are
 * heavy work, and which are too frequent to be worth a log line.
 */

const second = 1000
const minute = 60 * second

const veryLongRunnerMethods: ReadonlySet<string> = new Set([
  'mode_c.remake_export',
  'mode_c.remake_prewarm',
  'mode_c.remake_export_premiere',
  'mode_c.remake_install',
  'longform.execute',
  'issue.export',
  'cutout.remove',
])

const longRunnerMethods: ReadonlySet<string> = new Set([
  'mode_a.plan',
  'mode_a.execute',
  'mode_a.analyze',
  'mode_b.execute',
  'mode_b.analyze',
  'mode_c.analyze',
  'mode_c.extract_subtitles',
  'mode_c.find_original',
  'mode_c.match_original',
  'mode_c.generate_scripts',
  'issue.prepare',
  'issue.write',
  'issue.photos',
  'issue.clips',
  'issue.materials',
  'shopping.scenes',
  'issue.photo_source',
  'issue.photo_add',
  'longform.thumb_frames',
  'longform.fetch_source',
  'longform.place_source',
  'capcut.install_draft',
  'mode_c.remake_extract_frame',
  'mode_c.finalize_capcut',
  'mode_c.remake_regen',
  'subtitles.propose',
  'tts.preview',
  'tts.render_script',
  'tts.render_lines',
  'tts.local_prefetch',
  'mode.finalize_capcut',
  'pipeline.execute',
  'search.subscribe_channel',
  'search.run_indexing',
  'search.local_upload',
  'search.visual_query',
  'search.visual_query_url',
  'search.visual_prewarm',
  'search.index',
  'search.query',
  'search.query_url',
])

/** Time limit of a call that has neither a limit of its own nor an idle watch. */
export function runnerTimeoutFor(method: string): number {
  if (veryLongRunnerMethods.has(method)) return 90 * minute
  if (longRunnerMethods.has(method)) return 30 * minute
  return 30 * second
}

const heavyRunnerMethods: ReadonlySet<string> = new Set([
  'mode_a.plan',
  'mode_a.analyze',
  'mode_a.execute',
  'mode_b.analyze',
  'mode_b.execute',
  'mode_c.analyze',
  'mode_c.extract_subtitles',
  'mode_c.find_original',
  'mode_c.match_original',
  'mode_c.generate_scripts',
  'mode_c.remake_export',
  'mode_c.remake_export_premiere',
  'mode_c.remake_install',
  'mode_c.remake_prewarm',
  'mode_c.remake_regen',
  'mode_c.remake_extract_frame',
  'mode_c.finalize_capcut',
  'mode.finalize_capcut',
  'pipeline.execute',
  'issue.prepare',
  'issue.write',
  'issue.photos',
  'issue.clips',
  'issue.materials',
  'issue.export',
  'shopping.scenes',
  'issue.photo_source',
  'issue.photo_add',
  'longform.prepare',
  'longform.execute',
  'longform.teodin_produce',
  'longform.thumb_frames',
  'longform.fetch_source',
  'longform.place_source',
  'capcut.install_draft',
  'subtitles.propose',
  'tts.render_lines',
  'tts.render_script',
  'tts.local_prefetch',
  'cutout.remove',
  'search.query',
  'search.query_url',
  'search.visual_query',
  'search.visual_query_url',
  'search.index',
  'search.local_upload',
  'search.subscribe_channel',
  'search.visual_prewarm',
  'project.bundle_write',
  'project.bundle_extract',
])

/** Heavy calls keep the display awake, hold background work back and are preceded by a check of the runner's files. */
export function isHeavyRunnerMethod(method: string): boolean {
  return heavyRunnerMethods.has(method)
}

export const bootstrapMessage = '__bootstrap__'

const quietRunnerMethods: ReadonlySet<string> = new Set([
  'tts.local_status',
  'capcut.locate',
  'longform.prefetch',
  'runner.bundle_health',
])

/** Calls made so often that only their failures are worth a log line. */
export function isQuietCall(method: string, params: Readonly<Record<string, unknown>>): boolean {
  return quietRunnerMethods.has(method) || (method === 'ping' && params.message === bootstrapMessage)
}

const exemptRunnerMethods: ReadonlySet<string> = new Set([
  'ping',
  'runner.cancel',
  'runner.bundle_health',
  'tts.local_status',
  'tts.local_prefetch',
  'project.bundle_scan',
  'project.bundle_write',
  'project.bundle_inspect',
  'project.bundle_extract',
  'capcut.install_draft',
  'capcut.locate',
])

/** Methods that stay usable while the account service demands a newer application. */
export function worksWithoutUpdate(method: string): boolean {
  return exemptRunnerMethods.has(method)
}
