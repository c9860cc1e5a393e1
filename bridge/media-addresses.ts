import { mediaPath, mediaScheme } from '../common/app/wire.ts'

/**
 * The browser refuses a scheme it does not know, so addresses of local media are turned into ones on the page's own
 * origin right where they reach the browser. Screens keep using the addresses they were given.
 */
function servedAddress(address: string): string {
  return address.startsWith(`${mediaScheme}//`) ? mediaPath + address.slice(mediaScheme.length + 2) : address
}

const addressAttributes = new Set(['src', 'poster', 'href', 'xlink:href'])

export function installMediaAddresses(page: typeof globalThis): void {
  const translateProperty = (owner: object, name: string) => {
    const property = Object.getOwnPropertyDescriptor(owner, name)
    const { get, set } = property ?? {}
    if (!get || !set) return
    Object.defineProperty(owner, name, {
      ...property,
      get,
      set(this: unknown, value: unknown) {
        set.call(this, typeof value === 'string' ? servedAddress(value) : value)
      },
    })
  }
  translateProperty(page.HTMLMediaElement.prototype, 'src')
  translateProperty(page.HTMLSourceElement.prototype, 'src')
  translateProperty(page.HTMLImageElement.prototype, 'src')
  translateProperty(page.HTMLVideoElement.prototype, 'poster')

  const setAttribute = page.Element.prototype.setAttribute
  page.Element.prototype.setAttribute = function (name: string, value: string) {
    setAttribute.call(this, name, addressAttributes.has(name) ? servedAddress(String(value)) : value)
  }

  const fetch = page.fetch
  page.fetch = (input, init) => fetch.call(page, typeof input === 'string' ? servedAddress(input) : input, init)
}
