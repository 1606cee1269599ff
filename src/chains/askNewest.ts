import { useSettingsStore } from '#app/settings/settings.ts'
import { noteSilence, noteStopped, silentLast } from '#lib/endpoints.ts'
import { withTimeout } from '#lib/withTimeout.ts'

/** Nobody's newest block is that old, unless the device's clock is ahead: then all nodes say the same. */
export const STOPPED_MS = 5 * 60_000
export const COMPARE_MS = 3000
/** A phone that has just opened the wallet asks for hundreds of things at once. */
const PATIENCE_MS = 8000
const COMPARE_EVERY_MS = 10 * 60_000
const SLOW_MS = 2500

/** Whether the person set one of them: perhaps a copy of the network to try things on, for which no other node can stand in. */
export function hasOwnNode(urls: readonly string[]): boolean {
  const own = Object.values(useSettingsStore.getState().rpcOverrides)
  return urls.some((url) => own.includes(url))
}

/**
 * For reads. Where the first node is slow the others are asked, too, and it comes after them for a while. `ask` tries the
 * nodes that it gets in their order.
 */
export async function askSoon<Answer>(
  order: readonly string[],
  ask: (order: readonly string[]) => Promise<Answer>,
): Promise<Answer> {
  const [first = '', ...others] = order
  const asked = ask(order)
  if (others.length === 0 || hasOwnNode(order)) return asked
  const isEnded = asked.then(
    () => true,
    () => true,
  )
  if (await withTimeout(isEnded, SLOW_MS)) return asked
  const other = ask(others).then((answer) => {
    noteSilence(first)
    return answer
  })
  return Promise.any([asked, other]).catch(() => asked)
}

/** The time of a node's newest block, in milliseconds. */
type TimeOf = (url: string) => Promise<number>

export interface NewestBlock {
  readonly url: string
  readonly atMs: number
}

/**
 * A node that has stopped answers as before, only from the chain of hours ago: what has arrived since isn't there, and nobody
 * hears of what is paid through it. So the times of their newest blocks are compared now and then.
 */
export async function askNewest<Answer>(
  urls: readonly string[],
  timeOf: TimeOf,
  ask: (urls: readonly string[]) => Promise<Answer>,
): Promise<Answer> {
  const order = silentLast(urls)
  const asked = ask(order)
  if (urls.length < 2) return asked
  await Promise.all([findStopped(urls, timeOf), asked.catch(() => undefined)])
  const now = silentLast(urls)
  // Any of them may have been the first to answer.
  return order.every((url) => now.includes(url)) ? asked : ask(now)
}

const looks = new Map<string, { readonly atMs: number; readonly done: Promise<unknown> }>()

/** At most every few minutes. Only where the first node seems to have stopped does anybody wait for the others. */
export async function findStopped(urls: readonly string[], timeOf: TimeOf): Promise<void> {
  if (urls.length < 2 || hasOwnNode(urls)) return
  const key = urls.join()
  const last = looks.get(key)
  const isDue = !last || Math.abs(Date.now() - last.atMs) > COMPARE_EVERY_MS
  const done = isDue ? compareAll(urls, timeOf) : last.done
  if (isDue) looks.set(key, { atMs: Date.now(), done })
  await done
}

async function compareAll(urls: readonly string[], timeOf: TimeOf): Promise<void> {
  const [first = ''] = silentLast(urls)
  const heard: NewestBlock[] = []
  const isKnown = new Promise<void>((resolve) => {
    const asked = urls.map(async (url) => {
      const atMs = await timeOf(url)
      heard.push({ url, atMs })
      compareNodes(heard)
      const isNew = url === first && Date.now() - atMs <= STOPPED_MS
      if (isNew || !silentLast(urls).includes(first)) resolve()
    })
    void Promise.allSettled(asked).then(() => resolve())
  })
  await withTimeout(isKnown, COMPARE_MS)
  // A first node that is silent can't have given an outdated answer.
  const isFirstSilent = heard.length > 0 && !heard.some(({ url }) => url === first)
  if (!isFirstSilent) await withTimeout(isKnown, PATIENCE_MS - COMPARE_MS)
}

/** Notes which nodes are far behind another. Called with every answer, since some are late. */
export function compareNodes(heard: readonly NewestBlock[]): void {
  const known = heard.filter(({ atMs }) => Number.isFinite(atMs))
  if (known.length < 2) return
  // A time to come would make all other nodes look old.
  const latest = Math.min(Date.now(), Math.max(...known.map(({ atMs }) => atMs)))
  for (const { url, atMs } of known) noteStopped(url, latest - atMs > STOPPED_MS)
}
