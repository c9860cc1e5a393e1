export interface ServerEvent {
  /** Empty when the event has none. */
  readonly name: string
  readonly data: string
}

/** Splits the complete events off a stream's text. `rest` is the unfinished tail, which waits for more. */
export function parseSseEvents(text: string): { readonly events: readonly ServerEvent[]; readonly rest: string } {
  const blocks = text.replaceAll('\r\n', '\n').split('\n\n')
  const rest = blocks.pop() ?? ''
  return { events: blocks.flatMap(parseBlock), rest }
}

function parseBlock(block: string): readonly ServerEvent[] {
  let name = ''
  const data: string[] = []
  for (const line of block.split('\n')) {
    if (line.startsWith('event:')) name = line.slice('event:'.length).trim()
    else if (line.startsWith('data:')) data.push(line.slice('data:'.length).replace(/^ /, ''))
  }
  return name || data.length > 0 ? [{ name, data: data.join('\n') }] : []
}
