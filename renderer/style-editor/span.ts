/** Between which whole numbers a setting may lie. */
export type Span = readonly [min: number, max: number]

export const clamp = (value: number, [min, max]: Span) => Math.min(max, Math.max(min, value))
export const clampRound = (value: number, span: Span) => clamp(Math.round(value), span)
