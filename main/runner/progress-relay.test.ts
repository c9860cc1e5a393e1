/*
 * Captures the listener that the relay registers with a fake runner, calls it by hand and compares
 * what the page is sent during a run, after it and without a token.
 */
import { expect, it } from 'vitest'
import type { RunnerProgress } from '../../common/app/progress-event.ts'
import { relayRunnerProgress } from './progress-relay.ts'
import { RunTokenTracker } from './run-tokens.ts'

it('says whose job the news are of, as long as it runs', async () => {
  const runTokens = new RunTokenTracker(() => 7)
  const sent: unknown[] = []
  let report = (_news: RunnerProgress) => {}
  relayRunnerProgress({
    runner: {
      call: async () => null,
      onProgress: (listener) => {
        report = listener
        return () => {}
      },
    },
    page: { send: (_name, news) => sent.push(news) },
    mainWindow: () => null,
    isLongformRunning: () => false,
    runTokens,
  })
  const news = { job_id: 'mode_c_remake_install', stage: 'tts', percent: 5 }
  const ofRun = (run_token: string) => ({ ...news, run_token })
  // The job returns its token so that the same one can be reported again after the run has ended.
  const token = await runTokens.run('merrit', async (running) => {
    report(ofRun(running))
    return running
  })
  report(ofRun(token))
  report(news)
  // The member is expected only on the news sent while the run was live; the other two must arrive
  // unchanged.
  expect(sent).toEqual([{ ...ofRun(token), member: 'merrit' }, ofRun(token), news])
})
