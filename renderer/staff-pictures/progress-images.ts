/*
 * Draws small figures for six personas and offers each set twice: as a list of frames to cycle and
 * as a choice of one picture per stage. The drawing happens once, while the module loads, and both
 * views share the resulting address strings. Each list follows the order in which its record names
 * the frames, so reordering a record reorders the animation.
 */
import { type ChibiFrame, type ChibiName, drawChibi } from './chibi.ts'
import { pictureAddress } from './picture-address.ts'

/** The small figures that keep a waiting user company: frames to cycle, and one picture for each stage of a card. */
export interface StageFaces {
  readonly script: string
  readonly match: string
  readonly export: string
  readonly done: string
}

/**
 * The type parameter ties the frame to the persona, so a frame that this figure lacks fails to
 * compile. The encoding uses btoa, which throws on characters beyond Latin-1; such a character in
 * a drawing would stop the module from loading.
 */
const small = <Name extends ChibiName>(name: Name, frame: ChibiFrame<Name>): string =>
  pictureAddress(drawChibi(name, frame))

/**
 * The desk frame appears in the cycle only; no stage uses it.
 */
const zorrow = {
  type: small('zorrow', 'type'),
  dash: small('zorrow', 'dash'),
  mix: small('zorrow', 'mix'),
  desk: small('zorrow', 'desk'),
  good: small('zorrow', 'good'),
}
export const remakeDirectorChibiFrames: readonly string[] = Object.values(zorrow)
export const remakeDirectorStageFaces: StageFaces = {
  script: zorrow.type,
  match: zorrow.dash,
  export: zorrow.mix,
  done: zorrow.good,
}

/**
 * With three frames for four stages, desk serves both script and export.
 */
const quenna = { desk: small('quenna', 'desk'), dash: small('quenna', 'dash'), good: small('quenna', 'good') }
export const overseasRemakeChibiFrames: readonly string[] = Object.values(quenna)
export const overseasRemakeStageFaces: StageFaces = {
  script: quenna.desk,
  match: quenna.dash,
  export: quenna.desk,
  done: quenna.good,
}

const pelby = {
  write: small('pelby', 'write'),
  run: small('pelby', 'run'),
  shoot: small('pelby', 'shoot'),
  point: small('pelby', 'point'),
  peace: small('pelby', 'peace'),
}
export const varietyPdChibiFrames: readonly string[] = Object.values(pelby)
export const varietyPdStageFaces: StageFaces = {
  script: pelby.write,
  match: pelby.shoot,
  export: pelby.run,
  done: pelby.peace,
}

const merrit = {
  think: small('merrit', 'think'),
  walk: small('merrit', 'walk'),
  type: small('merrit', 'type'),
  edit: small('merrit', 'edit'),
  rush: small('merrit', 'rush'),
  wait: small('merrit', 'wait'),
  good: small('merrit', 'good'),
}
export const shortsPdChibiFrames: readonly string[] = Object.values(merrit)
export const shortsPdStageFaces: StageFaces = {
  script: merrit.type,
  match: merrit.think,
  export: merrit.wait,
  done: merrit.good,
}

const arlith = {
  type: small('arlith', 'type'),
  run: small('arlith', 'run'),
  think: small('arlith', 'think'),
  peace: small('arlith', 'peace'),
  hug: small('arlith', 'hug'),
}
export const issuePdChibiFrames: readonly string[] = Object.values(arlith)
export const issuePdStageFaces: StageFaces = {
  script: arlith.type,
  match: arlith.think,
  export: arlith.run,
  done: arlith.peace,
}

/**
 * The keys are not plain integers, so Object.values keeps them as written: run1 to run4. The
 * stages pick them in another order, ending on run2.
 */
const tobrin = {
  run1: small('tobrin', 'run1'),
  run2: small('tobrin', 'run2'),
  run3: small('tobrin', 'run3'),
  run4: small('tobrin', 'run4'),
}
export const shoppingPdChibiFrames: readonly string[] = Object.values(tobrin)
export const shoppingPdStageFaces: StageFaces = {
  script: tobrin.run1,
  match: tobrin.run3,
  export: tobrin.run4,
  done: tobrin.run2,
}
