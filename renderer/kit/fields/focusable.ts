const candidates = 'button, input, select, textarea, [href], [tabindex]'

/** What the Tab key reaches inside the container, in document order. */
export function focusableIn(container: ParentNode): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(candidates)].filter(
    (element) =>
      !element.matches(':disabled, [tabindex="-1"], [aria-hidden="true"]') &&
      element.checkVisibility({ visibilityProperty: true }),
  )
}
