/** The three colours of the brand, in the order in which they run through the mark. */
export const brandColors = { yellow: '#FFD60A', pink: '#FF3D97', violet: '#9B7CFF' } as const

const { yellow, pink, violet } = brandColors

/**
 * The brand mark, 100 × 100: a thick ring of two half arcs around a small white circle. The splash takes it apart to
 * animate it, so it stays as plain as this: one `<defs>`, two arc paths, one circle.
 *
 * The arcs meet in the ring's upper left and lower right corner. The second one turns pink a little earlier; its two
 * extra stops keep it equal to the first where they touch, and it overlaps the first by a hair, so that no seam shows.
 */
export const brandMarkSvg = [
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" width="100" height="100" fill="none">',
  '<defs>',
  '<linearGradient id="brand-mark-a" gradientUnits="userSpaceOnUse" x1="20" y1="20" x2="80" y2="80">',
  `<stop offset="0" stop-color="${yellow}"/><stop offset="0.5" stop-color="${pink}"/><stop offset="1" stop-color="${violet}"/>`,
  '</linearGradient>',
  '<linearGradient id="brand-mark-b" gradientUnits="userSpaceOnUse" x1="20" y1="20" x2="80" y2="80">',
  `<stop offset="0" stop-color="${yellow}"/><stop offset="0.2" stop-color="#FF9942"/><stop offset="0.45" stop-color="${pink}"/>`,
  `<stop offset="0.8" stop-color="#C363D5"/><stop offset="1" stop-color="${violet}"/>`,
  '</linearGradient>',
  '</defs>',
  '<path d="M22.95 22.95A38.25 38.25 0 0 1 77.05 77.05" stroke="url(#brand-mark-a)" stroke-width="20"/>',
  '<path d="M77.33 76.76A38.25 38.25 0 1 1 23.24 22.67" stroke="url(#brand-mark-b)" stroke-width="20"/>',
  '<circle cx="50" cy="50" r="12.25" stroke="#fff" stroke-width="5.5"/>',
  '</svg>',
].join('')

/**
 * The ring that frames a company's badge, 100 × 100: a rounded square in the brand's colours. It covers the outer 11 %,
 * where the badge keeps its logo out, and leaves the middle open.
 */
export const brandRingSvg = [
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" fill="none">',
  '<defs><linearGradient id="brand-ring" gradientUnits="userSpaceOnUse" x1="10" y1="10" x2="90" y2="90">',
  `<stop offset="0" stop-color="${yellow}"/><stop offset="0.5" stop-color="${pink}"/><stop offset="1" stop-color="${violet}"/>`,
  '</linearGradient></defs>',
  '<rect x="6" y="6" width="88" height="88" rx="24" stroke="url(#brand-ring)" stroke-width="11"/>',
  '</svg>',
].join('')

/** A drawing as an address that an image element or a style takes. */
export function svgDataUrl(svg: string): string {
  return `data:image/svg+xml,${svg.replace(/[%#<>{}"\n]/g, encodeURIComponent)}`
}
