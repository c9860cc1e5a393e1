/*
 * Starts the program in one of two modes, chosen by the first argument. With "auth" it changes or
 * reports a sign-in state that is nothing more than a marker file in the home folder. Otherwise it
 * reads JSON lines from standard input and passes each, by its type, to a single session, which
 * writes its answers itself.
 */
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { isRecord, parseJson, recordOf, textOrNull } from '../../common/json-fields.ts'
import { failure } from './agent-messages.ts'
import { isRemembered } from './conversations.ts'

/**
 * Plays the model vendor's command-line agent: signs in at once, speaks the real stream format, and works with real files
 * in its folder. What it does follows from words in the message; `agent-tasks.ts` lists them.
 */
const signedInMark = path.join(homedir(), '.claude-stand-in', 'signed-in')

/**
 * Any word but login and logout, or none, prints the state as JSON. The personal fields appear
 * only while the marker exists.
 */
function account(command: string | undefined): void {
  if (command === 'login') {
    mkdirSync(path.dirname(signedInMark), { recursive: true })
    writeFileSync(signedInMark, '')
  } else if (command === 'logout') {
    rmSync(signedInMark, { force: true })
  } else {
    const person = { authMethod: 'claude.ai', apiProvider: 'firstParty', email: 'creator@example.com' }
    const isSignedIn = existsSync(signedInMark)
    console.log(JSON.stringify({ loggedIn: isSignedIn, ...(isSignedIn && { ...person, subscriptionType: 'max' }) }))
  }
}

async function converse(args: readonly string[]): Promise<void> {
  const { AgentSession } = await import('./agent-session.ts')
  const resumed = args.find((argument) => argument.startsWith(resumeFlag))?.slice(resumeFlag.length)
  // Checked before a session exists, so an unknown conversation yields one failure that answers no
  // message, and exit code 1.
  if (resumed && !isRemembered(resumed)) {
    failure('', [`No conversation found with session ID: ${resumed}`])
    process.exitCode = 1
    return
  }
  const session = new AgentSession(args)
  const lines = createInterface({ input: process.stdin })
  lines.on('line', (line) => {
    const message = recordOf(parseJson(line))
    if (message.type === 'user') {
      const content = recordOf(message.message).content
      const texts = Array.isArray(content) ? content.filter(isRecord).map(({ text }) => textOrNull(text) ?? '') : []
      session.take({ id: textOrNull(message.uuid) ?? '', text: texts.join('\n') })
    } else if (message.type === 'control_request') {
      session.control(textOrNull(message.request_id) ?? '', recordOf(message.request))
    } else if (message.type === 'control_response') {
      session.answer(recordOf(message.response))
    }
  })
  // The end of input ends the program even in the middle of an answer, unless the session is
  // stubborn; then it lives on until its work is done.
  lines.on('close', () => session.isStubborn || process.exit(0))
}

/**
 * The function above reads this only when called, so it must be set before the last lines of the
 * module start the conversation.
 */
const resumeFlag = '--resume='

const [first, second] = process.argv.slice(2)
if (first === 'auth') account(second)
else await converse(process.argv.slice(2))
