import { escaped } from '../../logging/machine-names.ts'
import { bearerForm, keyForm, webTokenForm } from '../../logging/token-forms.ts'
import type { SystemFacts } from '../../platform/platform.ts'

/** Takes names, addresses and keys out of texts that are kept in a project and may travel with it. */
export interface RecordTexts {
  /** The trimmed and scrubbed text, cut to the limit; null for anything without content. */
  recordText(value: unknown, limit: number): string | null
  scrubRecordText(text: string): string
}

export function createRecordTexts({ folders, userName }: Pick<SystemFacts, 'folders' | 'userName'>): RecordTexts {
  const { home } = folders
  // A path stands in messages as it is, with slashes, or escaped inside JSON.
  const homeForms = home.length > 3 ? [home, home.replaceAll('\\', '/'), home.replaceAll('\\', '\\\\')] : []
  const replacements: readonly (readonly [RegExp, string])[] = [
    ...[...new Set(homeForms)].map((form) => [new RegExp(escaped(form), 'gi'), '~'] as const),
    ...(userName !== null && userName.length >= 3
      ? [[new RegExp(`([\\\\/])${escaped(userName)}(?=[\\\\/])`, 'gi'), '$1<user>'] as const]
      : []),
    [/(?<![\w.+-])[\w.+-]+@[A-Za-z\d-]+(?:\.[A-Za-z\d-]+)+/g, '<email>'],
    [keyForm, '<key>'],
    [webTokenForm, '<jwt>'],
    [bearerForm, 'Bearer <token>'],
  ]
  const scrubRecordText = (text: string) =>
    replacements.reduce((scrubbed, [pattern, replacement]) => scrubbed.replace(pattern, replacement), text)
  return {
    scrubRecordText,
    recordText: (value, limit) => {
      const text = typeof value === 'string' ? value.trim() : ''
      return text === '' ? null : scrubRecordText(text).slice(0, limit)
    },
  }
}
