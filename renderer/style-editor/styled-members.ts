/** How a member's videos are made, as far as that bears on their style. */
export interface StyledMember {
  /** Under whose name the style is kept. */
  readonly keptAs: string
  /** Built from photos, whose exports always have their bands, whatever the switch says. */
  readonly photos: boolean
  /** They look like an article, with logo and channel name in the head. */
  readonly article: boolean
  /** The style is laid over the finished cut as well, not only over a template beside it. */
  readonly dressesCut: boolean
}

const plain = { photos: false, article: false, dressesCut: false }
const director: StyledMember = { ...plain, keptAs: 'zorrow' }

/** Members with a style of their own; the others share the remake director's. */
const members: Readonly<Record<string, StyledMember>> = {
  vadivuv: { ...plain, keptAs: 'vadivuv' },
  merrit: { ...plain, keptAs: 'merrit', dressesCut: true },
  quenna: { ...plain, keptAs: 'quenna' },
  issuepd: { ...plain, keptAs: 'issuepd', photos: true },
  shoppd: { ...plain, keptAs: 'shoppd', photos: true },
  shoppd2: { ...plain, keptAs: 'shoppd2', photos: true, article: true },
}

export function styledMember(member: string): StyledMember {
  return members[member] ?? director
}
