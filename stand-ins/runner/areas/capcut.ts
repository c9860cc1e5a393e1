/*
 * Tells where the CapCut drafts folder is and copies a finished draft into it, after which
 * keepMediaInDraft gets both the copy and its origin.
 */
import { cpSync, existsSync } from 'node:fs'
import path from 'node:path'
import { keepMediaInDraft } from '../documents/draft-media.ts'
import { capcutDrafts } from '../export-folders.ts'
import type { MethodTable } from '../work.ts'

export const capcutMethods: MethodTable = {
  'capcut.locate': () => ({ drafts_dir: capcutDrafts() }),
  'capcut.install_draft': (params) => {
    const draft = String(params.draft_path)
    if (!existsSync(draft)) return { status: 'missing' }
    const installed = path.join(capcutDrafts(), path.basename(draft))
    // Drafts are matched by folder name alone, so a different draft of the same name also counts
    // as installed and is not copied.
    if (existsSync(installed)) return { status: 'already', installed_path: installed }
    cpSync(draft, installed, { recursive: true })
    keepMediaInDraft(installed, draft)
    return { status: 'installed', installed_path: installed }
  },
}
