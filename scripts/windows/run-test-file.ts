import fs from 'node:fs'
import module from 'node:module'
import net from 'node:net'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { refuse, runTests } from './test-library.ts'

/** Runs inside the emulator: one test file, whose results go into a report. */
const [file = '', report = ''] = process.argv.slice(2)
const results: { readonly name: string; readonly error?: string }[] = []

function note(name: string, error?: unknown): void {
  const text = error instanceof Error ? (error.stack ?? error.message) : String(error)
  results.push({ name, ...(error !== undefined && { error: text.replace(/\x1b\[[0-9;]*m/g, '') }) })
}

const writeFile = fs.writeFileSync
const writeReport = (ended: boolean) => writeFile(report, JSON.stringify({ results, ended }))

/** Where the emulator is not like Windows, and what it can't do at all. */
function evenOut(): void {
  // It refuses the settings that come with it, and with them every connection of `fetch`.
  net.Socket.prototype.setKeepAlive = function setKeepAlive() {
    return this
  }
  ownPipeNames()
  fs.symlinkSync = () => refuse('needs symbolic links')
  fs.promises.symlink = async () => refuse('needs symbolic links')
  fs.writeFileSync = (target, content, options) => {
    if (String(content).startsWith('#!/bin/sh')) refuse('needs shell scripts')
    writeFile(target, content, options)
  }
  delete process.env.HOME
  module.syncBuiltinESMExports()
}

/** Windows gives the name of a pipe to one server; the emulator would give it to all who ask. */
function ownPipeNames(): void {
  const taken = new Set<string>()
  const { listen } = net.Server.prototype
  net.Server.prototype.listen = function listenAlone(this: net.Server, ...args: readonly unknown[]) {
    const [name] = args
    if (typeof name === 'string' && name.startsWith('\\\\.\\pipe\\')) {
      if (taken.has(name)) {
        const error = Object.assign(new Error(`listen EADDRINUSE: ${name}`), { code: 'EADDRINUSE' })
        process.nextTick(() => this.emit('error', error))
        return this
      }
      taken.add(name)
      this.once('close', () => taken.delete(name))
    }
    return Reflect.apply(listen, this, args)
  }
}

process.on('uncaughtException', (error) => {
  note('something outside the tests', error)
  writeReport(true)
  process.exit(1)
})
evenOut()
const library = new URL('test-library.ts', import.meta.url).href
module.registerHooks({
  resolve: (name, context, next) => (name === 'vitest' ? { url: library, shortCircuit: true } : next(name, context)),
})
try {
  await import(pathToFileURL(path.resolve(file)).href)
  await runTests((name, error) => {
    note(name, error)
    writeReport(false)
  })
} catch (error) {
  note('the file as a whole', error)
}
writeReport(true)
process.exit(0)
