/*
 * Serves an invented installer and the `latest.json` that describes it. The constructor makes a
 * key pair, hashes the installer and signs the result; only the public key is kept, for checking
 * the signature.
 */
import { createHash, generateKeyPairSync, sign } from 'node:crypto'
import { type Exchange, Refusal, sendJson } from './exchange.ts'

/** The folder of installers. It offers one version, signed with a key of its own, until a test changes what it holds. */
export class UpdateFeed {
  static readonly path = '/storage/v1/object/public/installers/updates'

  readonly publisherKey: string
  readonly name = 'Tallowin 99.0.0.exe'
  installer: Uint8Array = Buffer.alloc(300_000, 'No program, only as long as one. ')
  /** Content of "latest.json". */
  latest: unknown

  constructor() {
    const { publicKey, privateKey } = generateKeyPairSync('ed25519')
    this.publisherKey = publicKey.export({ type: 'spki', format: 'pem' }).toString()
    const version = '99.0.0'
    // Worked out once, so an installer put in later no longer matches the hash in `latest`.
    const sha512 = createHash('sha512').update(this.installer).digest('base64')
    // The signed bytes are version, name and hash, joined by newlines with none at the end.
    // Ed25519 takes no separate digest, hence the null.
    this.latest = {
      version,
      files: [{ name: this.name, size: this.installer.length, sha512 }],
      signature: sign(null, Buffer.from([version, this.name, sha512].join('\n')), privateKey).toString('base64'),
    }
  }

  send({ url, response }: Exchange): void {
    const file = decodeURIComponent(url.pathname.slice(UpdateFeed.path.length + 1))
    if (file === 'latest.json') sendJson(response, 200, this.latest)
    else if (file === this.name) response.end(this.installer)
    else throw new Refusal(404, 'not_found')
  }
}
