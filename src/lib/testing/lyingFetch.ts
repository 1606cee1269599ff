import { sha256 } from '@noble/hashes/sha2.js'

import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { type Random, randomOf } from '#lib/randomOf.ts'

const ODD_THINGS = [null, true, [], {}, [null], { length: 5 }, 0, -1, 1.5, 1e23, 1e308, -25_000]
const ODD_TEXTS = [
  '',
  'x',
  '-5',
  '0x',
  `0x${'f'.repeat(64)}`,
  '9'.repeat(400),
  '1e400',
  '__proto__',
  'constructor',
]
const LURES = ['\u202eabc', 'javascript:alert(1)', '<img src=x onerror=alert(1)>']
const LIES: readonly unknown[] = [...ODD_THINGS, ...ODD_TEXTS, ...LURES]

function lie(value: unknown, random: Random, share: number): unknown {
  if (random() < share) return LIES[Math.floor(random() * LIES.length)]
  if (Array.isArray(value)) return value.map((item) => lie(item, random, share))
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, lie(item, random, share)]))
}

/** Replaces parts of every JSON answer with odd values. Whoever asks the same gets the same answer, in whatever order. */
export function lyingFetch(honest: Fetch, seed: number): Fetch {
  return async (url, init) => {
    const answer = await honest(url, init)
    const question = sha256(utf8ToBytes(JSON.stringify([seed, url, init?.body])))
    const random = randomOf(new DataView(question.buffer).getInt32(0))
    const share = [0.01, 0.05, 0.2][seed % 3] ?? 0
    const text = await answer.text()
    return new Response(JSON.stringify(lie(JSON.parse(text), random, share)), { status: answer.status })
  }
}
