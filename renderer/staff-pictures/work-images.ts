import { pictureAddress } from './picture-address.ts'
import { drawWork } from './work.ts'

/** The longform PD at work, shown in turn, and the picture for the nearly finished video. */
export const longformWorkImages: readonly string[] = (['watch', 'type', 'sheets', 'mix'] as const).map((frame) =>
  pictureAddress(drawWork(frame)),
)
export const longformDoneImage = pictureAddress(drawWork('done'))
