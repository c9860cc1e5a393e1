/** What makes a person: everything a drawing needs to know so that all pictures of somebody show the same somebody. */
export interface Persona {
  readonly skin: string
  readonly hair: HairStyle
  readonly hairColour: string
  /** A dyed strand, where there is one. */
  readonly streak?: string
  readonly face: FaceShape
  readonly brows: BrowStyle
  readonly nose: NoseStyle
  /** Width and height of the eyes against the ordinary pair. */
  readonly eyes?: readonly [width: number, height: number]
  readonly lashes?: boolean
  readonly freckles?: boolean
  readonly whiskers?: Whiskers
  readonly glasses?: Glasses
  readonly headwear?: Headwear
  readonly ears?: Earring
  /** Colour of what is worn on the head and the face. */
  readonly trim: string
  readonly outfit: Outfit
  /** Wall behind the person. */
  readonly wall: string
  readonly calm: Expression
}

export interface Outfit {
  readonly top: TopStyle
  readonly colour: string
  readonly under: string
  readonly trousers: string
  readonly shoes: string
}

export type FaceShape = 'oval' | 'round' | 'long' | 'square' | 'heart'
export type BrowStyle = 'soft' | 'straight' | 'bold' | 'arched' | 'thin'
export type NoseStyle = 'button' | 'straight' | 'broad' | 'hook'
export type HairStyle =
  | 'parted'
  | 'mop'
  | 'buns'
  | 'bob'
  | 'curtain'
  | 'tousled'
  | 'waves'
  | 'cropped'
  | 'ponytail'
  | 'quiff'
  | 'silver'
  | 'long'
  | 'topknot'
  | 'bald'
  | 'tight'
  | 'cloud'
  | 'surfer'
  | 'slick'
  | 'locs'
export type Whiskers = 'beard' | 'moustache' | 'pencil' | 'strap' | 'goatee' | 'walrus'
export type Glasses = 'round' | 'square' | 'cat' | 'half' | 'cinema'
export type Headwear =
  | 'beret'
  | 'cap'
  | 'beanie'
  | 'visor'
  | 'headband'
  | 'headphones'
  | 'headset'
  | 'sunglasses'
  | 'pencil'
  | 'bow'
  | 'goggles'
export type Earring = 'pearl' | 'ring' | 'drop' | 'tag'
export type TopStyle =
  | 'blouse'
  | 'cardigan'
  | 'windbreaker'
  | 'blazer'
  | 'varsity'
  | 'turtleneck'
  | 'trench'
  | 'dungarees'
  | 'press'
  | 'vest'
  | 'shawl'
  | 'overshirt'
  | 'hoodie'
  | 'tweed'
  | 'sleeves'
  | 'utility'
  | 'track'
  | 'velvet'
  | 'shirt'

export type Expression =
  'smile' | 'grin' | 'laugh' | 'focus' | 'think' | 'wink' | 'surprise' | 'worry' | 'smirk' | 'content' | 'drowsy'
