import { noteSilence, silentLast } from '#lib/endpoints.ts'
import { withTimeout } from '#lib/withTimeout.ts'

/** Nobody's newest block is that old, unless the device's clock is ahead: then all nodes say the same. */
export const STOPPED_MS = 5 * 60_000
/** It is rarely back soon, and until somebody looks again its balances and nonces would be believed. */
const STOPPED_FOR_MS = 30 * 60_000
export const COMPARE_MS = 3000

/** The time of a node's newest block, in milliseconds. */
type TimeOf = (url: string) => Promise<number>

/**
 * Asks the nodes in an order in which one that has stopped comes last. It answers as before, only from the chain of hours ago:
 * what has arrived since isn't there, and nobody hears of what is paid through it. So the first one is asked for the time of
 * its newest block now and then, beside the first question.
 */
export async function askNewest<Answer>(
  urls: readonly string[],
  timeOf: TimeOf,
  ask: (urls: readonly string[]) => Promise<Answer>,
): Promise<Answer> {
  const order = silentLast(urls)
  const asked = ask(order)
  if (urls.length < 2) return asked
  const [hasStopped] = await Promise.all([lookAtFirst(urls, timeOf), asked.catch(() => undefined)])
  const now = silentLast(urls)
  return hasStopped && now[0] !== order[0] ? ask(now) : asked
}

const looks = new Map<string, { readonly atMs: number; readonly hasStopped: Promise<boolean> }>()

function lookAtFirst(urls: readonly string[], timeOf: TimeOf): Promise<boolean> {
  const key = urls.join()
  const last = looks.get(key)
  if (last && Math.abs(Date.now() - last.atMs) < STOPPED_MS) return last.hasStopped
  const hasStopped = compare(urls, timeOf)
  looks.set(key, { atMs: Date.now(), hasStopped })
  return hasStopped
}

async function compare(urls: readonly string[], timeOf: TimeOf): Promise<boolean> {
  const [first = ''] = silentLast(urls)
  const newest = await withTimeout(timeOf(first), COMPARE_MS)
  if (newest === undefined || !(Date.now() - newest > STOPPED_MS)) return false
  const heard: NewestBlock[] = []
  const asked = urls.map(async (url) => heard.push({ url, atMs: await timeOf(url) }))
  await withTimeout(Promise.allSettled(asked), COMPARE_MS)
  return noteStopped(heard)
}

export interface NewestBlock {
  readonly url: string
  readonly atMs: number
}

/** Nodes whose newest block is far behind another's come last. Answers whether there are any. */
export function noteStopped(heard: readonly NewestBlock[]): boolean {
  const known = heard.filter(({ atMs }) => Number.isFinite(atMs))
  const latest = Math.max(...known.map(({ atMs }) => atMs))
  const stopped = known.filter(({ atMs }) => latest - atMs > STOPPED_MS)
  for (const { url } of stopped) noteSilence(url, STOPPED_FOR_MS)
  return stopped.length > 0
}
