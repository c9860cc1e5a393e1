/*
 * Runs an HTTP server on the loopback address that answers for the account service and for the
 * other services the application talks to. A request is read, recorded, exposed to any fault set
 * for it and then passed to a handler, found by exact path first and by pattern second. The
 * handlers share one set of accounts, faults, support, update and video objects, which the
 * returned handle also exposes, so a test can change state between two requests. After a POST has
 * been handled the accounts are saved, before a returned body is sent. Handlers report expected
 * failures by throwing a `Refusal`, which becomes the matching HTTP answer.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import { sendAgentRelease } from '../agent-program/agent-releases.ts'
import { Accounts, type StandInAccount } from './accounts.ts'
import { runAiTask } from './ai-tasks.ts'
import { type Exchange, Refusal, readExchange, sendInstead, sendJson, sendPage } from './exchange.ts'
import { type Fault, Faults, setFaults } from './faults.ts'
import { callFunction } from './functions.ts'
import { checkKey } from './key-check.ts'
import { deletionPage, risingActors, scoutFeed, surgeFeed } from './market-feeds.ts'
import { changeProfile, profileWithAddresses, sendPicture } from './profile.ts'
import { sendThumbnail } from './sample-videos.ts'
import { SignIn } from './sign-in.ts'
import { SupportSite } from './support-site.ts'
import { UpdateFeed } from './update-feed.ts'
import { VideoPlatform } from './video-platform.ts'
import { sendWikiPage } from './wiki.ts'

export interface AccountServiceOptions {
  /** Any free port when absent. */
  readonly port?: number
  /** Keeps the accounts between two runs. */
  readonly file?: string
  /**
   * Called again for each request that needs the time, so a test may freeze the clock or move it
   * while the service runs.
   */
  readonly now?: () => Date
}

/** The account service's stand-in while it runs. Tests reach into it; a person uses its control paths. */
export interface RunningAccountService {
  readonly url: string
  readonly faults: Faults
  readonly support: SupportSite
  readonly updates: UpdateFeed
  readonly videoPlatform: VideoPlatform
  /**
   * Gives the live object, not a copy: changing it affects the next request. Throws for an unknown
   * address.
   */
  account(email: string): StandInAccount
  /** A credential for the account, without the sign-in page. */
  signIn(email: string): string
  /** Requests so far, newest last. */
  readonly requests: readonly { readonly path: string; readonly body: JsonRecord }[]
  close(): Promise<void>
}

/**
 * Returning `undefined` means that the handler has written the response itself. The fault is the
 * one already suffered for this path, passed on for handlers that apply it midway.
 */
type Handler = (exchange: Exchange, fault: Fault | null) => unknown

