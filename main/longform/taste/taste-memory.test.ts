/*
 * Runs the notes service on real files in a temporary folder against an account service held in
 * memory. Each `computer` has a folder of its own, and those given the same server play several
 * computers of one account. Failures come from wrapping the server's `get`, from replacing a file
 * call, or from putting something unreadable in a file's place. The last tests call the pure
 * functions directly: the choice of the sync step, the canonical form, the parsing of rules and
 * the folder names.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { lengthTargets } from '../../../common/longform/length-targets.ts'
import { nodeFileCalls } from '../../files/atomic-write.ts'
import { nextSyncStep } from './reconcile.ts'
import { canonicalTasteDoc, type ServerTasteDoc } from './taste-document.ts'
import { parseRuleLines, tasteAccountFolder } from './taste-files.ts'
import { createTasteMemory } from './taste-memory.ts'
import { tasteMemoryPromptBlock } from './taste-prompt.ts'
import type { TasteServer } from './taste-server.ts'

let home: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'taste-'))
})
afterEach(() => rmSync(home, { recursive: true, force: true }))

/** The account's copy, as the service keeps it: a stale base is refused. */
function createServer() {
  // Starts at the present and moves a minute ahead with every accepted `put`. The account's copy
  // thus always gets a new time, and one later than files written just before.
  let now = Date.now()
  let doc: ServerTasteDoc | null = null
  // Lets a test count the requests that an operation made.
  const calls: string[] = []
  const server: TasteServer = {
    get: async () => {
      calls.push('get')
      return doc
    },
    put: async (next, base) => {
      calls.push('put')
      // The base must be the time of the copy held now, or null when there is none. A refusal
      // hands back the current copy, from which the service starts its next round.
      if ((doc?.updatedAt ?? null) !== base) return { ok: false, current: doc }
      now += 60_000
      doc = { ...next, updatedAt: new Date(now).toISOString() }
      return { ok: true, updatedAt: doc.updatedAt }
    },
  }
  return { server, calls, current: () => doc }
}

/**
 * Without a server nobody is signed in: the e-mail is null and the credential fails, so the
 * exchange ends before any server is asked for.
 */
function computer(name: string, server: TasteServer | null) {
  const warnings: string[] = []
  const memory = createTasteMemory({
    root: join(home, name),
    // Capitals on purpose: the folder below is expected in lower case.
    email: () => (server ? 'Kim@example.com' : null),
    credential: async () => {
      if (!server) throw new Error('nobody')
      return 'c'
    },
    server: () => server ?? createServer().server,
    warn: (text) => void warnings.push(text),
  })
  return { memory, warnings, folder: join(home, name, 'Sabeth', server ? 'kim@example.com' : '기본') }
}

