/*
 * Tells the state saver how issue and remake projects turn what a screen sends into something a
 * manifest can hold. Each prepare normalizes the patch, answers null when that yields no document,
 * and otherwise derives the status from the stage. References are not made yet at that point:
 * toStore is a closure that StateSaves calls later, once it has resolved the project's real
 * folder.
 */
import { issueStatusOfStage } from '../../../common/projects/issue-state.ts'
import { remakeStatusOfStage } from '../../../common/projects/remake-state.ts'
import { withNotedExports } from '../records/remake-export-record.ts'
import { makeFileRefConverter } from '../states/file-references.ts'
import { normalizeIssueDocument } from '../states/issue-document.ts'
import { issueStateToRefs } from '../states/issue-references.ts'
import { PrivateOriginals } from '../states/private-originals.ts'
import { normalizeRemakeDocument } from '../states/remake-document.ts'
import { remakeStateToRefs } from '../states/remake-references.ts'
import type { DeskSave } from './state-saves.ts'

export const issueSave: DeskSave = {
  kind: 'issue',
  readyFile: 'card.json',
  createdWith: 'manifest',
  prepare: (patch, scrub) => {
    const document = normalizeIssueDocument(patch, scrub)
    if (document === null) return null
    const { title, stage, state } = document
    const toStore = (folder: string) => issueStateToRefs(state, makeFileRefConverter(folder))
    // Listed from the first stored save on, since readyFile already holds saves back until
    // card.json exists.
    return { title, stage, status: issueStatusOfStage(stage), url: state.input.url, isListed: true, toStore }
  },
  logs: {
    notCreated: '[recent] Arlith 표식을 못 만듦',
    refused: '[recent] Arlith 표식 쓰기 거절',
    notWritten: '[recent] Arlith 표식 쓰기 실패 — 다시 써요',
    notListed: '[recent] Arlith 색인 쓰기 실패',
  },
}

export function createRemakeSave(): DeskSave {
  // Made once per desk and closed over by prepare, so all saves through one desk share it. Another
  // call of createRemakeSave starts with a separate instance.
  const originals = new PrivateOriginals()
  return {
    kind: 'remake',
    createdWith: 'entry',
    complete: withNotedExports,
    prepare: (patch, scrub) => {
      const document = normalizeRemakeDocument(patch, scrub)
      if (document === null) return null
      const { title, stage, state } = document
      const toStore = (folder: string) => remakeStateToRefs(state, folder, originals)
      // Before the original has been analysed there is nothing to come back to.
      const isListed = state.extract !== null
      // A save that isn't listed is still written to the manifest; only its entry among the recent
      // projects is left out.
      return { title, stage, status: remakeStatusOfStage(stage), url: state.srcUrl, isListed, toStore }
    },
    logs: {
      notCreated: '[recent] 리메이크 표식을 다시 못 만듦',
      refused: '[recent] 리메이크 표식 쓰기 거절',
      notWritten: '[recent] 리메이크 표식 쓰기 실패 — 다시 써요',
      notListed: '[recent] 리메이크 색인 쓰기 실패',
    },
  }
}
