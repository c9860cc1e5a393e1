/** The country editions of the assistant; a conversation belongs to one of them, or to none. */
export const assistantEditions = ['korea', 'vietnam', 'taiwan', 'japan'] as const
export type AssistantEdition = (typeof assistantEditions)[number]

export function isRegionPreset(value: unknown): value is AssistantEdition {
  return assistantEditions.some((edition) => edition === value)
}
