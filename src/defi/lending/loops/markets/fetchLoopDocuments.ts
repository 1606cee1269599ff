import { historyOf, parseSnapshotJson, snapshotOf } from '#defi/lending/loops/core/loopDocuments.ts'
import type { LoopHistory, LoopSnapshot } from '#defi/lending/loops/core/LoopMarket.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

export const fetchLoopSnapshot = async (
  origin: string,
  fetch: Fetch = serviceFetch.backend,
): Promise<LoopSnapshot> => snapshotOf(await fetchLoopJson(`${origin}/loops.json`, fetch))

export const fetchLoopHistory = async (
  origin: string,
  fetch: Fetch = serviceFetch.backend,
): Promise<LoopHistory> => historyOf(await fetchLoopJson(`${origin}/loops-history.json`, fetch))

async function fetchLoopJson(url: string, fetch: Fetch): Promise<unknown> {
  const response = await fetch(url, { cache: 'no-store', signal: AbortSignal.timeout(20_000) })
  if (!response.ok) throw new Error(`${url} ${response.status}`)
  return parseSnapshotJson(await response.text())
}
