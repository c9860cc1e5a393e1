/** What a service said about an API key, with the sentence that the screens show. */
export interface KeyCheckResult {
  readonly ok: boolean
  readonly status: 'valid' | 'quota' | 'forbidden' | 'invalid' | 'network_error' | 'empty'
  readonly message: string
}
