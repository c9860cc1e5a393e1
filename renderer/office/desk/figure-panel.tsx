import type { ReactNode } from 'react'
import {
  archivistFigureLines,
  issuePdFigureLines,
  issuePdStyleChips,
  overseasRemakeFigureLines,
  overseasRemakeStyleChips,
  remakeDirectorFigureLines,
  remakeDirectorStyleChips,
  shoppingPdFigureLines,
  shoppingPdStyleChips,
  shortsPdFigureLines,
  shortsPdStyleChips,
  trendScoutFigureLines,
} from '../../../common/staff/figure-copy.ts'
import { deskDutyChips } from '../../market/desk-duty-chips.ts'
import { useDraftGenerating } from '../../production/draft/production-stores.ts'
import { useAnyMediaMatchRunning } from '../../production/media-match/media-match.ts'
import { shoppingMemberOf } from '../../shopping/shopping-desks.ts'
import {
  archivistPoses,
  issuePdPoses,
  overseasRemakePoses,
  remakeDirectorPoses,
  shoppingPdPoses,
  shortsPdPoses,
  trendScoutPoses,
} from '../../staff-pictures/pose-images.ts'
import { StandingFigure } from '../../staff-pictures/standing-figure.tsx'
import { useIssueLive, useShoppingLive } from '../state/live-states.ts'
import type { DeskOf, DeskViewModel } from './desk-view-model.ts'
import { liveSignals, processingSignals, productionSignals } from './figure-signals.ts'

interface FigureProps {
  readonly desk: DeskViewModel
  /** The trend scout's screen is fetching videos. */
  readonly scouting: boolean
}

/** The desk's persona at full height; null for the desks that have none. */
export function deskFigure({ desk, scouting }: FigureProps): ReactNode {
  if (desk.kind === 'issue') return <IssuePdFigure name={desk.cur.name} />
  if (desk.kind === 'shopping') return <ShoppingPdFigure name={desk.cur.name} member={desk.active} />
  if (desk.active === 'hotclip') {
    return (
      <StandingFigure
        name={desk.cur.name}
        images={trendScoutPoses}
        lines={{ ...trendScoutFigureLines, idle: desk.coachLine }}
        style={deskDutyChips(desk.kind)}
        signals={processingSignals(scouting)}
      />
    )
  }
  if (desk.kind === 'search') {
    return (
      <StandingFigure
        name={desk.cur.name}
        images={archivistPoses}
        lines={archivistFigureLines}
        style={null}
        signals={processingSignals(desk.busy)}
      />
    )
  }
  if (desk.kind === 'remake' && hasRemakeFigure(desk.active)) {
    return <RemakeFigure desk={desk} look={remakeFigures[desk.active]} />
  }
  if (desk.kind === 'prod') return <ShortsPdFigure desk={desk} />
  return null
}

const remakeFigures = {
  // The figure's own pictures and words are hers.
  vadivuv: {},
  zorrow: { images: remakeDirectorPoses, lines: remakeDirectorFigureLines, style: remakeDirectorStyleChips },
  quenna: { images: overseasRemakePoses, lines: overseasRemakeFigureLines, style: overseasRemakeStyleChips },
}

function hasRemakeFigure(member: string): member is keyof typeof remakeFigures {
  return Object.hasOwn(remakeFigures, member)
}

interface RemakeFigureProps {
  readonly desk: DeskOf<'remake'>
  readonly look: Partial<Parameters<typeof StandingFigure>[0]>
}

function RemakeFigure({ desk, look }: RemakeFigureProps) {
  const writing = useDraftGenerating(desk.prodExtract)
  const signals = productionSignals(desk, { writing, matching: desk.prodOrigMatching })
  return <StandingFigure name={desk.cur.name} signals={signals} {...look} />
}

function ShortsPdFigure({ desk }: { readonly desk: DeskOf<'prod'> }) {
  const writing = useDraftGenerating(desk.prodExtract)
  const matching = useAnyMediaMatchRunning()
  return (
    <StandingFigure
      name={desk.cur.name}
      images={shortsPdPoses}
      lines={{ ...shortsPdFigureLines, idle: desk.coachLine }}
      style={shortsPdStyleChips}
      signals={productionSignals(desk, { writing, matching })}
    />
  )
}

function IssuePdFigure({ name }: { readonly name: string }) {
  return (
    <StandingFigure
      name={name}
      images={issuePdPoses}
      lines={issuePdFigureLines}
      style={issuePdStyleChips}
      signals={liveSignals(useIssueLive())}
    />
  )
}

function ShoppingPdFigure({ name, member }: { readonly name: string; readonly member: string }) {
  return (
    <StandingFigure
      name={name}
      images={shoppingPdPoses}
      lines={shoppingPdFigureLines}
      style={shoppingPdStyleChips}
      signals={liveSignals(useShoppingLive(shoppingMemberOf(member)))}
    />
  )
}
