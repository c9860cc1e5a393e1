/*
 * Builds the addresses of the support site's pages. A new inquiry carries as much of its draft as
 * the length limit allows, giving up first the end of the body, then the whole body, then kind and
 * title.
 */
import { isInquiryKind, type SupportPage, supportTitleMax } from '../../common/support/inquiry.ts'

export const supportProjectId = 'kestrelby'

/** Longer addresses are cut off by browsers and servers on the way. */
const supportUrlMaxLength = 2_000

export function supportPageUrl(origin: string, page: SupportPage): string {
  if (page.to === 'mine') return `${origin}/?tab=mine&project=${supportProjectId}`
  if (page.to === 'ticket') return `${origin}/t/${page.no}`
  const query = new URLSearchParams({ project: supportProjectId, lock: '1' })
  // Turned into text now, so the later changes to query don't reach this shortest form.
  const plain = `${origin}/new?${query}`
  if (isInquiryKind(page.kind)) query.set('kind', page.kind)
  const title = [...(page.title?.trim() ?? '')].slice(0, supportTitleMax).join('')
  if (title) query.set('title', title)

  const withoutBody = `${origin}/new?${query}`
  const address = (body: string) => `${withoutBody}&${new URLSearchParams({ body })}`
  const fits = (url: string) => url.length <= supportUrlMaxLength
  const body = page.body?.trim() ?? ''
  if (!body) return fits(withoutBody) ? withoutBody : plain
  if (fits(address(body))) return address(body)

  // Split by code points, so a cut can't halve a surrogate pair.
  const characters = [...body]
  const beginning = (length: number) => address(`${characters.slice(0, length).join('')}…`)
  // The answer lies from longest up to, but not including, tooLong. With 10 characters of which 6
  // fit, the loop tries 5, 7 and 6, then stops at 6.
  let longest = 0
  let tooLong = characters.length
  while (tooLong - longest > 1) {
    const middle = Math.floor((longest + tooLong) / 2)
    if (fits(beginning(middle))) longest = middle
    else tooLong = middle
  }
  if (longest > 0) return beginning(longest)
  return fits(withoutBody) ? withoutBody : plain
}
