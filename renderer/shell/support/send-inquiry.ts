import type { InquiryResult, PreparedSupport, SupportDiagnostics } from '../../../common/support/inquiry.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { inquirySent, unsentInquiry } from './unsent-inquiry.ts'

/** Stands in for a report that could not be made: an inquiry without one is better than none. */
export const nothingPrepared: PreparedSupport = {
  screenshot: null,
  diagnostics: { appVersion: '', os: '', info: {}, log: '' },
}

const callFailed: InquiryResult = {
  ok: false,
  reason: 'ipc',
  message: '보내지 못했어요. 브라우저에서 이어서 보낼 수 있어요.',
  browser: true,
}

/** Sends the inquiry, and forgets it once the makers have it. */
export async function sendInquiry(
  desktop: Pick<Desktop, 'supportSend'>,
  /** The area as it is shown now, and what goes along. */
  shown: { readonly area: string; readonly withScreenshot: boolean; readonly withDiagnostics: boolean },
): Promise<InquiryResult> {
  const inquiry = unsentInquiry()
  const result = await desktop.supportSend({ ...inquiry, ...shown }).catch(() => callFailed)
  if (result.ok) inquirySent(inquiry)
  return result
}

/** The report as the user may read it before it is sent. */
export function reportText({ appVersion, os, info, log }: SupportDiagnostics): string {
  const facts = Object.entries(info).map(([label, value]) => `${label}: ${value}`)
  return [`앱 ${appVersion}`, os, ...facts, '', log || '(기록 없음)'].join('\n')
}

export function logLineCount({ log }: Pick<SupportDiagnostics, 'log'>): number {
  const text = log.trimEnd()
  return text === '' ? 0 : text.split('\n').length
}
