import type { KeyCheckResult } from '../../common/settings/key-check-result.ts'
import type { ThemeTokens } from '../kit/classic/theme.ts'

export function keyStatusColor({ ok, status }: KeyCheckResult, theme: ThemeTokens): string {
  if (ok) return theme.ok
  if (status === 'quota' || status === 'forbidden') return theme.warn
  return status === 'network_error' || status === 'empty' ? theme.muted : theme.err
}
