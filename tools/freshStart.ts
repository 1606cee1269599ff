// Set-up of every test outside the core. The test files of a process share its packages, which take long to load. All else is new
// for each of them: our own modules, the databases, the channels, and what a test put in the place of a global.
import { setTimeout as pause } from 'node:timers/promises'

import { afterAll, vi } from 'vitest'

declare global {
  /** Names the test file that runs now. */
  var testFile: string | undefined
  var endTestFile: (() => Promise<void>) | undefined
}

/** What a file leaves running ends with it. It would go on in the next one, and ask the services of that. */
async function endTimersWithTheirFile(): Promise<void> {
  // From its first request on, Node has one timer for all of them, which has to last. A page has a fetch without one.
  if (!('document' in globalThis)) await fetch('http://127.0.0.1:1').catch(() => undefined)
  for (const name of ['setTimeout', 'setInterval'] as const) {
    const start = globalThis[name] as (...given: unknown[]) => NodeJS.Timeout
    const startInFile = (act: (...given: unknown[]) => void, ...rest: unknown[]) => {
      const file = globalThis.testFile
      return start(
        (...given: unknown[]) => {
          if (file === globalThis.testFile) act(...given)
        },
        ...rest,
      )
    }
    Object.assign(globalThis, { [name]: Object.assign(startInFile, start) })
  }
}

if (globalThis.testFile === undefined) await endTimersWithTheirFile()
// A file that fails before its first test ends nothing by itself, and its world's answers would go on to the next one.
await globalThis.endTestFile?.()
const file = crypto.randomUUID()
globalThis.testFile = file
vi.resetModules()

const { BroadcastChannel: Channel, fetch: ownFetch } = globalThis
globalThis.BroadcastChannel = class extends Channel {
  constructor(name: string) {
    super(`${name} ${file}`)
  }
}

globalThis.endTestFile = async () => {
  globalThis.endTestFile = undefined
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  globalThis.testFile = ''
  // Whoever is between two requests stays there. While some still come, there may be more.
  let isQuiet = false
  globalThis.fetch = () => {
    isQuiet = false
    return new Promise<never>(() => {})
  }
  while (!isQuiet) {
    isQuiet = true
    await pause(20)
  }
  Object.assign(globalThis, { BroadcastChannel: Channel, fetch: ownFetch })
  Reflect.deleteProperty(globalThis, 'indexedDB')
}
afterAll(() => globalThis.endTestFile?.())
