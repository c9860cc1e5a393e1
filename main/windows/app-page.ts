/** The application's own page: served by a development server, or one file of the built bundle. */
export type AppPageRef =
  { readonly kind: 'dev'; readonly origin: string } | { readonly kind: 'file'; readonly url: string }

/** Whether an address is the application's own page. */
export function isAppUrl(url: string, page: AppPageRef, foldCase: boolean): boolean {
  const address = URL.parse(url)
  if (!address) return false
  if (page.kind === 'dev') return address.origin === page.origin
  const own = new URL(page.url)
  const comparable = (text: string) => (foldCase ? decodePercentRuns(text).toLowerCase() : decodePercentRuns(text))
  return (
    address.protocol === own.protocol &&
    comparable(address.host) === comparable(own.host) &&
    comparable(address.pathname) === comparable(own.pathname)
  )
}

/** Each run of %XX escapes as the text it stands for; a run that is no UTF-8 stays as it is. */
function decodePercentRuns(text: string): string {
  return text.replace(/(?:%[0-9a-f]{2})+/gi, (run) => {
    try {
      return decodeURIComponent(run)
    } catch {
      return run
    }
  })
}

/** The normalised address when it is one for a web browser, else null. */
export function externalWebUrl(url: string): string | null {
  const address = URL.parse(url)
  return address && (address.protocol === 'http:' || address.protocol === 'https:') ? address.href : null
}
