/** What the user told the chat PD to keep to in every piece. */
export interface TasteMemory {
  readonly dir: string
  /** Name of the account's folder; "기본" when nobody is known. */
  readonly account: string
  readonly rules: readonly string[]
  readonly skills: readonly TasteSkill[]
  readonly targetMinutes: number | null
}

export interface TasteSkill {
  readonly name: string
  readonly body: string
  readonly active: boolean
}

/** One change to the notes. */
export type TasteMemoryOp =
  | { readonly kind: 'addRule'; readonly text: string }
  | { readonly kind: 'removeRule'; readonly index: number; readonly text?: string }
  | { readonly kind: 'saveSkill'; readonly name: string; readonly body: string; readonly active?: boolean }
  | { readonly kind: 'removeSkill'; readonly name: string }
  | { readonly kind: 'setSkillActive'; readonly name: string; readonly active: boolean }
  | { readonly kind: 'setTargetMinutes'; readonly minutes: number | null }

/** What of the notes goes along with one script. */
export interface TasteSelection {
  readonly rules: readonly string[]
  readonly skills: readonly Pick<TasteSkill, 'name' | 'body'>[]
  readonly targetMinutes: number | null
}

export function tasteMemorySelection(memory: TasteMemory, skillsOnce: readonly string[]): TasteSelection {
  const once = new Set(skillsOnce.map((name) => name.trim()).filter((name) => name !== ''))
  return {
    rules: memory.rules,
    skills: memory.skills
      .filter(({ name, body, active }) => body !== '' && (active || once.has(name)))
      .map(({ name, body }) => ({ name, body })),
    targetMinutes: memory.targetMinutes,
  }
}
