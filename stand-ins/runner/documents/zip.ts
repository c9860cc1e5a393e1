/*
 * Writes zip archives, lists their entries and unpacks them. An archive is a row of local headers,
 * each followed by its data, then a central directory and an end record; writing goes in that
 * order, while reading starts at the end record and follows the offsets back. ZipEntry is the link
 * between both directions. Small entries are unpacked in memory and large ones as streams, and
 * both are compared with the size and checksum that the directory gives.
 */
import { createHash } from 'node:crypto'
import { createReadStream, createWriteStream } from 'node:fs'
import { type FileHandle, mkdir, open, stat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { crc32, createDeflateRaw, createInflateRaw, inflateRawSync } from 'node:zlib'
import { RunnerFault, type Work } from '../work.ts'

/** Zip archives without the 64-bit extension: enough for anything below 4 GB. */

export type ZipSource = { readonly file: string } | { readonly text: string }

/**
 * The size is that of the content, packedSize that of its bytes in the archive. The offset leads
 * to the local header, not to the data.
 */
export interface ZipEntry {
  readonly name: string
  readonly size: number
  readonly packedSize: number
  readonly packed: boolean
  readonly crc: number
  readonly offset: number
  /** A link to another place instead of a file. */
  readonly link: boolean
}

/**
 * Stored with the lowest byte first, so in the file each signature starts with the letters PK.
 */
const localSignature = 0x04034b50
const centralSignature = 0x02014b50
const endSignature = 0x06054b50
/**
 * The flag that declares an entry's name to be UTF-8.
 */
const utf8Names = 0x0800
/** Some programs read names as UTF-8 only when the archive comes from such a system. */
const madeOnUnix = (3 << 8) | 20
/**
 * The Unix mode belongs in the upper 16 bits. Multiplied, because a shift would give a negative
 * number, which writeUInt32LE refuses.
 */
const ordinaryFile = 0o100644 * 0x10000
/** Films and pictures are packed already. */
const packedExtension = /\.(mp4|mov|mkv|webm|jpe?g|png|webp|mp3|m4a|zip)$/i
const largest = 0xffffffff

/**
 * The kind tells a file without an end record (not_zip) from one whose contents don't fit together
 * (damaged).
 */
const unreadable = (kind: string) => new RunnerFault(-32020, '묶음(zip)을 읽지 못했어요.', { kind })

/**
 * Both headers share the run of fields from the needed version to the name's length. The central
 * one has two bytes more before it, which is why at is carried along instead of fixed offsets.
 * Fields that aren't written, such as the lengths of extra data and comment, stay zero from the
 * allocation.
 */
function head(signature: number, entry: ZipEntry, name: Buffer): Buffer {
  const central = signature === centralSignature
  const buffer = Buffer.alloc(central ? 46 : 30)
  let at = buffer.writeUInt32LE(signature, 0)
  if (central) at = buffer.writeUInt16LE(madeOnUnix, at)
  at = buffer.writeUInt16LE(20, at)
  at = buffer.writeUInt16LE(utf8Names, at)
  // Method 8 is deflate, 0 is stored as it is.
  at = buffer.writeUInt16LE(entry.packed ? 8 : 0, at)
  // Midnight of the first day that the format knows: the same files give the same archive.
  at = buffer.writeUInt32LE(0x00210000, at)
  at = buffer.writeUInt32LE(entry.crc, at)
  at = buffer.writeUInt32LE(entry.packedSize, at)
  at = buffer.writeUInt32LE(entry.size, at)
  buffer.writeUInt16LE(name.length, at)
  if (central) {
    buffer.writeUInt32LE(ordinaryFile, 38)
    buffer.writeUInt32LE(entry.offset, 42)
  }
  return buffer
}

/** Writes the archive and returns its size. The work's cancel ends it in the middle. */
export async function writeZip(
  target: string,
  sources: Readonly<Record<string, ZipSource>>,
  work: Work,
  onEntry: (name: string) => void,
): Promise<number> {
  const file = await open(target, 'w')
  try {
    const central: Buffer[] = []
    let position = 0
    for (const [name, source] of Object.entries(sources)) {
      onEntry(name)
      const nameBytes = Buffer.from(name)
      // The data is written first, behind a gap for the header, because checksum and packed size
      // are known only afterwards. For a.txt at position 0 the gap is 30 + 5 bytes, so the data
      // starts at 35.
      const dataAt = position + 30 + nameBytes.length
      const written = await writeData(file, dataAt, source, !packedExtension.test(name), work)
      const entry = { ...written, name, offset: position, link: false }
      await file.write(Buffer.concat([head(localSignature, entry, nameBytes), nameBytes]), 0, undefined, position)
      central.push(head(centralSignature, entry, nameBytes), nameBytes)
      position = dataAt + entry.packedSize
      // Offsets have 32 bits. The next entry and the directory both start at this position, so it
      // is tested after each entry.
      if (position > largest)
        throw new RunnerFault(-32020, '4GB가 넘는 묶음은 만들 수 없어요.', { kind: 'unsupported' })
    }
    const directory = Buffer.concat(central)
    const end = Buffer.alloc(22)
    const count = Object.keys(sources).length
    end.writeUInt32LE(endSignature, 0)
    // The field has 16 bits, and a larger number would make the write throw. readEntries goes by
    // the directory's length and doesn't use the count.
    end.writeUInt16LE(Math.min(count, 0xffff), 8)
    end.writeUInt16LE(Math.min(count, 0xffff), 10)
    end.writeUInt32LE(directory.length, 12)
    end.writeUInt32LE(position, 16)
    await file.write(Buffer.concat([directory, end]), 0, undefined, position)
    await file.sync()
    return position + directory.length + end.length
  } finally {
    // After a fault or a cancel the file is closed but stays where it is, incomplete.
    await file.close()
  }
}

/**
 * The measuring stage stands before the deflating one, so checksum and size are those of the
 * content, while position counts what reaches the file. The header needs both.
 */
async function writeData(file: FileHandle, start: number, source: ZipSource, packed: boolean, work: Work) {
  let crc = 0
  let size = 0
  let position = start
  const measure = new Transform({
    transform: (chunk: Buffer, _encoding, done) => {
      crc = crc32(chunk, crc)
      size += chunk.length
      done(null, chunk)
    },
  })
  // Waits for each write before it takes the next chunk, so a slow disk holds back the reading.
  const write = async (chunks: AsyncIterable<Buffer>) => {
    for await (const chunk of chunks) {
      await file.write(chunk, 0, chunk.length, position)
      position += chunk.length
    }
  }
  const input = 'file' in source ? createReadStream(source.file) : Readable.from([Buffer.from(source.text)])
  const { signal } = work
  if (packed) await pipeline(input, measure, createDeflateRaw(), write, { signal })
  else await pipeline(input, measure, write, { signal })
  return { crc, size, packed, packedSize: position - start }
}

/**
 * The time is cut down to the precision of a number, so compare it only with one converted in the
 * same way. The hash covers the directory alone, which holds names, sizes and checksums, and not
 * the data.
 */
export interface ZipDirectory {
  readonly entries: readonly ZipEntry[]
  readonly size: number
  readonly mtimeNs: number
  readonly centralSha256: string
}

export async function readZipDirectory(archive: string): Promise<ZipDirectory> {
  // Nanoseconds are given only with bigint.
  const { size, mtimeNs } = await stat(archive, { bigint: true })
  const file = await open(archive, 'r')
  try {
    const length = Number(size)
    // The end record has 22 bytes and may be followed by a comment of up to 65535, together 65557.
    // The search runs from the back, so it takes the last signature.
    const tail = Buffer.alloc(Math.min(length, 65_557))
    await file.read(tail, 0, tail.length, length - tail.length)
    const endAt = tail.lastIndexOf(Buffer.from([0x50, 0x4b, 0x05, 0x06]))
    if (endAt < 0 || endAt + 22 > tail.length) throw unreadable('not_zip')
    const [directoryLength, start] = [tail.readUInt32LE(endAt + 12), tail.readUInt32LE(endAt + 16)]
    // Tested before the allocation, so a damaged length can't ask for more memory than the archive
    // is long.
    if (start + directoryLength > length) throw unreadable('damaged')
    const directory = Buffer.alloc(directoryLength)
    await file.read(directory, 0, directory.length, start)
    return {
      entries: readEntries(directory),
      size: length,
      mtimeNs: Number(mtimeNs),
      centralSha256: createHash('sha256').update(directory).digest('hex'),
    }
  } finally {
    await file.close()
  }
}

/**
 * Walks from header to header: 46 fixed bytes, then name, extra data and comment. A name of 5
 * bytes with nothing after it moves on by 51. Names are returned as the archive has them.
 */
function readEntries(directory: Buffer): readonly ZipEntry[] {
  const entries: ZipEntry[] = []
  for (let at = 0; at < directory.length; ) {
    if (at + 46 > directory.length || directory.readUInt32LE(at) !== centralSignature) throw unreadable('damaged')
    const nameLength = directory.readUInt16LE(at + 28)
    entries.push({
      name: directory.toString('utf8', at + 46, at + 46 + nameLength),
      packed: directory.readUInt16LE(at + 10) === 8,
      crc: directory.readUInt32LE(at + 16),
      packedSize: directory.readUInt32LE(at + 20),
      size: directory.readUInt32LE(at + 24),
      offset: directory.readUInt32LE(at + 42),
      link: ((directory.readUInt32LE(at + 38) >>> 16) & 0o170000) === 0o120000,
    })
    at += 46 + nameLength + directory.readUInt16LE(at + 30) + directory.readUInt16LE(at + 32)
  }
  return entries
}

/**
 * The lengths of name and extra data are read from the local header, since its extra data may
 * differ from the directory's. The handle is closed before the stream opens its own.
 */
async function dataOf(archive: string, entry: ZipEntry): Promise<Readable> {
  const file = await open(archive, 'r')
  const local = Buffer.alloc(30)
  await file.read(local, 0, 30, entry.offset).finally(() => file.close())
  if (local.readUInt32LE(0) !== localSignature) throw unreadable('damaged')
  const start = entry.offset + 30 + local.readUInt16LE(26) + local.readUInt16LE(28)
  // An empty range would put the end before the start, which createReadStream refuses.
  if (entry.packedSize === 0) return Readable.from([])
  return createReadStream(archive, { start, end: start + entry.packedSize - 1 })
}

export async function readZipText(archive: string, entry: ZipEntry): Promise<string> {
  const data = await dataOf(archive, entry)
  const chunks: Buffer[] = []
  // Chunks are joined before decoding, as a character of several bytes can be split between two.
  for await (const chunk of entry.packed ? data.pipe(createInflateRaw()) : data) chunks.push(chunk)
  return Buffer.concat(chunks).toString('utf8')
}

const smallEntry = 1024 * 1024

/** In one go: a project can have tens of thousands of small files. */
async function extractSmallEntry(archive: FileHandle, entry: ZipEntry, target: string): Promise<void> {
  const local = Buffer.alloc(30)
  await archive.read(local, 0, 30, entry.offset)
  if (local.readUInt32LE(0) !== localSignature) throw unreadable('damaged')
  const data = Buffer.alloc(entry.packedSize)
  await archive.read(data, 0, data.length, entry.offset + 30 + local.readUInt16LE(26) + local.readUInt16LE(28))
  let content: Buffer
  try {
    // The limit stops the inflating as soon as it exceeds the stated size. Zlib takes no limit of
    // 0, so an empty entry gets 1.
    content = entry.packed ? inflateRawSync(data, { maxOutputLength: Math.max(1, entry.size) }) : data
  } catch {
    throw unreadable('damaged')
  }
  // Checked before writing, so a damaged small entry leaves no file. The flag wx makes an existing
  // target fail instead of being overwritten.
  if (content.length !== entry.size || crc32(content) !== entry.crc) throw unreadable('damaged')
  await writeFile(target, content, { flag: 'wx' })
}

/** Unpacks entries to the places that the caller chose, never the archive. */
export async function extractZipEntries(
  archive: string,
  entries: readonly { readonly entry: ZipEntry; readonly target: string }[],
  work: Work,
  onEntry: (index: number) => void,
): Promise<void> {
  const folders = new Set(entries.map(({ target }) => path.dirname(target)))
  for (const folder of folders) await mkdir(folder, { recursive: true })
  const file = await open(archive, 'r')
  try {
    for (const [index, { entry, target }] of entries.entries()) {
      // Small entries don't look at the signal themselves, so a cancel takes effect here, between
      // two entries.
      work.signal.throwIfAborted()
      onEntry(index)
      // Both sizes count, because packed and unpacked content are in memory together.
      const isSmall = entry.size <= smallEntry && entry.packedSize <= smallEntry
      await (isSmall ? extractSmallEntry(file, entry, target) : extractZipEntry(archive, entry, target, work))
    }
  } finally {
    await file.close()
  }
}

/**
 * For content too large to hold in memory: it flows to the target while it is counted, so the
 * final comparison comes when the file is already written.
 */
async function extractZipEntry(archive: string, entry: ZipEntry, target: string, work: Work): Promise<void> {
  let crc = 0
  let size = 0
  const check = new Transform({
    transform: (chunk: Buffer, _encoding, done) => {
      crc = crc32(chunk, crc)
      size += chunk.length
      // A small archive can unpack to more than the disk holds; it gets no more room than it asked for.
      done(size > entry.size ? unreadable('damaged') : null, chunk)
    },
  })
  const data = await dataOf(archive, entry)
  const output = createWriteStream(target, { flags: 'wx' })
  const { signal } = work
  try {
    if (entry.packed) await pipeline(data, createInflateRaw(), check, output, { signal })
    else await pipeline(data, check, output, { signal })
  } catch (error) {
    // A cancel also breaks the streams, so it is told apart first and throws the signal's own
    // reason. Of the rest, only zlib's errors mean a damaged archive; a full disk keeps its own
    // error.
    signal.throwIfAborted()
    throw isZlibError(error) ? unreadable('damaged') : error
  }
  if (crc !== entry.crc || size !== entry.size) throw unreadable('damaged')
}

function isZlibError(error: unknown): boolean {
  return error instanceof Error && 'code' in error && String(error.code).startsWith('Z_')
}
