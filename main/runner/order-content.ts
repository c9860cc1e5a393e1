/** Fields that don't say what is ordered: they differ with each press of a button, or are secrets. */
const notOfTheOrder: ReadonlySet<string> = new Set(['run_token', 'job_id', 'work_dir', 'gemini_api_key', 'tts_api_key'])

/** What is asked for, as a text that is the same whenever the same is ordered again. */
export const orderContent = (request: object): string =>
  JSON.stringify(Object.entries(request).filter(([name]) => !notOfTheOrder.has(name)))