describe('taste notes', () => {
  it('follow the account from one computer to the other', async () => {
    const { server, current, calls } = createServer()
    const [one, two] = [computer('one', server), computer('two', server)]
    await one.memory.update({ kind: 'addRule', text: ' 존댓말로   써 줘 ' })
    await one.memory.update({ kind: 'saveSkill', name: 'a/b', body: '짧게', active: true })
    // The second computer has neither notes nor a mark, so it adopts the account's copy as it is.
    expect(await two.memory.get()).toMatchObject({
      rules: ['존댓말로 써 줘'],
      skills: [{ name: 'a b', body: '짧게', active: true }],
    })
    // The other computer puts a rule in front: what is removed here is still the rule that was meant.
    await two.memory.update({ kind: 'addRule', text: '자막은 크게' })
    // Index 0 is looked up in the first computer's own files, which still hold only the first
    // rule. It becomes a removal by text there, before the other computer's rule arrives, and is
    // then made again on the adopted copy.
    expect((await one.memory.update({ kind: 'removeRule', index: 0 })).rules).toEqual(['자막은 크게'])
    expect(current()?.rules).toEqual(['자막은 크게'])
    const before = calls.length
    await one.memory.get()
    // Once both sides agree, reading costs one `get` and no `put`.
    expect(calls.slice(before)).toEqual(['get'])
  })

  it('work without the account, and catch up later', async () => {
    const { server, current } = createServer()
    const broken: TasteServer = {
      get: async () => {
        throw new Error('offline')
      },
      put: server.put,
    }
    const here = computer('one', broken)
    // The change succeeds although the server can't be reached; the failure shows only as a
    // warning. 2.6 is rounded to 3.
    expect((await here.memory.update({ kind: 'setTargetMinutes', minutes: 2.6 })).targetMinutes).toBe(3)
    expect(here.warnings).toEqual(['저장 — 서버에 못 닿아 이 PC 에만(다음 읽기 때 올림)'])
    // A new service on the same folder knows nothing of the unsent change. It finds notes without
    // a mark and no copy at the account, and so uploads them.
    await computer('one', server).memory.get()
    expect(current()?.targetMinutes).toBe(3)
    expect((await computer('two', null).memory.get()).account).toBe('기본')
  })

  it('are on the disk while the account service has yet to answer, and take nothing from another computer', async () => {
    const { server, current } = createServer()
    // Holds back the server's answer until the test has looked at the disk.
    const answers = Promise.withResolvers<void>()
    const slow = computer('one', {
      ...server,
      get: async () => {
        await answers.promise
        return server.get()
      },
    })
    await computer('two', server).memory.update({ kind: 'addRule', text: '저쪽 것' })
    // The room is still reading the notes.
    const opening = slow.memory.get()
    // The exchange begun by `opening` is still waiting for its answer. This change goes through
    // the file queue, which doesn't wait for that one.
    const saving = slow.memory.update({ kind: 'addRule', text: '이쪽 것' })
    await slow.memory.settled()
    expect(readFileSync(join(slow.folder, '취향 노트.md'), 'utf8')).toContain('- 이쪽 것')
    answers.resolve()
    await opening
    // The notes from before the change were empty, so the other computer's copy is adopted first
    // and the waiting rule is added behind it.
    expect((await saving).rules).toEqual(['저쪽 것', '이쪽 것'])
    expect(current()?.rules).toEqual(['저쪽 것', '이쪽 것'])
  })

  it('keep what was written into the files by hand after a change that has yet to be sent', async () => {
    const { server, current } = createServer()
    let isOffline = false
    const here = computer('one', {
      ...server,
      get: async () => {
        if (isOffline) throw new Error('offline')
        return server.get()
      },
    })
    await here.memory.update({ kind: 'addRule', text: '처음 것' })
    isOffline = true
    // Fails to reach the server and stays in the service's memory as an unsent edit, together with
    // the notes before and after it.
    await here.memory.update({ kind: 'addRule', text: '말한 것' })
    const file = join(here.folder, '취향 노트.md')
    // Written past the service. It is found by comparing the files with how the last change left
    // them, and then counts as one more unsent edit.
    writeFileSync(file, `${readFileSync(file, 'utf8')}- 손으로 쓴 것\n`)
    await computer('two', server).memory.update({ kind: 'addRule', text: '저쪽 것' })
    isOffline = false
    // The notes from before the unsent edits still match the mark while the account's copy has
    // moved on. That copy is adopted, and both edits are made again on top.
    const { rules } = await here.memory.get()
    expect(rules).toEqual(expect.arrayContaining(['말한 것', '손으로 쓴 것', '저쪽 것']))
    expect(current()?.rules).toEqual(rules)
  })

  it('lose no change that waits when the disk is full while another computer’s notes are written', async () => {
    const { server } = createServer()
    let isOffline = true
    const here = computer('one', {
      ...server,
      get: async () => {
        if (isOffline) throw new Error('offline')
        return server.get()
      },
    })
    await here.memory.update({ kind: 'addRule', text: '이쪽 것' })
    await computer('two', server).memory.update({ kind: 'addRule', text: '저쪽 것' })
    isOffline = false
    const { writeNew } = nodeFileCalls
    // Fails only for the settings, which `writeTasteDoc` writes last. By then the rules file
    // already holds the other computer's rule, and the waiting edit has not been made again.
    nodeFileCalls.writeNew = async (path, ...rest) => {
      if (path.includes('설정.json')) throw Object.assign(new Error('full'), { code: 'ENOSPC' })
      return writeNew(path, ...rest)
    }
    // `nodeFileCalls` is shared by the whole module, so the real call must come back even if the
    // read fails. The read itself goes through, because the exchange turns its failure into a
    // warning.
    await here.memory.get().finally(() => Object.assign(nodeFileCalls, { writeNew }))
    // The edit is still waiting. The half-written files must not be compared with the state after
    // it, or the missing rule would pass for one removed by hand.
    const { rules } = await here.memory.get()
    expect([...rules].sort()).toEqual(['이쪽 것', '저쪽 것'])
  })

  it('are never emptied by a file that can’t be read', async () => {
    const { server, current } = createServer()
    const { memory, folder } = computer('one', server)
    await memory.update({ kind: 'addRule', text: '지켜 줘' })
    // A folder in the file's place fails to be read like a locked file does.
    const file = join(folder, '취향 노트.md')
    rmSync(file)
    mkdirSync(file)
    // The exchange only warns; it is the final read of the files that rejects.
    await expect(memory.get()).rejects.toThrow()
    // Here the change itself fails, before any exchange, so nothing empty can reach the account.
    await expect(memory.update({ kind: 'addRule', text: '새 규칙' })).rejects.toThrow()
    expect(current()?.rules).toEqual(['지켜 줘'])
  })

  it('set settings aside that are none', async () => {
    const { memory, folder } = computer('one', null)
    mkdirSync(folder, { recursive: true })
    writeFileSync(join(folder, '설정.json'), 'not json')
    await memory.update({ kind: 'setTargetMinutes', minutes: 10 })
    // Nothing of the damaged text is carried over: the new file holds just the field that was set.
    expect(JSON.parse(readFileSync(join(folder, '설정.json'), 'utf8'))).toEqual({ targetMinutes: 10 })
    expect(existsSync(join(folder, '스킬'))).toBe(true)
  })

  it('find a skill whose file another computer has named', async () => {
    const { memory, folder } = computer('one', null)
    mkdirSync(join(folder, '스킬'), { recursive: true })
    // The file name is in decomposed Hangul, while the edit below uses the composed form.
    writeFileSync(join(folder, '스킬', `${'감동판'.normalize('NFD')}.md`), '눈물')
    await memory.update({ kind: 'saveSkill', name: '감동판', body: '눈물 셋', active: true })
    // A second file beside the first would show up here as two skills of the same name.
    expect((await memory.get()).skills).toEqual([{ name: '감동판', body: '눈물 셋', active: true }])
    expect((await memory.update({ kind: 'removeSkill', name: '감동판' })).skills).toEqual([])
  })

  it('are merged where both sides have some, the newer side first', async () => {
    const { server } = createServer()
    await computer('one', server).memory.update({ kind: 'addRule', text: '서버 것' })
    const there = computer('two', server)
    mkdirSync(there.folder, { recursive: true })
    const file = join(there.folder, '취향 노트.md')
    writeFileSync(file, '# 메모\n1) 이 PC 것\n')
    // Puts the local notes at the epoch, far older than the account's copy, so the merge lists the
    // server's rule first.
    utimesSync(file, new Date(0), new Date(0))
    utimesSync(there.folder, new Date(0), new Date(0))
    expect((await there.memory.get()).rules).toEqual(['서버 것', '이 PC 것'])
  })

  const server = { hash: 's', updatedAt: 't2' }
  // Columns are the expected step, the local notes, the mark and the account's copy. In the first
  // "adopt" row the local hash still equals the mark, so being newer doesn't matter. In the two
  // rows after it both sides have changed, and `isNewer` alone decides between "adopt" and
  // "upload".
  it.each([
    ['agreed', { hash: 's', isEmpty: false, isNewer: false }, null, server],
    ['rest', { hash: 'm', isEmpty: false, isNewer: true }, { hash: 'm', serverUpdatedAt: 't2' }, server],
    ['adopt', { hash: 'm', isEmpty: false, isNewer: true }, { hash: 'm', serverUpdatedAt: 't1' }, server],
    ['adopt', { hash: 'x', isEmpty: false, isNewer: false }, { hash: 'm', serverUpdatedAt: 't1' }, server],
    ['upload', { hash: 'x', isEmpty: false, isNewer: true }, { hash: 'm', serverUpdatedAt: 't1' }, server],
    ['upload', { hash: 'x', isEmpty: false, isNewer: false }, { hash: 'm', serverUpdatedAt: 't2' }, server],
    ['merge', { hash: 'x', isEmpty: false, isNewer: false }, null, server],
    ['adopt', { hash: 'x', isEmpty: true, isNewer: false }, null, server],
    ['rest', { hash: 'x', isEmpty: true, isNewer: false }, null, null],
    ['upload', { hash: 'x', isEmpty: false, isNewer: false }, null, null],
    ['note', { hash: 'x', isEmpty: true, isNewer: false }, { hash: 'm', serverUpdatedAt: 't1' }, null],
  ] as const)('%s', (step, local, mark, theirs) => {
    expect(nextSyncStep({ local, mark, server: theirs })).toBe(step)
  })

  it('look the same on every computer', () => {
    // One input for several rules: the NUL goes, 2,500 characters are cut to 2,000, "short" gives
    // way to "Short", ".." can't be a file name, and 55 minutes come down to 40.
    const doc = canonicalTasteDoc({
      rules: [' a\u0000 \n b ', '', 'x'.repeat(2_500)],
      skills: [
        { name: 'Short', body: '1' },
        { name: 'short', body: '2' },
        { name: '..', body: '3' },
      ],
      activeSkills: ['Short', 'short', 'Short'],
      targetMinutes: 55,
    })
    expect(doc).toEqual({
      rules: ['a b', 'x'.repeat(2_000)],
      skills: [{ name: 'Short', body: '1' }],
      activeSkills: ['Short'],
      targetMinutes: 40,
    })
    // The last line keeps its number because no space follows the dot.
    expect(parseRuleLines('# 메모\r\n1) 하나\n- 둘\n• 셋\n2.넷')).toEqual(['하나', '둘', '셋', '2.넷'])
    // A blank address and one of dots alone both fall back to the folder used when nobody is
    // known.
    expect([' ', 'A:b@c ', '..'].map(tasteAccountFolder)).toEqual(['기본', 'a_b@c', '기본'])
    expect(
      tasteMemoryPromptBlock({ rules: [], skills: [], targetMinutes: null }, lengthTargets()).split('\n'),
    ).toHaveLength(2)
  })
})
