import { type StageFaces, varietyPdStageFaces } from '../../staff-pictures/progress-images.ts'

/** What a production is at, as its card shows it. */
export type ProgressStage = keyof StageFaces

/** The step that a stage belongs to, counted from 1. */
export const stageStepIndex: Readonly<Record<ProgressStage, number>> = { script: 1, match: 2, export: 3, done: 3 }

export const exportStepLabels: readonly string[] = ['대본 쓰기', '장면 찾기', '캡컷 초안']
export const remakeStepLabels: readonly string[] = ['대본 쓰기', '장면 찾기', '시안 만들기']

export const stageImages = varietyPdStageFaces
