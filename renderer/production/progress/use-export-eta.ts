import { useEffect, useState } from 'react'
import { useClock } from '../../kit/use-clock.ts'
import { ExportEtaEstimator, readBandSeconds, writeBandSeconds } from './export-eta.ts'

const finishedPercent = 99

/** Seconds until the export is done, for as long as the component shows it; null while they are unknown. */
export function useExportEta(percent: number): number | null {
  const [estimator] = useState(() => new ExportEtaEstimator(readBandSeconds()))
  useClock(true)
  useEffect(() => estimator.update(percent), [estimator, percent])
  useEffect(
    () => () => {
      // Read again: another export may have ended meanwhile.
      writeBandSeconds(estimator.finishRun(estimator.lastPct >= finishedPercent, readBandSeconds()))
    },
    [estimator],
  )
  return estimator.etaSec()
}
