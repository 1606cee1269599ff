// Background work (polling, updates of the app, the mail loop) waits while a modal sheet holds the page.

import { pause } from '#lib/pause.ts'

let holds = 0
let memoryHolds = 0
let waiting: (() => void)[] = []

/** Holds background work until the returned function is called; calling it again does nothing. */
export function holdModal(): () => void {
  holds++
  let held = true
  return () => {
    if (!held) return
    held = false
    holds--
    if (holds > 0) return
    const ready = waiting
    waiting = []
    for (const go of ready) go()
    pollAgain()
  }
}

/** The same for a loaded model, which leaves little memory. Nobody is in the middle of something then. */
export function holdForMemory(): () => void {
  const release = holdModal()
  memoryHolds++
  let held = true
  return () => {
    if (held) memoryHolds--
    held = false
    release()
  }
}

export const isModalOpen = (): boolean => holds > 0

/** Without the holds that only spare memory: for what must go on beside a model. */
export const isSheetOpen = (): boolean => holds > memoryHolds

/**
 * Completes when nothing holds the page. A hold that begins as the last one ends, as when a screen takes over from
 * another, counts as the same.
 */
export async function whenNoModal(): Promise<void> {
  while (holds > 0) {
    await new Promise<void>((resolve) => waiting.push(resolve))
    await pause(0)
  }
}

interface PolledQuery {
  readonly observers: readonly { readonly options: object; setOptions: (options: never) => void }[]
}

const resting = new Set<PolledQuery>()

/** A refetch interval for the query cache that rests while something holds the page. */
export const pollUnlessModal =
  (ms: number) =>
  (query: PolledQuery): number | false => {
    if (!isModalOpen()) return ms
    resting.add(query)
    return false
  }

/** The query cache asks for an interval only when a query or its screen changes, and a resting one may never do. */
function pollAgain(): void {
  const rested = [...resting]
  resting.clear()
  for (const { observers } of rested)
    for (const observer of observers) observer.setOptions(observer.options as never)
}

/** For a query whose data may have grown old while the page was hidden: it is read as soon as somebody looks again. */
export const readWhenSeen = (): boolean => !isModalOpen()

/** Without a connection such a query would rest, and old sums would pass for today's. */
export const READS_OFFLINE = { networkMode: 'always', refetchOnReconnect: 'always' } as const
