import { open } from 'node:fs/promises'
import { extname, join, sep } from 'node:path'
import { errorCode } from '../../files/atomic-write.ts'
import { placeWithin } from '../../files/local-paths.ts'
import { patiently } from '../../files/patience.ts'
import type { SystemId } from '../../platform/platform.ts'

/**
 * The shell lines that make scene pictures or tell about a film. The video tools can also load code, call other computers
 * and write any file, in more ways than anybody could list: a line runs only when each of its words is known to be harmless.
 */

export interface VideoTools {
  /** The folder where the lines run. */
  readonly dir: string
  readonly system: SystemId
  readonly ffmpegPath: string
  readonly ffprobePath: string
}

export async function isVideoLine(line: string, tools: VideoTools): Promise<boolean> {
  const commands = readCommands(line)
  if (commands === null || commands.length === 0) return false
  for (const [program = '', ...words] of commands) {
    const isPicture = program === 'ffmpeg' || program === tools.ffmpegPath
    const isLook = program === 'ffprobe' || program === tools.ffprobePath
    if (!isPicture && !isLook) return false
    if (!(await areHarmless(words, isPicture ? pictureOptions : lookOptions, isPicture, tools))) return false
  }
  return true
}

/** What the values of an option may be; null for one without a value. */
type Options = Readonly<Record<string, ((value: string) => boolean) | null>>

const isNumber = (value: string) => /^\d+(?:\.\d+)?$/.test(value)
const isTime = (value: string) => /^(?:\d+:){0,2}\d+(?:\.\d+)?$/.test(value)
const isWord = (value: string) => /^[a-z]+$/.test(value)

const pictureOptions: Options = {
  '-y': null,
  '-ss': isTime,
  '-t': isTime,
  '-to': isTime,
  '-map': (value) => /^(?:\d+(?::[avs])?(?::\d+)?\??|\[\w+\])$/.test(value),
  '-frames:v': isNumber,
  '-vframes': isNumber,
  '-vf': areSceneFilters,
  '-filter_complex': areSceneFilters,
  '-q:v': isNumber,
  '-an': null,
  '-update': isNumber,
  '-v': isWord,
  '-loglevel': isWord,
  '-hide_banner': null,
}

const lookOptions: Options = {
  '-v': isWord,
  '-loglevel': isWord,
  '-hide_banner': null,
  '-show_format': null,
  '-show_streams': null,
  '-show_entries': (value) => /^[\w:,=]+$/.test(value),
  '-select_streams': (value) => /^[avs](?::\d+)?$/.test(value),
  '-of': (value) => /^[a-z]+(?:=[\w:=]+)?$/.test(value),
  '-print_format': (value) => /^[a-z]+(?:=[\w:=]+)?$/.test(value),
}

export const pictureOptionNames = ['-i', ...Object.keys(pictureOptions)].join(' ')

async function areHarmless(
  words: readonly string[],
  options: Options,
  writes: boolean,
  tools: VideoTools,
): Promise<boolean> {
  const waiting = [...words]
  for (let word = waiting.shift(); word !== undefined; word = waiting.shift()) {
    if (word === '-i') {
      if (!(await isSource(waiting.shift() ?? '', tools))) return false
    } else if (!word.startsWith('-')) {
      if (!(await (writes ? isOutput : isSource)(word, tools))) return false
    } else {
      const accepts = Object.hasOwn(options, word) ? options[word] : undefined
      if (accepts === undefined) return false
      if (accepts !== null && !accepts(waiting.shift() ?? '')) return false
    }
  }
  return true
}

