import type { FigurePose } from '../../common/staff/figure-copy.ts'
import { pictureAddress } from './picture-address.ts'
import { drawStanding, type StanceOf, type StandingName } from './standing.ts'

/** The full-body pictures of the standing figure, by what it does. */
export type FigurePoseImages = Readonly<Partial<Record<FigurePose, string>>>

type PoseSet = Readonly<Record<FigurePose, string>>

/** Each picture is drawn when the figure first takes the pose. */
function poses(draw: (pose: FigurePose) => string): PoseSet {
  const known = new Map<FigurePose, string>()
  const picture = (pose: FigurePose): string => {
    const address = known.get(pose) ?? pictureAddress(draw(pose))
    known.set(pose, address)
    return address
  }
  return {
    get point() {
      return picture('point')
    },
    get think() {
      return picture('think')
    },
    get radio() {
      return picture('radio')
    },
    get walk() {
      return picture('walk')
    },
    get cheer() {
      return picture('cheer')
    },
  }
}

/** A picture of its own for everything, or those that a persona has in place of the five. */
const own = (name: 'pelby' | 'zorrow' | 'merrit' | 'arlith') => poses((pose) => drawStanding(name, pose))
const some = <Name extends StandingName>(name: Name, stances: Readonly<Record<FigurePose, StanceOf<Name>>>) =>
  poses((pose) => drawStanding(name, stances[pose]))

/** The variety PD's, which every figure without pictures of its own borrows. */
export const varietyPdPoses = own('pelby')
export const remakeDirectorPoses = own('zorrow')
export const shortsPdPoses = own('merrit')
export const issuePdPoses = own('arlith')
export const chatPdPoses = some('sabeth', {
  point: 'point',
  think: 'explain',
  radio: 'explain',
  walk: 'explain',
  cheer: 'notes',
})
export const shoppingPdPoses = some('tobrin', {
  point: 'wave',
  think: 'stand',
  radio: 'book',
  walk: 'heart',
  cheer: 'coffee',
})
export const overseasRemakePoses = some('quenna', {
  point: 'wave',
  think: 'heart',
  radio: 'heart',
  walk: 'wave',
  cheer: 'v',
})

/** These stand still whatever happens. */
export const archivistPoses = poses(() => drawStanding('nolwen', 'point'))
export const trendScoutPoses = poses(() => drawStanding('dovane', 'point'))
export const channelMonitorFigureImages = poses(() => drawStanding('kivra', 'point'))
export const studioPersonaPoses = poses(() => drawStanding('calvey', 'stand'))
