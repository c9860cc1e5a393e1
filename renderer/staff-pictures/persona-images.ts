import { isMemberId, type MemberId } from '../../common/staff/member-ids.ts'
import { flagOfJapan, flagOfKorea, flagOfTaiwan, flagOfVietnam, magnifier, unknownMember } from './emblems.ts'
import type { PersonaName } from './personas.ts'
import { pictureAddress } from './picture-address.ts'
import { drawFacePicture, drawPortrait } from './portraits.ts'

export interface PersonaImages {
  /** Four to five, from the hips up. */
  readonly portrait: string
  /** Square, for round frames. */
  readonly face: string
}

/** Each picture is drawn when somebody first looks at it: the office opens with faces, and with one portrait. */
function drawn(name: PersonaName): PersonaImages {
  let portrait: string | undefined
  let face: string | undefined
  return {
    get portrait() {
      portrait ??= pictureAddress(drawPortrait(name))
      return portrait
    },
    get face() {
      face ??= pictureAddress(drawFacePicture(name))
      return face
    },
  }
}

const emblem = (svg: string): PersonaImages => {
  const address = pictureAddress(svg)
  return { portrait: address, face: address }
}

const tembry = drawn('tembry')
const kivra = drawn('kivra')
const orrin = drawn('orrin')
const tobrin = drawn('tobrin')
const scout = emblem(magnifier)

/** Some sit at several desks, and some desks are a country or a tool. */
export const personaImages: Readonly<Record<MemberId, PersonaImages>> = {
  orrin,
  research: tembry,
  hotclip: drawn('dovane'),
  kivra,
  kivra2: kivra,
  tembry,
  merrit: drawn('merrit'),
  zorrow: drawn('zorrow'),
  quenna: drawn('quenna'),
  vadivuv: drawn('pelby'),
  issuepd: drawn('arlith'),
  shoppd: tobrin,
  shoppd2: tobrin,
  plotpd: drawn('vessa'),
  nolwen: drawn('nolwen'),
  hadric: drawn('hadric'),
  kelden: orrin,
  brenlow: drawn('brenlow'),
  ferrin: drawn('ferrin'),
  kembo: drawn('sabeth'),
  marlo: drawn('marlo'),
  teodin: drawn('teodin'),
  pobbin: emblem(flagOfKorea),
  pobbinvn: emblem(flagOfVietnam),
  pobbintw: emblem(flagOfTaiwan),
  pobbinjp: emblem(flagOfJapan),
  scoutkr: scout,
  scoutvn: scout,
  scouttw: scout,
  scoutjp: scout,
}

const nobody = emblem(unknownMember)

/** The pictures of a member; a grey figure for an id that nobody has. */
export function memberImages(id: string): PersonaImages {
  return isMemberId(id) ? personaImages[id] : nobody
}

/** The sound director sits beside the recording studio and has no desk. */
export const studioPersonaFace = pictureAddress(drawFacePicture('calvey'))
