/*
 * Turns the user's loosely typed input into the content blocks that the agent takes. Leading texts
 * come first, then the text and image blocks in the order of their entries, and at the end one
 * text block with the paths of files that could not go along themselves. An entry passes through
 * blockOf, which gives null for what it can't carry. An entry that throws is reported to onSkipped
 * and the loop goes on.
 */
import { stat } from 'node:fs/promises'
import path from 'node:path'
import { messageOf } from '../../../common/error-message.ts'
import { isRecord, type JsonRecord, listOf, textOrNull } from '../../../common/json-fields.ts'
import { readPatiently } from '../../files/patience.ts'

/** A message to the agent, in the parts that it takes. */
export type ContentBlock =
  { readonly type: 'text'; readonly text: string } | { readonly type: 'image'; readonly source: ImageSource }
type ImageSource =
  | { readonly type: 'base64'; readonly media_type: string; readonly data: string }
  | { readonly type: 'url'; readonly url: string }

/**
 * 5,242,880 bytes, held against the file's size on disk. Base64 makes the data that is sent about
 * a third longer than that.
 */
const mostImageBytes = 5 * 1024 ** 2
const imageTypes: Readonly<Record<string, string>> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
}

/** Pictures go along where the agent can take them; every other file is only named. */
export async function toInputBlocks(
  input: unknown,
  { leading = [], onSkipped }: { readonly leading?: readonly string[]; onSkipped(type: string, why: string): void },
): Promise<readonly ContentBlock[]> {
  const blocks: ContentBlock[] = leading.map((text) => ({ type: 'text', text }))
  const attachments: string[] = []
  for (const entry of listOf(input).filter(isRecord)) {
    const file = textOrNull(entry.path)
    try {
      const block = await blockOf(entry, file)
      // A localImage with an unknown ending or too many bytes comes back as null and is listed by
      // its path, so the agent still hears of it.
      if (block) blocks.push(block)
      else if (file !== null && entry.type !== 'text' && entry.type !== 'image') attachments.push(file)
    } catch (error) {
      onSkipped(String(entry.type), messageOf(error))
      if (file !== null) attachments.push(file)
    }
  }
  if (attachments.length > 0) {
    blocks.push({ type: 'text', text: ['첨부 파일:', ...attachments.map((file) => `- ${file}`)].join('\n') })
  }
  return blocks
}

async function blockOf(entry: JsonRecord, file: string | null): Promise<ContentBlock | null> {
  const { type, text, url } = entry
  if (type === 'text') return typeof text === 'string' && text !== '' ? { type, text } : null
  if (type === 'localImage' && file !== null) return localImage(file)
  return type === 'image' && typeof url === 'string' ? webImage(url) : null
}

function webImage(url: string): ContentBlock | null {
  // Splits a data URL: "data:image/png;base64,AAAA" gives "image/png" and "AAAA". No match leaves
  // both undefined, and the URL is then tried as a web address.
  const [, media_type, data] = /^data:(image\/[\w.+-]+);base64,(.+)$/s.exec(url) ?? []
  if (media_type && data) return { type: 'image', source: { type: 'base64', media_type, data } }
  return url.startsWith('https://') ? { type: 'image', source: { type: 'url', url } } : null
}

async function localImage(file: string): Promise<ContentBlock | null> {
  const media_type = imageTypes[path.extname(file).toLowerCase()]
  // The ending is looked up first, so stat runs just for known picture types. If stat throws,
  // toInputBlocks catches it and names the file.
  if (!media_type || (await stat(file)).size > mostImageBytes) return null
  return { type: 'image', source: { type: 'base64', media_type, data: (await readPatiently(file)).toString('base64') } }
}

/** Whether the agent gets anything to answer, beside what we put before it. */
export function saysSomething(blocks: readonly ContentBlock[], leadingCount: number): boolean {
  return blocks.length > leadingCount && blocks.some((block) => block.type === 'image' || block.text.trim() !== '')
}
