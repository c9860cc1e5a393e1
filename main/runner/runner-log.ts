import type { RunnerParams } from '../app-core/core.ts'

const secretName = /api[_-]?key|token|secret|password/i
const longestText = 120

/**
 * What the log may show of a call's parameters: secrets by their first characters only, long texts by their length, at
 * any depth. A secret of few characters would be readable whole, so it shows none.
 */
export function maskRunnerParams(params: RunnerParams): RunnerParams {
  return maskMembers(params, false)
}

function maskMembers(value: object, secret: boolean): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [name, maskValue(member, secret || secretName.test(name))]),
  )
}

function maskValue(value: unknown, secret: boolean): unknown {
  if (typeof value === 'string') return secret ? maskSecret(value) : shortText(value)
  if (Array.isArray(value)) return value.map((item) => maskValue(item, secret))
  return typeof value === 'object' && value !== null ? maskMembers(value, secret) : value
}

function maskSecret(text: string): string {
  if (text === '') return ''
  return `${text.length < 8 ? '' : text.slice(0, 4)}…(${text.length})`
}

function shortText(text: string): string {
  return text.length > longestText ? `<string:${text.length}>` : text
}

/** The first characters as hexadecimal code points: shows broken encodings and invisible characters. */
export function hexPreview(text: string): string {
  return Array.from(text.slice(0, 160))
    .slice(0, 80)
    .map((character) => (character.codePointAt(0) ?? 0).toString(16).padStart(2, '0'))
    .join(' ')
}
