/**
 * What keys, tokens and credentials look like when nothing beside them says so. Logs, crash reports and project records
 * replace them by different texts, but all of them look for these forms.
 */

/** Not in the middle of a longer word; the end of a URL escape, as in "key%3D", does not count as one. */
const atStart = '(?:(?<![A-Za-z\\d])|(?<=%[A-Fa-f\\d]{2}))'

/** Three parts in base64url, the first two of which begin with an encoded `{"`. */
export const webTokenForm = new RegExp(`${atStart}eyJ[\\w-]{8,}\\.eyJ[\\w-]{8,}\\.[\\w-]*`, 'g')

/** Keys of outside services, and the account service's own credentials. */
export const keyForm = new RegExp(
  `${atStart}(?:${[
    'AIza[\\w-]{20,}',
    'sk-ant-[\\w-]{8,}',
    'sk_[a-f\\d]{40,}',
    // The kind of credential stands between the prefix and the secret part.
    'kb_[a-z_]{1,40}_[A-Za-z\\d]{8,}',
    'kbt_[A-Fa-f\\d]{16,}',
  ].join('|')})`,
  'g',
)

/** The word stays, what follows it is the credential. */
export const bearerForm = /(?<!\w)(bearer)[ \t]+[\w.~+/=-]+/gi

const accountCredentialForm = /(kb_[a-z]{1,40}_)[a-f\d]{32}|(kbt_)[a-f\d]{64}/g

/** Takes the account service's credentials out of what the runner wrote, and leaves their kind readable. */
export function maskProductTokens(text: string): string {
  return text.replace(accountCredentialForm, (_match, short?: string, long?: string) => `${short ?? long ?? ''}***`)
}
