/*
 * Signs a browser in with a one-time code bound to a challenge, as in OAuth with PKCE. `page`
 * checks the request, lets somebody choose an account and sends the browser back with a code;
 * `redeem` later trades that code and the verifier for the account. The map of codes joins the two
 * steps and lives in memory, so a restart drops codes not yet used.
 */
import { createHash, randomBytes } from 'node:crypto'
import type { JsonRecord } from '../../common/json-fields.ts'
import type { Accounts, StandInAccount } from './accounts.ts'
import { type Exchange, escapeHtml, Refusal, sendPage } from './exchange.ts'

/**
 * What `redeem` compares with. The redirect address is kept as the text of the query, not as the
 * parsed address.
 */
interface SignInCode {
  readonly email: string
  readonly challenge: string
  readonly redirectUri: string | null
}

/** The sign-in page and what follows it: a code for the browser, and a credential for who can prove to have asked. */
export class SignIn {
  readonly #accounts: Accounts
  readonly #codes = new Map<string, SignInCode>()

  constructor(accounts: Accounts) {
    this.#accounts = accounts
  }

  /** One click signs in. `prompt=none` does it without the click, as the first account. */
  page({ method, url, body, response }: Exchange): void {
    const query = url.searchParams
    // Without the parameter this is about:blank, which fails the protocol check below and so ends
    // on the 400 page instead of throwing.
    const redirect = new URL(query.get('redirect_uri') ?? 'about:blank')
    const challenge = query.get('code_challenge') ?? ''
    // The port is free, as `hostname` leaves it out, but the name `localhost` does not pass.
    const isOurs = redirect.protocol === 'http:' && redirect.hostname === '127.0.0.1'
    const withoutAsking = query.get('prompt') === 'none'
    // Holds for the POST as well: the form has no action, so it posts to the page's own address
    // and the query comes along again.
    if (!isOurs || !challenge || query.get('code_challenge_method') !== 'S256') {
      sendPage(response, 400, page('<p>Tallowin에서 로그인을 다시 눌러 주세요.</p>'))
    } else if (method === 'POST' || withoutAsking) {
      const account = withoutAsking ? this.#accounts.all[0] : this.#accounts.find(body.account)
      const answer = account
        ? { code: this.#codeFor(account, challenge, query.get('redirect_uri')) }
        : { error: 'access_denied' }
      // Set on the parsed address, so a query it already has is kept and the values are encoded.
      for (const [name, value] of Object.entries(answer)) redirect.searchParams.set(name, value)
      // Handed back unchanged, so that the application can match the answer to its own request.
      redirect.searchParams.set('state', query.get('state') ?? '')
      // 303 makes the browser follow the form's POST with a GET.
      response.writeHead(303, { location: redirect.href })
      response.end()
    } else sendPage(response, 200, page(choices(this.#accounts.all)))
  }

  #codeFor({ email }: StandInAccount, challenge: string, redirectUri: string | null): string {
    const code = randomBytes(24).toString('base64url')
    this.#codes.set(code, { email, challenge, redirectUri })
    return code
  }

  /** The account that the code stands for. */
  redeem({ code, code_verifier, redirect_uri }: JsonRecord): StandInAccount {
    const given = String(code)
    const asked = this.#codes.get(given)
    // A code works once, also for somebody who guessed wrong.
    this.#codes.delete(given)
    // The same calculation that made the challenge: SHA-256 of the verifier, in base64url. The
    // verifier is first sent here, so the code alone is not enough.
    const challenge = createHash('sha256').update(String(code_verifier)).digest('base64url')
    const account = this.#accounts.find(asked?.email)
    // An unknown code leaves `asked` undefined and gets the same refusal as a wrong verifier. The
    // redirect address must match as text, so `/cb` and `/cb/` differ.
    if (!account || asked?.challenge !== challenge || asked.redirectUri !== redirect_uri) {
      throw new Refusal(400, 'invalid_code', '로그인 시간이 지났어요. 다시 로그인해 주세요.')
    }
    return account
  }
}

function choices(accounts: readonly StandInAccount[]): string {
  // The email is the button's value, so it arrives as `body.account` in the POST.
  const button = ({ email, profile, roles }: StandInAccount) =>
    `<button name="account" value="${email}"><b>${escapeHtml(profile.nickname ?? email)}</b> ${roles[0]?.name ?? '일반'}<br>${email}</button>`
  return `<p>개발용 계정이에요. 하나를 누르면 바로 로그인돼요.</p>
<form method="post">${accounts.map(button).join('\n')}
<button name="account" value="">취소</button></form>`
}

const page = (content: string) => `<!doctype html>
<html lang="ko"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>로그인 · Tallowin</title>
<style>
  body { font: 16px/1.5 Pretendard, 'Noto Sans KR', sans-serif; max-width: 360px; margin: 12vh auto; padding: 0 16px }
  form { display: grid; gap: 12px }
  button { font: inherit; padding: 12px 16px; text-align: left; border: 1px solid #c9c9d2; border-radius: 12px;
    background: #fff; cursor: pointer }
  button:hover, button:focus-visible { border-color: #17171c }
</style>
<h1>Tallowin 로그인</h1>
${content}
`
