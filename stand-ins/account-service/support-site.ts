/*
 * Runs a support site with sessions of its own. `ticketFor` gives an account a ticket, and
 * `signIn` trades it for a cookie and a notify token. The cookie opens `config`, `create` and
 * `attach`; the token opens the unread count. Inquiries are stored on the accounts, while the maps
 * here hold emails, by which the account is looked up again on each request.
 */
import { randomBytes } from 'node:crypto'
import type { JsonRecord } from '../../common/json-fields.ts'
import type { Accounts, StandInAccount } from './accounts.ts'
import { type Exchange, escapeHtml, Refusal, sendJson, sendPage } from './exchange.ts'

export interface StandInInquiry {
  /**
   * Unique over all accounts, because `page` finds an inquiry by its number alone.
   */
  readonly no: number
  readonly kind: string
  readonly title: string
  readonly body: string
  extras?: JsonRecord
  /** An answer that the user has not opened. */
  unread: boolean
}

/** The makers' support site: takes inquiries from the application and shows them in the browser. */
export class SupportSite {
  readonly #accounts: Accounts
  /** Tickets work once, cookies until the site forgets them; both name the account. */
  readonly #tickets = new Map<string, string>()
  readonly #cookies = new Map<string, string>()
  /**
   * `forgetSessions` leaves these, so the unread count still answers when the cookies are gone.
   */
  readonly #notifyTokens = new Map<string, string>()

  constructor(accounts: Accounts) {
    this.#accounts = accounts
  }

  /** Every session is over, as after a long night. */
  forgetSessions(): void {
    this.#cookies.clear()
  }

  ticketFor({ email }: StandInAccount): JsonRecord {
    // Three base64url parts joined by dots: the email, a fixed word and random bytes. `signIn`
    // doesn't take them apart; it looks up the ticket as a whole.
    const ticket = [email, 'support', randomBytes(24)].map((part) => Buffer.from(part).toString('base64url')).join('.')
    this.#tickets.set(ticket, email)
    return { ticket }
  }

  signIn({ body, response }: Exchange): void {
    const email = this.#tickets.get(String(body.ticket))
    if (!email) throw new Refusal(403, 'bad_ticket', '입장권이 올바르지 않아요.')
    // Removed before the cookie is made, so a second try with the same ticket gets 403.
    this.#tickets.delete(String(body.ticket))
    const cookie = randomBytes(16).toString('base64url')
    const notifyToken = `kbn_${randomBytes(24).toString('base64url')}`
    this.#cookies.set(cookie, email)
    this.#notifyTokens.set(notifyToken, email)
    // Browsers accept a `__Host-` cookie only with Secure, Path=/ and no Domain, so the name and
    // these attributes belong together.
    sendJson(response, 200, { notifyToken }, { 'set-cookie': `__Host-kbn=${cookie}; Path=/; Secure; HttpOnly` })
  }

  config(exchange: Exchange): JsonRecord {
    // Called for its refusal: the answer is the same for each account, but without a known cookie
    // it is 401.
    this.#owner(exchange)
    const areas = [
      { id: 'office', name: '사무실' },
      { id: 'remake', name: '리메이크 쇼츠' },
      { id: 'longform', name: '롱폼' },
      { id: 'monitor', name: '채널 모니터' },
      { id: 'etc', name: '기타' },
    ]
    return { projects: [{ id: 'kestrelby', areas }] }
  }

  create(exchange: Exchange): void {
    // Comes first, so a signed-out caller leaves no inquiry behind.
    const account = this.#owner(exchange)
    const { kind, title, body } = exchange.body
    // One more than the highest number on any account: after 3 on one and 5 on another comes 6.
    // The 0 makes the first inquiry number 1, as Math.max of nothing would be -Infinity.
    const no = 1 + Math.max(0, ...this.#accounts.all.flatMap(({ inquiries }) => inquiries.map((inquiry) => inquiry.no)))
    account.inquiries.push({ no, kind: String(kind), title: String(title), body: String(body), unread: false })
    sendJson(exchange.response, 201, { no })
  }

  attach(exchange: Exchange): void {
    // The path begins with a slash, so piece 0 is empty: in `/a/b/7/c`, piece 3 is 7. Text that is
    // no number becomes NaN, which equals no inquiry and ends in 404.
    const no = Number(exchange.url.pathname.split('/')[3])
    // Searches the caller's own inquiries, so a number of another account is not found either.
    const inquiry = this.#owner(exchange).inquiries.find((candidate) => candidate.no === no)
    if (!inquiry) throw new Refusal(404, 'not_found')
    inquiry.extras = exchange.body
    sendJson(exchange.response, 201, { screenshot: exchange.body.screenshot ? 'saved' : 'none' })
  }

  unread({ headers }: Exchange): JsonRecord {
    const token = headers.authorization?.replace('Bearer ', '') ?? ''
    const account = this.#accounts.find(this.#notifyTokens.get(token))
    if (!account) throw new Refusal(401, 'bad_token')
    return { count: account.inquiries.filter((inquiry) => inquiry.unread).length }
  }

  /** The site's pages know nobody: they show what was sent from this computer. */
  page({ url, response }: Exchange): void {
    const inquiries = this.#accounts.all.flatMap((account) => account.inquiries)
    const one = inquiries.find(({ no }) => url.pathname === `/t/${no}`)
    // Opening the page is what marks an inquiry as read, and it lowers the count that `unread`
    // gives.
    if (one) one.unread = false
    const entry = ({ no, title }: StandInInquiry) => `<li><a href="/t/${no}">#${no} ${escapeHtml(title)}</a></li>`
    const form = ['title', 'body'].map((name) => `<p>${escapeHtml(url.searchParams.get(name) ?? '')}</p>`).join('')
    const content = one
      ? `<h1>#${one.no} ${escapeHtml(one.title)}</h1><p>${escapeHtml(one.body)}</p>`
      : url.pathname === '/new'
        ? `<h1>새 문의</h1>${form}`
        : `<h1>내 문의</h1><ul>${inquiries.map(entry).join('')}</ul>`
    sendPage(response, 200, `<!doctype html><html lang="ko"><meta charset="utf-8"><title>고객지원</title>${content}`)
  }

  #owner({ headers }: Exchange): StandInAccount {
    // The pattern covers the whole base64url alphabet and stops at the semicolon before the next
    // cookie.
    const cookie = /__Host-kbn=([\w-]+)/.exec(headers.cookie ?? '')?.[1] ?? ''
    const account = this.#accounts.find(this.#cookies.get(cookie))
    if (!account) throw new Refusal(401, 'signed_out')
    return account
  }
}
