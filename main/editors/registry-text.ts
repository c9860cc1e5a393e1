/** What the registry tool prints and exports. */

/** The default value in the answer of a query; null when there is none. */
export function defaultRegistryValue(output: string): string | null {
  for (const line of output.split(/\r?\n/)) {
    const value = /REG_SZ\s+(.*)$/.exec(line)?.[1]
    if (value !== undefined) return withoutQuotes(value.trim())
  }
  return null
}

/** The text values of an exported key, by name. */
export function exportedRegistryValues(file: Uint8Array): ReadonlyMap<string, string> {
  const isUtf16 = file[0] === 0xff && file[1] === 0xfe
  const text = new TextDecoder(isUtf16 ? 'utf-16le' : 'utf-8').decode(file)
  const values = new Map<string, string>()
  for (const line of text.split(/\r?\n/)) {
    const [, name, value] = /^"((?:[^"\\]|\\.)*)"="((?:[^"\\]|\\.)*)"$/.exec(line.trim()) ?? []
    if (name !== undefined && value !== undefined) values.set(unescaped(name), unescaped(value))
  }
  return values
}

export function withoutQuotes(text: string): string {
  return text.replace(/^"(.*)"$/, '$1')
}

function unescaped(text: string): string {
  return text.replace(/\\(.)/g, '$1')
}
