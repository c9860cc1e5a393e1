import { adminView } from '../../../common/staff/office-config.ts'
import { useStore } from '../../kit/use-store.ts'
import { providerShortLabels } from '../catalogue/voice-rows.ts'

/** Which service a voice is of, for those who look after them; null for everybody else. */
export function useServiceMark(provider: string): string | null {
  return useStore(adminView) ? (providerShortLabels[provider] ?? provider) : null
}
