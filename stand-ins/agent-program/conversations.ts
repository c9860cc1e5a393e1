import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'

/** The conversations that a later run of the program can go on with. Only their names are kept. */
const folder = path.join(homedir(), '.claude-stand-in', 'conversations')
const markOf = (id: string) => path.join(folder, path.basename(id))

export const isRemembered = (id: string): boolean => existsSync(markOf(id))

export function remember(id: string): void {
  mkdirSync(folder, { recursive: true })
  writeFileSync(markOf(id), '')
}

export const forget = (id: string): void => rmSync(markOf(id), { force: true })
