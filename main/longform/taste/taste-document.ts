/*
 * Brings the notes into one fixed shape, so that copies from two places can be compared by hash
 * and merged. What was read from the files becomes a document through `localTasteDoc`, which hands
 * it to `canonicalTasteDoc` to be cleaned, cut and freed of duplicates. `tasteDocHash` and
 * `mergeTasteDocs` take their input as it comes, so a document from elsewhere must be made
 * canonical before its hash is held against a local one. These functions touch no disk and share
 * no state.
 */
import { createHash } from 'node:crypto'
import { clampTargetMinutes } from '../../../common/longform/length-targets.ts'
import type { TasteMemory, TasteSkill } from '../../../common/longform/taste-memory.ts'

/** The notes as one document: the form in which they are compared and travel to the account service. */
export interface TasteMemoryDoc {
  readonly rules: readonly string[]
  readonly skills: readonly Pick<TasteSkill, 'name' | 'body'>[]
  readonly activeSkills: readonly string[]
  readonly targetMinutes: number | null
}

export interface ServerTasteDoc extends TasteMemoryDoc {
  readonly updatedAt: string
}

const maxTasteRules = 300
const maxTasteRuleChars = 2_000
const maxTasteSkills = 100
const maxSkillBodyChars = 30_000
const longestSkillName = 40

export const oneLine = (text: string) => text.replaceAll(/\s+/g, ' ').trim()

/** The name under which a skill's file lies; null for a name that can't be a file's. */
export function skillFileName(name: string): string | null {
  // The second trim is for the cut, which may end right behind a space. "a/b" becomes "a b".
  const safe = oneLine(name.normalize('NFC').replaceAll(/[\\/:*?"<>|]/g, ' '))
    .slice(0, longestSkillName)
    .trim()
  return safe === '' || safe === '.' || safe === '..' ? null : safe
}

/** Without what some programs can't keep: NUL characters and halves of characters. */
const cleaned = (text: string) => text.replaceAll('\0', '').replaceAll(/\p{Surrogate}/gu, '')
const cleanedLine = (text: string) => cleaned(text).replaceAll(/\p{Cc}/gu, ' ')

/** Never ends in the first half of a character. */
function cutTo(text: string, limit: number): string {
  const cut = text.slice(0, limit)
  return text.length > limit && /[\ud800-\udbff]$/.test(cut) ? cut.slice(0, -1) : cut
}

/**
 * Cleaned a second time because the cut in `skillFileName` counts UTF-16 units and may leave half
 * a character at the end.
 */
const canonicalName = (name: string) => cleanedLine(skillFileName(cleanedLine(name)) ?? '').trim()

/** The same notes look the same on every computer. */
export function canonicalTasteDoc(doc: TasteMemoryDoc): TasteMemoryDoc {
  // Empty rules go before the count is limited, so they use up none of the places.
  const rules = doc.rules
    .map((rule) => cutTo(oneLine(cleanedLine(rule)), maxTasteRuleChars).trim())
    .filter((rule) => rule !== '')
    .slice(0, maxTasteRules)
  const skills: Pick<TasteSkill, 'name' | 'body'>[] = []
  for (const skill of doc.skills) {
    const name = canonicalName(skill.name)
    // Names that differ only in case count as one skill, and the first keeps its body: of "Short"
    // and "short" only "Short" stays.
    if (name === '' || skills.length >= maxTasteSkills || hasSkill(skills, name)) continue
    skills.push({ name, body: cutTo(cleaned(skill.body), maxSkillBodyChars) })
  }
  // Case does count here: an active "short" is dropped when the skill kept is "Short".
  const active = doc.activeSkills.map(canonicalName).filter((name) => skills.some((skill) => skill.name === name))
  return {
    rules,
    skills,
    activeSkills: [...new Set(active)],
    targetMinutes: doc.targetMinutes === null ? null : clampTargetMinutes(doc.targetMinutes),
  }
}

const hasSkill = (skills: TasteMemoryDoc['skills'], name: string) =>
  skills.some((skill) => skill.name.toLowerCase() === name.toLowerCase())

export function tasteDocHash({ rules, skills, activeSkills, targetMinutes }: TasteMemoryDoc): string {
  // Plain comparison instead of `localeCompare`, whose order depends on the computer's language
  // and would change the hash.
  const inCodeOrder = (one: string, other: string) => (one < other ? -1 : one > other ? 1 : 0)
  // The order of rules is part of the hash; that of skills and active names is not.
  const text = JSON.stringify({
    rules,
    skills: skills.map(({ name, body }) => [name, body] as const).sort(([one], [other]) => inCodeOrder(one, other)),
    active: [...activeSkills].sort(inCodeOrder),
    minutes: targetMinutes,
  })
  return createHash('sha1').update(text).digest('hex')
}

/** Both sides' notes. Where they differ, the first counts. */
export function mergeTasteDocs(first: TasteMemoryDoc, second: TasteMemoryDoc): TasteMemoryDoc {
  // Only skills that come from the second side bring their switch along. One that both have stays
  // on or off as the first has it.
  const added = second.skills.filter(({ name }) => !hasSkill(first.skills, name))
  return {
    rules: [...first.rules, ...second.rules.filter((rule) => !first.rules.includes(rule))],
    skills: [...first.skills, ...added],
    activeSkills: [...first.activeSkills, ...second.activeSkills.filter((name) => hasSkill(added, name))],
    targetMinutes: first.targetMinutes ?? second.targetMinutes,
  }
}

export function localTasteDoc({ rules, skills, targetMinutes }: TasteMemory): TasteMemoryDoc {
  return canonicalTasteDoc({
    rules,
    skills: skills.map(({ name, body }) => ({ name, body })),
    activeSkills: skills.filter(({ active }) => active).map(({ name }) => name),
    targetMinutes,
  })
}

export const isEmptyDoc = ({ rules, skills, targetMinutes }: TasteMemoryDoc) =>
  rules.length === 0 && skills.length === 0 && targetMinutes === null
