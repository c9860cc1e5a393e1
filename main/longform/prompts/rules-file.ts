import { join } from 'node:path'
import { atomicWrite, ensureDir, errorCode } from '../../files/atomic-write.ts'
import { readPatiently } from '../../files/patience.ts'
import { scriptRulesPrompt } from './script-rules.ts'

export interface ScriptRules {
  readonly path: string
  readonly content: string
  /** The file has just been made. */
  readonly fresh: boolean
}

/** The rules of the chat PD's scripts, in a file that belongs to the user once it exists. */
export function scriptRulesFile(folder: string) {
  const path = join(folder, 'KemboPD-대본.md')
  return {
    read: async (): Promise<ScriptRules> => {
      try {
        const written = await readPatiently(path, 'utf8')
        // Without any rules nothing could be written: emptied, the file asks for the built-in ones.
        return { path, content: written.trim() === '' ? scriptRulesPrompt : written, fresh: false }
      } catch (error) {
        if (errorCode(error) !== 'ENOENT') throw error
      }
      await ensureDir(folder)
      await atomicWrite(path, scriptRulesPrompt)
      return { path, content: scriptRulesPrompt, fresh: true }
    },
  }
}