export async function startAccountService(options: AccountServiceOptions = {}): Promise<RunningAccountService> {
  const now = options.now ?? (() => new Date())
  const accounts = new Accounts(options.file ?? null)
  const faults = new Faults()
  const signIn = new SignIn(accounts)
  const requests: { path: string; body: JsonRecord }[] = []
  const support = new SupportSite(accounts)
  const updates = new UpdateFeed()
  const videoPlatform = new VideoPlatform(now)
  // The port is known only once the server listens, so this is filled in at the end. Handlers read
  // the variable at request time and must not copy it earlier.
  let url = ''

  // Throws a 401 refusal when no account belongs to the credential. Handlers that ignore the
  // result call it purely as that check, and must do so before any work.
  const owner = ({ body }: Exchange) => accounts.require(body.device_token)
  const bearer = ({ headers }: Exchange) => accounts.require(headers.authorization?.replace('Bearer ', ''))
  // Picks fields one by one, so that monitor, pictures, documents and the like do not leave with
  // the session. Optional fields that are undefined vanish in the JSON.
  const sessionOf = (account: StandInAccount) => {
    const { email, role, roles, permissions, update_available, update_feed_url, server_llm } = account
    return {
      email,
      role,
      roles,
      permissions,
      update_available,
      update_feed_url,
      server_llm,
      profile: profileWithAddresses(account.profile, url),
      badges: account.role ? [account.role] : [],
    }
  }

  /** A handler either answers by itself or gives the JSON body. */
  const paths: Readonly<Record<string, Handler>> = {
    '/sign-in': (exchange) => signIn.page(exchange),
    '/download': ({ response }) => sendPage(response, 200, '<!doctype html><html lang="ko"><h1>Tallowin 받기</h1>'),
    '/api/subscription/sign-in': ({ body }) => {
      // Each redeemed sign-in gets a credential of its own; earlier ones of the same account keep
      // working until they are signed out.
      const account = signIn.redeem(body)
      return { ...sessionOf(account), device_token: accounts.signIn(account.email) }
    },
    '/api/subscription/session': (exchange) => sessionOf(owner(exchange)),
    '/api/subscription/sign-out': ({ body }) => {
      // No check of the credential comes first: signing out with an unknown one changes nothing
      // and still succeeds.
      accounts.signOut(body.device_token)
      return {}
    },
    '/api/subscription/profile': (exchange) => {
      const account = owner(exchange)
      changeProfile(account, exchange.body)
      return { profile: profileWithAddresses(account.profile, url) }
    },
    '/api/runner/rpc': async (exchange) => {
      const name = String(exchange.body.fn)
      // A second chance for a fault, aimed at one function by name, after the server has already
      // applied the one for the path. It comes before the credential is looked up.
      await faults.suffer(name, exchange)
      return {
        data: callFunction(name, {
          account: owner(exchange),
          params: recordOf(exchange.body.params),
          now: now(),
          baseUrl: url,
        }),
      }
    },
    '/api/runner/llm': (exchange, fault) => {
      // The AI task writes its own response, plain or streamed, and takes the fault along because
      // a stream can be cut partway.
      owner(exchange)
      return runAiTask(exchange, fault)
    },
    '/api/runner/surge': (exchange) => {
      owner(exchange)
      return { data: surgeFeed(now(), url) }
    },
    '/api/runner/scout': (exchange) => {
      owner(exchange)
      return { data: scoutFeed(exchange.body.topic, now(), url) }
    },
    '/api/public/deletion/videos': (exchange) => {
      bearer(exchange)
      return deletionPage(exchange.url.searchParams, now(), url)
    },
    '/api/public/trending/actors': (exchange) => {
      bearer(exchange)
      return risingActors(now(), url)
    },
    '/v1beta/models': checkKey,
    '/youtube/v3/i18nLanguages': checkKey,
    '/youtube/v3/videos': (exchange) => videoPlatform.ask('videos', exchange),
    '/youtube/v3/channels': (exchange) => videoPlatform.ask('channels', exchange),
    '/youtube/v3/playlistItems': (exchange) => videoPlatform.ask('playlistItems', exchange),
    '/feeds/videos.xml': (exchange) => videoPlatform.feed(exchange),
    '/watch': (exchange) => videoPlatform.watchPage(exchange),
    '/stand-in/video': ({ body }) => ({ id: videoPlatform.publish(body) }),
    '/api/subscription/support-ticket': (exchange) => support.ticketFor(owner(exchange)),
    '/api/auth/app': (exchange) => support.signIn(exchange),
    '/api/config': (exchange) => support.config(exchange),
    '/api/tickets': (exchange) => support.create(exchange),
    '/api/unread': (exchange) => support.unread(exchange),
    '/': (exchange) => support.page(exchange),
    '/new': (exchange) => support.page(exchange),
    '/stand-in/faults': ({ body }) => {
      setFaults(faults, body)
      return {}
    },
    '/stand-in/account': ({ body: { email, ...change } }) => {
      const account = accounts.find(email)
      if (!account) throw new Refusal(404, 'unknown_account')
      // A shallow merge: a `profile` in the body replaces the whole profile, and fields not
      // mentioned stay. As a POST, the change is also saved.
      return Object.assign(account, change)
    },
  }

  /** Paths that end in a number or a name. */
  const families: readonly (readonly [RegExp, Handler])[] = [
    [/^\/pictures\/\w+$/, (exchange) => sendPicture(accounts.all, exchange)],
    [/^\/api\/tickets\/\d+\/diagnostics$/, (exchange) => support.attach(exchange)],
    [/^\/thumbnails\/./, (exchange) => sendThumbnail(exchange)],
    [/^\/storage\//, (exchange) => updates.send(exchange)],
    [/^\/t\/\d+$/, (exchange) => support.page(exchange)],
    [/^\/w\//, (exchange) => sendWikiPage(exchange)],
    [/^\/shorts\//, (exchange) => videoPlatform.shortsPage(exchange)],
    [/^\/vi\//, (exchange) => videoPlatform.picture(exchange)],
    [/^\/claude-code-releases\//, (exchange) => sendAgentRelease(exchange)],
  ]

  const server = createServer(async (request, response) => {
    try {
      const exchange = await readExchange(request, response, url)
      const path = exchange.url.pathname
      // Recorded before faults and routing, so requests that are then refused or broken appear
      // too, as do the control paths.
      requests.push({ path, body: exchange.body })
      // Control paths are exempt, otherwise a fault set for `*` could also hit the request meant
      // to lift it. A fault for the exact path takes precedence over `*`.
      const fault = path.startsWith('/stand-in/') ? null : await faults.suffer(faults.has(path) ? path : '*', exchange)
      if (fault?.instead !== undefined) return sendInstead(response, fault.instead)
      // Exact paths win. Among the patterns the first match counts, so a new pattern that overlaps
      // another has to be placed with care.
      const handler = Object.hasOwn(paths, path) ? paths[path] : families.find(([form]) => form.test(path))?.[1]
      if (!handler) throw new Refusal(404, 'not_found')
      const body = await handler(exchange, fault)
      // Saving before the answer means that a client holding a returned body can rely on the file.
      // Changes made during a GET, or by a handler that throws, reach the file with the next
      // successful POST.
      if (request.method === 'POST') accounts.save()
      if (body !== undefined && !response.headersSent) sendJson(response, 200, body)
    } catch (error) {
      // Once headers are out, no error body can follow. Destroying the connection lets the client
      // notice a broken answer instead of taking it for a complete one.
      if (response.headersSent || response.destroyed) return response.destroy()
      if (error instanceof Refusal) return sendJson(response, error.status, error.body)
      console.error(error)
      sendJson(response, 500, { reason: 'internal', message: String(error) })
    }
  })
  server.listen(options.port ?? 0, '127.0.0.1')
  // `once` rejects if the server emits an error first, for example when the requested port is
  // taken, so the start fails instead of hanging.
  await once(server, 'listening')
  const address = server.address()
  url = `http://127.0.0.1:${typeof address === 'object' && address ? address.port : options.port}`

  return {
    url,
    faults,
    support,
    updates,
    videoPlatform,
    requests,
    // The address is not checked here. A credential for an unknown account is handed out, but
    // `require` refuses it with 401.
    signIn: (email) => accounts.signIn(email),
    account: (email) => {
      const account = accounts.find(email)
      if (!account) throw new Error(`no account ${email}`)
      return account
    },
    close: async () => {
      // Idle keep-alive connections and open streams would otherwise hold back the `close` event
      // awaited below. Nothing is saved here; the file stays as the last save left it.
      server.closeAllConnections()
      server.close()
      await once(server, 'close')
    },
  }
}
