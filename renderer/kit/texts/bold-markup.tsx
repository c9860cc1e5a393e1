import type { ReactNode } from 'react'

const emphasis = /\*\*([^*]+)\*\*|\*([^*]+)\*/g

/** A text with its emphasis drawn bold, whether one or two asterisks mark it; the other asterisks go. */
export function renderBoldMarkup(text: string): ReactNode[] {
  const pieces: ReactNode[] = []
  let from = 0
  const addPlain = (to: number) => {
    const plain = text.slice(from, to).replaceAll('*', '')
    if (plain) pieces.push(plain)
  }
  for (const match of text.matchAll(emphasis)) {
    addPlain(match.index)
    pieces.push(
      <b key={match.index} style={{ fontWeight: 800 }}>
        {match[1] ?? match[2]}
      </b>,
    )
    from = match.index + match[0].length
  }
  addPlain(text.length)
  return pieces
}
