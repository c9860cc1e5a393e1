/** A named layout for remade shorts. */
export interface RemakeTemplate {
  readonly id: string
  readonly name: string
  /** The template editor's own record. */
  readonly layout: unknown
  /** Pictures over the frame, as data URLs. */
  readonly skins: readonly string[]
}

export interface RemakeTemplateDraft {
  /** Left out for a new template. */
  readonly id?: string | null
  readonly name: string
  readonly layout: unknown
  /** Left out, the template's skins stay. */
  readonly skins?: readonly string[] | null
}
