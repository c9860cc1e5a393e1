/*
 * Keeps one account's notes in a folder: a rules file, a settings file, a Markdown file for each
 * skill, and the mark of the last sync. Reading gathers rules, skills and settings into one
 * `TasteMemory`; an edit reads that state, writes what it changes and reads again. `writeTasteDoc`
 * puts a whole document in place of the rules, skills, active names and target length. An
 * operation is several reads and writes in a row with no lock around them, so callers must run
 * those on the same folder one after another.
 */
import { readdir, rename, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { isRecord, type JsonRecord, parseJson, recordOf, textOrNull, textsOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import { clampTargetMinutes } from '../../../common/longform/length-targets.ts'
import type { TasteMemory, TasteMemoryOp } from '../../../common/longform/taste-memory.ts'
import { atomicWrite, ensureDir, errorCode } from '../../files/atomic-write.ts'
import { patiently, readPatiently, removePatiently } from '../../files/patience.ts'
import { oneLine, skillFileName, type TasteMemoryDoc } from './taste-document.ts'

/**
 * The notes as plain files, which the user may also edit with a text editor. Documents folders are watched by scanners and
 * sync programs: only a file that isn't there counts as empty. Any other failure ends the operation, or the notes would be
 * written over with nothing.
 */

const rulesFile = '취향 노트.md'
const settingsFile = '설정.json'
const markFile = '.동기화.json'
const skillsFolder = '스킬'
const rulesHead = [
  '# Sabeth 취향 노트 — 모든 편에 적용되는 상시 지시',
  '# 한 줄에 하나씩. 대화창에서 「앞으로 …」라고 말해도 여기에 쌓입니다.',
  '',
]

/** Where an account's notes lie, by its e-mail. */
export function tasteAccountFolder(email: string | null): string {
  const safe = (email ?? '')
    .trim()
    .toLowerCase()
    .replaceAll(/[\\/:*?"<>|\s]/g, '_')
    .slice(0, 80)
  // A name of dots alone would make `join` stay in the parent folder or climb out of it.
  return safe === '' || /^\.+$/.test(safe) ? '기본' : safe
}

export const ensureTasteFolders = (dir: string) => ensureDir(join(dir, skillsFolder))

async function readOrNull(path: string): Promise<string | null> {
  try {
    // Some text editors put a byte order mark first, which JSON doesn't allow.
    return (await readPatiently(path, 'utf8')).replace(/^\uFEFF/, '')
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return null
    throw error
  }
}

/** Comments, blank lines and the user's own list marks don't belong to the rules. */
export function parseRuleLines(text: string): readonly string[] {
  // The test for "#" comes before the list mark is taken off, so "- # x" is the rule "# x" and not
  // a comment. A mark needs a space behind it: "1) x" gives "x", while "2.x" stays whole. Only one
  // mark is taken off, so a rule that itself begins with "- " survives being written and read.
  return text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter((line) => line !== '' && !line.startsWith('#'))
    .map((line) => line.replace(/^(?:[-*•]|\d+[.)])\s+/, '').trim())
    .filter((line) => line !== '')
}

interface Settings {
  readonly all: JsonRecord
  readonly isDamaged: boolean
}

async function readSettings(dir: string): Promise<Settings> {
  const text = await readOrNull(join(dir, settingsFile))
  // A missing file is an ordinary start. Damaged means that there is text, but it doesn't hold a
  // record.
  if (text === null) return { all: {}, isDamaged: false }
  const parsed = parseJson(text)
  return { all: recordOf(parsed), isDamaged: !isRecord(parsed) }
}

async function skillFiles(dir: string): Promise<readonly string[]> {
  try {
    return (await readdir(join(dir, skillsFolder))).filter((file) => /\.md$/i.test(file))
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return []
    throw error
  }
}

export async function readTasteMemory(dir: string): Promise<TasteMemory> {
  const { all: settings } = await readSettings(dir)
  const active = activeNames(settings)
  const skills = await Promise.all(
    (await skillFiles(dir)).map(async (file) => {
      const name = skillOf(file)
      // A file that vanishes between the listing and this read gives an empty body instead of an
      // error.
      const body = ((await readOrNull(join(dir, skillsFolder, file))) ?? '').trim()
      return { name, body, active: active.includes(name) }
    }),
  )
  // The user may have typed this number, so it is clamped on reading as well as on writing.
  const minutes = numberOrNull(settings.targetMinutes)
  return {
    dir,
    account: basename(dir),
    rules: parseRuleLines((await readOrNull(join(dir, rulesFile))) ?? ''),
    skills: skills.sort((one, other) => one.name.localeCompare(other.name, 'ko')),
    targetMinutes: minutes === null ? null : clampTargetMinutes(minutes),
  }
}

/**
 * Composed the same way as the names from `skillOf`, or an active skill could fail to match its
 * own file.
 */
const activeNames = ({ activeSkills }: JsonRecord) =>
  textsOf(activeSkills)
    .map((name) => name.normalize('NFC').trim())
    .filter((name) => name !== '')

/**
 * The "- " in front is what `parseRuleLines` takes off again. It keeps a rule that starts with "#"
 * from being read back as a comment.
 */
const writeRules = (dir: string, rules: readonly string[]) =>
  atomicWrite(
    join(dir, rulesFile),
    [...rulesHead, ...rules.map((rule) => `- ${rule}`)].map((line) => `${line}\n`).join(''),
  )

/** Other fields stay. A file that is no settings at all is set aside instead of written over. */
async function changeSettings(dir: string, change: (settings: JsonRecord) => JsonRecord): Promise<void> {
  // A read that fails for another reason than a missing file throws here, before anything is
  // renamed or written.
  const { all, isDamaged } = await readSettings(dir)
  const path = join(dir, settingsFile)
  if (isDamaged) await patiently(() => rename(path, `${path}.corrupt-${Date.now()}`))
  await atomicWrite(path, JSON.stringify(change(all), null, 1))
}

/** Some computers take the Hangul of file names apart; only the file itself stays as the disk has it. */
const skillOf = (file: string) => file.slice(0, -'.md'.length).normalize('NFC')

/**
 * Looks for a file already there under this name, however the disk spells its Hangul. Building the
 * path from the name alone could put a second file for the same skill beside the first.
 */
async function skillPath(dir: string, name: string): Promise<string> {
  const file = (await skillFiles(dir)).find((known) => skillOf(known) === name)
  return join(dir, skillsFolder, file ?? `${name}.md`)
}
const writeSkill = async (dir: string, name: string, body: string) =>
  atomicWrite(await skillPath(dir, name), `${body.trim()}\n`)

const switchSkill = (dir: string, name: string, isActive: boolean) =>
  changeSettings(dir, (settings) => {
    const others = activeNames(settings).filter((other) => other !== name)
    const known = activeNames(settings)
    const activeSkills = isActive ? [...new Set([...known, name])] : others
    return { ...settings, activeSkills }
  })

/** What the service applies: rules are removed by their text, which a change of their order survives. */
export type TasteMemoryEdit =
  | Exclude<TasteMemoryOp, { readonly kind: 'removeRule' }>
  | { readonly kind: 'removeRuleText'; readonly text: string | null }

/**
 * `takeOver` makes edits a second time on top of another computer's notes, so each has to bear
 * repeating: a rule already there isn't added again, and a removal that finds no match changes no
 * rule.
 */
export async function applyTasteEdit(dir: string, edit: TasteMemoryEdit): Promise<TasteMemory> {
  await ensureTasteFolders(dir)
  const memory = await readTasteMemory(dir)
  switch (edit.kind) {
    case 'addRule': {
      // Each rule is one line of the file; a line break inside would be read back as two rules.
      const rule = oneLine(textOrNull(edit.text) ?? '')
      if (rule !== '' && !memory.rules.includes(rule)) await writeRules(dir, [...memory.rules, rule])
      break
    }
    case 'removeRuleText': {
      // Both sides are put on one line first: a rule typed by hand may hold double spaces, while
      // the text to remove may come from a canonical document, where they are single.
      const gone =
        edit.text === null ? -1 : memory.rules.findIndex((rule) => oneLine(rule) === oneLine(edit.text ?? ''))
      if (gone >= 0) await writeRules(dir, memory.rules.toSpliced(gone, 1))
      break
    }
    case 'saveSkill': {
      const name = skillFileName(edit.name)
      if (name === null) break
      await writeSkill(dir, name, textOrNull(edit.body) ?? '')
      // Without `active` the skill's switch stays as it was.
      if (edit.active !== undefined) await switchSkill(dir, name, edit.active)
      break
    }
    case 'removeSkill': {
      const name = skillFileName(edit.name)
      if (name === null) break
      // The file goes first. If the second step fails, the name left in the settings does nothing,
      // since `readTasteMemory` looks at active names only for files it finds.
      await removePatiently(await skillPath(dir, name))
      await switchSkill(dir, name, false)
      break
    }
    case 'setSkillActive': {
      const name = skillFileName(edit.name)
      if (name !== null) await switchSkill(dir, name, edit.active)
      break
    }
    case 'setTargetMinutes': {
      const targetMinutes = edit.minutes === null ? null : clampTargetMinutes(edit.minutes)
      await changeSettings(dir, (settings) => ({ ...settings, targetMinutes }))
      break
    }
  }
  return readTasteMemory(dir)
}

/** Replaces the notes by a whole document. */
export async function writeTasteDoc(dir: string, doc: TasteMemoryDoc): Promise<void> {
  await ensureTasteFolders(dir)
  await writeRules(
    dir,
    doc.rules.map(oneLine).filter((rule) => rule !== ''),
  )
  // Two names may lead to the same file, as "a/b" and "a b" do; the first one's body is kept.
  const skills = new Map<string, string>()
  for (const { name, body } of doc.skills) {
    const safe = skillFileName(name)
    if (safe !== null && !skills.has(safe)) skills.set(safe, body)
  }
  // Old files go before new ones are written. On a disk that ignores case, removing "short.md"
  // after writing "Short.md" would delete the new skill.
  const old = (await skillFiles(dir)).filter((file) => !skills.has(skillOf(file)))
  await Promise.all(old.map((file) => removePatiently(join(dir, skillsFolder, file)).catch(() => {})))
  for (const [name, body] of skills) await writeSkill(dir, name, body)
  // Settings come last, and a name is active only if its skill is among those written above.
  // Fields other than these two stay.
  await changeSettings(dir, (settings) => ({
    ...settings,
    activeSkills: doc.activeSkills.flatMap((name) => skillFileName(name) ?? []).filter((name) => skills.has(name)),
    targetMinutes: doc.targetMinutes === null ? null : clampTargetMinutes(doc.targetMinutes),
  }))
}

/** When the notes were last changed here, in milliseconds since the epoch. */
export async function lastTasteChange(dir: string): Promise<number> {
  // The skills folder is in the list for its own time: removing a skill changes that, but the time
  // of no file that remains.
  const files = [
    rulesFile,
    settingsFile,
    skillsFolder,
    ...(await skillFiles(dir)).map((file) => join(skillsFolder, file)),
  ]
  const times = await Promise.all(
    files.map((file) =>
      stat(join(dir, file)).then(
        ({ mtimeMs }) => mtimeMs,
        (error: unknown) => {
          if (errorCode(error) === 'ENOENT') return 0
          // Notes that can't be looked at must not pass for old ones, which the account's copy would replace.
          throw error
        },
      ),
    ),
  )
  return Math.max(0, ...times)
}

/** When this computer and the account service last agreed. */
export interface SyncMark {
  /**
   * Null when the account had no copy at that moment.
   */
  readonly serverUpdatedAt: string | null
  readonly hash: string
}

/**
 * A missing or unreadable mark gives null, which `nextSyncStep` takes for a first meeting: notes
 * on both sides that differ are then merged rather than one replacing the other.
 */
export async function readSyncMark(dir: string): Promise<SyncMark | null> {
  const mark = parseJson((await readOrNull(join(dir, markFile))) ?? '')
  if (!isRecord(mark) || typeof mark.hash !== 'string') return null
  return { serverUpdatedAt: textOrNull(mark.serverUpdatedAt), hash: mark.hash }
}

export async function writeSyncMark(dir: string, mark: SyncMark): Promise<void> {
  await ensureTasteFolders(dir)
  await atomicWrite(join(dir, markFile), JSON.stringify(mark))
}

/**
 * Deleted before the account's notes are written into the files, so that a half-finished write is
 * never measured against an old mark.
 */
export const deleteSyncMark = (dir: string) => removePatiently(join(dir, markFile))
