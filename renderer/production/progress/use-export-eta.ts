import { useEffect, useRef, useState } from 'react'
import { useClock } from '../../kit/use-clock.ts'
import { ExportEtaEstimator, readBandSeconds, writeBandSeconds } from './export-eta.ts'

const finishedPercent = 99

/**
 * Seconds until the export is done, for as long as the component shows it; null while they are unknown. What the last
 * stretch took is learned when the export has succeeded by the time it is no longer shown: its last percent may never be.
 */
export function useExportEta(percent: number, hasSucceeded: () => boolean): number | null {
  const latest = useRef(hasSucceeded)
  latest.current = hasSucceeded
  const [estimator] = useState(() => new ExportEtaEstimator(readBandSeconds()))
  useClock(true)
  useEffect(() => estimator.update(percent), [estimator, percent])
  useEffect(
    () => () => {
      // Read again: another export may have ended meanwhile.
      writeBandSeconds(estimator.finishRun(estimator.lastPct >= finishedPercent || latest.current(), readBandSeconds()))
    },
    [estimator],
  )
  return estimator.etaSec()
}