export const sceneFilters = ['scale', 'crop', 'fps', 'tile', 'hstack', 'vstack', 'hflip', 'select']
/** One filter with the labels around it, up to the next. */
const filterForm = /(?: *\[[\w:]+\])* *([a-z]+)(?:=((?:[^'\\,;[\]]|\\,|'[^']*')*))?(?:\[\w+\] *)*(?:[,;]|$)/y

function areSceneFilters(graph: string): boolean {
  for (let at = 0; at < graph.length; at = filterForm.lastIndex) {
    filterForm.lastIndex = at
    const [, name = '', settings = ''] = filterForm.exec(graph) ?? []
    // A setting with a stroke before its name would be read from a file.
    const isPlain = /^[\w.,:=+*()'\\ /-]*$/.test(settings) && !/(?:^|[:='])\s*\//.test(settings)
    if (!sceneFilters.includes(name) || !isPlain) return false
  }
  return graph !== ''
}

const pictureEndings = ['.jpg', '.jpeg', '.png', '.webp']
const filmEndings = ['.mp4', '.m4v', '.mov', '.mkv', '.webm']

/** With a colon the video tools would see an address, with a percent sign a pattern. */
const plainPaths = {
  windows: /^(?:[A-Za-z]:[\\/])?[\p{L}\p{N}_(][\p{L}\p{M}\p{N} _.,()&+@'~\\/-]*$/u,
  others: /^\/?[\p{L}\p{N}_(][\p{L}\p{M}\p{N} _.,()&+@'~/-]*$/u,
}

/** Where in the folder the name leads, when that is a file of this kind. The application's own data there is not meant. */
async function placeOf(name: string, endings: readonly string[], { dir, system }: VideoTools): Promise<string | null> {
  const plain = system === 'win32' ? plainPaths.windows : plainPaths.others
  const place = plain.test(name) ? await placeWithin(dir, name, system) : null
  if (place === null || isHidden(place)) return null
  return [name, place].every((path) => endings.includes(extname(path).toLowerCase())) ? join(dir, place) : null
}

async function isOutput(name: string, tools: VideoTools): Promise<boolean> {
  return (await placeOf(name, pictureEndings, tools)) !== null
}

async function isSource(name: string, tools: VideoTools): Promise<boolean> {
  const path = await placeOf(name, [...filmEndings, ...pictureEndings], tools)
  return path !== null && beginsAsMedia(path)
}

/** The names of the application's own data begin with a dot, as do the settings of programs. */
export function isHidden(place: string): boolean {
  return place.split(sep).some((part) => part.startsWith('.'))
}

/**
 * How films and pictures begin. The video tools go by the content, whatever a file is called: what begins as a text could
 * be a playlist, and name any other file.
 */
const beginnings: readonly RegExp[] = [
  /^\0[\s\S]{3}(?:ftyp|moov|mdat|free|skip|wide)/,
  /^\x1aE\xdf\xa3/,
  /^\xff\xd8\xff/,
  /^\x89PNG/,
  /^RIFF[\s\S]{4}WEBP/,
]

async function beginsAsMedia(path: string): Promise<boolean> {
  try {
    await using file = await patiently(() => open(path, 'r'))
    const { bytesRead, buffer } = await file.read(Buffer.alloc(12), 0, 12, 0)
    const beginning = buffer.toString('latin1', 0, bytesRead)
    return beginnings.some((form) => form.test(beginning))
  } catch (error) {
    // An earlier command of the line may make it first.
    return errorCode(error) === 'ENOENT'
  }
}

/** What a shell line is made of, in the order in which it is looked for. Nothing else may be in it. */
const pieces = {
  /** With a backslash at its end a line goes on in the next. */
  gap: /[ \t]+(?:\\\n[ \t]*)*/y,
  end: /&&|;|\n/y,
  silence: /(?:2>&1|[12]?>[ \t]?\/dev\/null)(?=[ \t\n;&]|$)/y,
  word: /(?:"(?:[^"$`\\\p{Cc}]|\\(?![\\"$`\n]))*"|'[^'\p{Cc}]*'|[\p{L}\p{M}\p{N}_./:=,+@%-])+(?=[ \t\n;&]|$)/uy,
}

/**
 * Splits shell lines into their plain commands. Null as soon as the shell would do more than start programs, or could read
 * a line differently: a backslash before a quotation mark keeps the text open, and what follows would run.
 */
function readCommands(lines: string): readonly (readonly string[])[] | null {
  const commands: string[][] = [[]]
  let at = 0
  const take = (piece: RegExp): string | undefined => {
    piece.lastIndex = at
    const text = piece.exec(lines)?.[0]
    at += text?.length ?? 0
    return text
  }
  while (at < lines.length) {
    if (take(pieces.gap) || take(pieces.silence)) continue
    if (take(pieces.end)) {
      commands.push([])
      continue
    }
    const word = take(pieces.word)
    if (!word) return null
    commands.at(-1)?.push(word.replaceAll(/"([^"]*)"|'([^']*)'/g, '$1$2'))
  }
  return commands.filter((command) => command.length > 0)
}
