/*
 * Serves the support operations: preparing what goes along with an inquiry, sending it, counting
 * unread answers and opening pages of the site. Preparing keeps its result here, and sending takes
 * the extras from there, never from the caller, so a prepare has to come first if extras are to be
 * sent. Requests and sign-in are left to the support client.
 */
import { messageOf } from '../../common/error-message.ts'
import type { PreparedSupport, SupportInquiry, SupportPage } from '../../common/support/inquiry.ts'
import type { AccountClient } from '../account/account-client.ts'
import type { Logger } from '../app-core/core.ts'
import type { Call } from '../operations.ts'
import type { AppWindow, Platform } from '../platform/platform.ts'
import { collectDiagnostics, readMachineFacts } from './diagnostics.ts'
import { notifyTokenFile } from './notify-token.ts'
import { screenshotDataUrl } from './screenshot.ts'
import { createSupportClient } from './support-client.ts'
import { supportPageUrl } from './support-pages.ts'
import { supportSite } from './support-request.ts'
import { fetchSupportTicket } from './support-ticket.ts'

export interface SupportAreaParts {
  readonly platform: Pick<Platform, 'system' | 'shell' | 'images' | 'secureStrings'>
  readonly log: Pick<Logger, 'warn'>
  readonly account: Pick<AccountClient, 'credential' | 'service' | 'session'>
  /** Key under which the signed-in account's data is kept; null when nobody is signed in. */
  readonly ownerKey: () => string | null
  readonly mainWindow: () => Pick<AppWindow, 'destroyed' | 'capture'> | null
  readonly readOwnerLogTail: (ownerKey: string | null, maxBytes: number) => Promise<string>
  /** Takes secrets and names out of a text. */
  readonly redact: (text: string) => string
  readonly devEnv: (name: string) => string | undefined
}

const builtInOrigin = 'https://support.tallowin.example'
/**
 * As UTF-8, this many bytes make at most 180,000 characters, which leaves 20,000 for texts that
 * grow in redaction before collectDiagnostics cuts at 200,000.
 */
const diagnosticsLogMaxBytes = 180_000

/** Inquiries to the makers, and the pages of their support site. */
export function supportOperations(parts: SupportAreaParts) {
  const { platform, log, account, ownerKey, mainWindow } = parts
  // A blank override falls back to the built-in origin. Slashes at the end are dropped because the
  // paths appended later begin with one.
  const supportOrigin = (parts.devEnv('KESTRELBY_SUPPORT_URL')?.trim() || builtInOrigin).replace(/\/+$/, '')
  const warn = (message: string, data: unknown) => log.warn('main', message, data)
  const supportClient = createSupportClient({
    request: supportSite(supportOrigin),
    owner: ownerKey,
    fetchTicket: () => fetchSupportTicket(account),
    notifyToken: notifyTokenFile(platform.system.folders.userData, platform.secureStrings),
    appVersion: platform.system.version,
    warn,
  })
  /** What the user has seen and may send along. It belongs to the account it was made for. */
  let pendingSupportCapture: { readonly owner: string | null; readonly prepared: PreparedSupport } | null = null

  // Missing window, destroyed window and failed capture all give null, so the inquiry can be
  // prepared without a picture.
  async function capture(): Promise<string | null> {
    const window = mainWindow()
    if (!window || window.destroyed) return null
    try {
      return await screenshotDataUrl(window, platform.images)
    } catch (error) {
      warn('[support] 화면 찍기 실패', { message: messageOf(error) })
      return null
    }
  }

  return {
    supportPrepare: async (): Promise<PreparedSupport> => {
      // Read before the waits below, so the capture is filed under the account it was begun for.
      // If the account changes meanwhile, the comparison in supportSend leaves it out.
      const owner = ownerKey()
      const screenshot = await capture()
      // An inquiry without log lines is better than none.
      const lines = await parts.readOwnerLogTail(owner, diagnosticsLogMaxBytes).then(parts.redact, () => '')
      // The fallback above covers a failed read only. An error thrown by redact rejects the whole
      // preparation, so log text that wasn't redacted doesn't get in here.
      const prepared = { screenshot, diagnostics: collectDiagnostics(readMachineFacts(), platform.system, lines) }
      pendingSupportCapture = { owner, prepared }
      return prepared
    },
    supportConfig: () => supportClient.config(),
    supportSend: async (_call: Call, inquiry: SupportInquiry) => {
      const mine = pendingSupportCapture?.owner === ownerKey() ? pendingSupportCapture : null
      const result = await supportClient.send(inquiry, mine?.prepared ?? null)
      // A failed send keeps the capture for another try. The comparison by identity spares a newer
      // capture that was prepared while this send was under way.
      if (result.ok && pendingSupportCapture === mine) pendingSupportCapture = null
      return result
    },
    supportUnread: () => supportClient.unread(),
    supportOpenWeb: async (_call: Call, page: SupportPage): Promise<{ readonly ok: true }> => {
      // The type binds only compiled callers, so the value is tested again at run time before an
      // address is built from it.
      if (!['mine', 'ticket', 'new'].includes(page.to)) throw new Error('열 수 없는 고객지원 화면이에요.')
      // The number becomes part of the path, so 0, 1.5 and NaN are refused.
      if (page.to === 'ticket' && (!Number.isSafeInteger(page.no) || page.no <= 0)) {
        throw new Error('열 수 없는 고객지원 글이에요.')
      }
      await platform.shell.openExternal(supportPageUrl(supportOrigin, page))
      return { ok: true }
    },
  }
}
