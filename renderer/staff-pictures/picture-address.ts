/** A drawing as an inline picture. Plain enough for an image element and for an unquoted address in a style. */
export function pictureAddress(svg: string): string {
  return `data:image/svg+xml;base64,${btoa(svg)}`
}
