import { flag, number, shape, text } from '../json-shape.ts'
import { type NarrationType, type PlotWork, parsePlotWork } from './plot-records.ts'

/** What the plot planner orders. The rest of what it asks for lies on its desk, which the page remembers. */

export interface PlotFacts {
  readonly work: PlotWork
  readonly jobId: string
  /** Nobody waits for the plot any more. It still comes, and whoever looks for the work again has it. */
  readonly isForgone: boolean
}

export interface PlotPlanFacts {
  readonly type: NarrationType
}

export interface PlotNarrationFacts {
  /** The number of the short. */
  readonly no: number
}

export const plotOrderFacts = {
  plot: shape<PlotFacts>({
    work: (value) => parsePlotWork(value) ?? { title: '', year: '', kind: 'movie', episode: null },
    jobId: text,
    isForgone: flag,
  }),
  plotPlan: shape<PlotPlanFacts>({ type: (value) => (value === 'story' ? 'story' : 'highlight') }),
  plotNarration: shape<PlotNarrationFacts>({ no: number }),
}
