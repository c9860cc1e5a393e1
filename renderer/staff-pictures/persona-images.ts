import { isMemberId, type MemberId } from '../../common/staff/member-ids.ts'
import { flagOfJapan, flagOfKorea, flagOfTaiwan, flagOfVietnam, magnifier, unknownMember } from './emblems.ts'
import type { Expression } from './persona.ts'
import type { PersonaName } from './personas.ts'
import { pictureAddress } from './picture-address.ts'
import { drawFacePicture, drawPortrait } from './portraits.ts'

export interface PersonaImages {
  /** Four to five, from the hips up. */
  readonly portrait: string
  /** Square, for round frames. */
  readonly face: string
}

/** How a face shows what its desk is doing. */
export type Mood = 'calm' | 'busy' | 'happy' | 'stuck'

const expressions: Readonly<Record<Exclude<Mood, 'calm'>, Expression>> = {
  busy: 'think',
  happy: 'laugh',
  stuck: 'worry',
}

/** Pictures are drawn when somebody first looks at them: the office opens with some faces and one portrait. */
class Sitter implements PersonaImages {
  readonly #name: PersonaName
  readonly #drawn = new Map<Mood | 'portrait', string>()

  constructor(name: PersonaName) {
    this.#name = name
  }

  get portrait(): string {
    return this.#once('portrait', () => drawPortrait(this.#name))
  }

  get face(): string {
    return this.faceIn('calm')
  }

  faceIn(mood: Mood): string {
    return this.#once(mood, () => drawFacePicture(this.#name, mood === 'calm' ? undefined : expressions[mood]))
  }

  #once(key: Mood | 'portrait', draw: () => string): string {
    const address = this.#drawn.get(key) ?? pictureAddress(draw())
    this.#drawn.set(key, address)
    return address
  }
}

/** Desks that are a country or a tool have one picture for everything. */
function emblem(svg: string): PersonaImages {
  const address = pictureAddress(svg)
  return { portrait: address, face: address }
}

const tembry = new Sitter('tembry')
const kivra = new Sitter('kivra')
const orrin = new Sitter('orrin')
const tobrin = new Sitter('tobrin')
const scout = emblem(magnifier)

export const personaImages: Readonly<Record<MemberId, PersonaImages>> = {
  orrin,
  research: tembry,
  hotclip: new Sitter('dovane'),
  kivra,
  kivra2: kivra,
  tembry,
  merrit: new Sitter('merrit'),
  zorrow: new Sitter('zorrow'),
  quenna: new Sitter('quenna'),
  vadivuv: new Sitter('pelby'),
  issuepd: new Sitter('arlith'),
  shoppd: tobrin,
  shoppd2: tobrin,
  plotpd: new Sitter('vessa'),
  nolwen: new Sitter('nolwen'),
  hadric: new Sitter('hadric'),
  kelden: orrin,
  brenlow: new Sitter('brenlow'),
  ferrin: new Sitter('ferrin'),
  kembo: new Sitter('sabeth'),
  marlo: new Sitter('marlo'),
  teodin: new Sitter('teodin'),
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

/** The member's face as the work has left it. */
export function memberFace(id: string, mood: Mood = 'calm'): string {
  const images = memberImages(id)
  return images instanceof Sitter ? images.faceIn(mood) : images.face
}

/** The sound director sits beside the recording studio and has no desk. */
export const studioPersonaFace = new Sitter('calvey').face
