/*
 * Makes a conversation's folder below 'pobbin' in the workspace. The name is the local time to the
 * second, with a number added when it is taken.
 */
import { mkdir } from 'node:fs/promises'
import path from 'node:path'
import { localTimeStamp } from '../../../common/local-time-stamps.ts'
import { ensureDir, errorCode } from '../../files/atomic-write.ts'

const mostInOneSecond = 99

/** A new folder for a conversation, named by when it began. */
export async function createConversationDir(workspaceRoot: string, now: Date): Promise<string> {
  const parent = path.join(workspaceRoot, 'pobbin')
  await ensureDir(parent)
  const stamp = localTimeStamp(now, 'YYYYMMDD-HHMMSS')
  for (let number = 1; number <= mostInOneSecond; number += 1) {
    const folder = path.join(parent, number === 1 ? stamp : `${stamp}-${number}`)
    try {
      // Not recursive on purpose: mkdir then fails on an existing folder, so two conversations
      // can't share one.
      await mkdir(folder)
      return folder
    } catch (error) {
      // Other errors, such as a full drive, would only repeat with the next number.
      if (errorCode(error) !== 'EEXIST') throw error
    }
  }
  throw new Error('conversation_dir_exhausted')
}
