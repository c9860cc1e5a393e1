import path from 'node:path'
import { messageOf } from '../common/error-message.ts'
import { legacyUserDataCopy } from './app-core/legacy-user-data.ts'
import { BrowserBroken, BrowserManaged, BrowserMissing, BrowserSilent } from './platform/browser/browser-choice.ts'
import { DevtoolsClosed } from './platform/browser/devtools-pipe.ts'
import { createDesktopPlatform } from './platform/desktop-platform.ts'
import type { SystemFacts } from './platform/platform.ts'
import { readSystemFacts } from './platform/system-facts.ts'
import { ensureUtf8Locale } from './platform/utf8-locale.ts'
import { clearRetiredUserData } from './storage/retired-data.ts'
import { openSplash } from './windows/open-splash.ts'

// Windows would start a program of the working folder in place of its own of that name.
process.env.NoDefaultCurrentDirectoryInExePath = '1'
// Built, this file lies in dist/service; the application's folder is two levels above it.
const applicationRoot = path.resolve(import.meta.dirname, '..', '..')
const [system] = await Promise.all([readSystemFacts(applicationRoot, process.env), ensureUtf8Locale(process.env)])
const platform = createDesktopPlatform(system, () => explain(new DevtoolsClosed('the browser crashed')))

/** Says in one sentence why the application can't be shown. Without a dialog program the console has to do. */
async function explain(error: unknown): Promise<void> {
  const text = failureText(error)
  console.error(text)
  await platform.dialogs.showFailure(text).catch(() => undefined)
}

// A second instance must end at once, before it touches any of the first one's files.
const isOnlyInstance = await platform.application.acquireSingleInstance().catch(async (error: unknown) => {
  await explain(error)
  process.exit(1)
})
if (isOnlyInstance) {
  platform.prepare()
  const splash = openSplash(platform)
  // Whoever takes the splash over hears why there is none.
  splash.catch(() => undefined)
  // With much to take over this lasts, and without a splash the user would start the application again or end it.
  if (system.packaged) await bringUserDataAlong(system)
  // The browser starts while the rest of the program is read.
  const { composeService } = await import('./composition.ts')
  const startUp = composeService(platform, splash)
  startUp.installHandlers()
  await startUp.onAppReady().catch(async (error: unknown) => {
    // Who quits during the start takes the windows away under it.
    if (platform.application.quitting) return
    await explain(error)
    startUp.fatalExit('start', error)
  })
} else {
  console.warn('이미 실행 중인 창이 있어 이 인스턴스를 종료합니다. (열려 있는 Tallowin 창을 확인해 주세요)')
  process.exit(0)
}

function failureText(error: unknown): string {
  if (error instanceof BrowserMissing) {
    return 'Tallowin은 Chrome, Edge, Chromium 가운데 하나로 창을 띄워요. 하나를 설치한 뒤 다시 켜 주세요.'
  }
  if (error instanceof BrowserManaged) {
    return `창을 띄우는 브라우저(${error.message})를 회사나 학교에서 관리하고 있어서 Tallowin을 열 수 없으니, 다른 브라우저(Chrome, Edge, Chromium)를 설치한 뒤 다시 켜 주세요.`
  }
  if (error instanceof BrowserSilent) {
    return `창을 띄우는 브라우저(${error.message})가 대답하지 않아요. Tallowin을 다시 켜 보시고, 회사나 학교에서 관리하는 브라우저라면 다른 브라우저(Chrome, Edge, Chromium)를 설치해 주세요.`
  }
  if (error instanceof BrowserBroken) {
    return `창을 띄우는 브라우저가 켜지지 않아요: ${error.message}\n그 브라우저를 한 번 직접 켜 보시고, 안 되면 다시 설치한 뒤 Tallowin을 켜 주세요.`
  }
  if (error instanceof DevtoolsClosed) return '창을 띄우는 브라우저가 갑자기 꺼졌어요. Tallowin을 다시 켜 주세요.'
  return `Tallowin을 시작하지 못했어요.\n${messageOf(error)}`
}

/** Before anything reads the user data: what an earlier version left is taken over, or cleared where it may not stay. */
async function bringUserDataAlong(system: SystemFacts): Promise<void> {
  try {
    await legacyUserDataCopy(system.folders)
  } catch (error) {
    console.error('[migrate] legacy userData copy failed:', error)
    // What may not stay there is perhaps nowhere else yet; the next start copies first again.
    return
  }
  await clearRetiredUserData(system).catch((error: unknown) => {
    console.warn('[retention] legacy youtube data cleanup failed:', error)
  })
}
