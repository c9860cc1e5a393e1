import { type PlotEpisode, plotMaxChars } from '../../../../common/plot/plot-records.ts'
import type { PlotPlannerState } from './plot-state.ts'

/** What is asked for, without the job that it is asked under. */

export const planRequest = ({ plotFor, title, plot, type }: PlotPlannerState) => ({
  title: plotFor?.title ?? title.trim(),
  plot: plot.trim().slice(0, plotMaxChars),
  narration_type: type,
  kind: plotFor?.kind ?? 'movie',
  episode: plotFor?.episode ?? null,
})

export const narrationRequest = (
  { plotFor, title, plot, episodesType, type }: PlotPlannerState,
  episode: PlotEpisode,
) => ({
  title: plotFor?.title ?? title.trim(),
  plot,
  narration_type: episodesType ?? type,
  episode,
})
