/*
 * Sends posts to the relay as signed requests with proof of work, and checks the form of its
 * answers. `createRelayClient` replaces just `post` on a given reader, and `relayHealth` asks
 * whether the service is up. Both go through `ask`, which turns a failed request into a
 * `RelayError` with status 0, while an HTTP error comes back as an ordinary answer for the caller
 * to judge.
 */
import { randomBytes } from '@noble/hashes/utils.js'

import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import type { BucketClient, BucketReader, PostItem } from '#passwords/core/BucketClient.ts'
import { isWhole } from '#passwords/core/formats.ts'
import type { VaultKeys } from '#passwords/core/keys/vaultKeys.ts'
import { RelayError } from '#passwords/session/errors.ts'

import { RELAY_POW_BITS, RELAY_POW_MAX_BITS, buildRelayPost, relayDomain } from './relayRequest.ts'

interface RelayOptions {
  readonly relayUrl: string
  readonly keys: Pick<VaultKeys, 'sigSecret' | 'sigPublic'>
  readonly read: BucketReader
  readonly clientKey?: string | undefined
  readonly powBits?: number
  readonly fetchFn?: Fetch | undefined
  readonly domain?: string
}

/** The relay answers once the post is in a block. */
const POST_TIMEOUT_MS = 60_000
const HEALTH_TIMEOUT_MS = 10_000
/**
 * The status with which the relay asks for more proof of work, naming the amount in `powBits`.
 */
const MORE_WORK = 428

/** Posts through the relay, which pays the fee; reads go to `read`. Its answers are only claims: see `confirmPost`. */
export function createRelayClient(options: RelayOptions): BucketClient {
  const { relayUrl, keys, read, clientKey, powBits = RELAY_POW_BITS, domain = relayDomain() } = options
  const headers = { 'content-type': 'application/json', ...(clientKey && { 'x-kovra-client': clientKey }) }
  // Each try builds a new request, as the work and the timestamp are part of it.
  const send = async (items: readonly PostItem[], bits: number) => {
    const request = await buildRelayPost(keys, items, { bits, ts: Date.now(), rng: randomBytes, domain })
    const init = { method: 'POST', headers, body: JSON.stringify(request) }
    return ask(relayUrl, '/v1/post', init, POST_TIMEOUT_MS, options.fetchFn)
  }
  return {
    ...read,
    post: async (items) => {
      let answer = await send(items, powBits)
      const wanted = answer.json['powBits']
      // One retry at most, and just for more bits than were sent, up to the maximum. Having sent
      // 18, a wish for 20 is met if the maximum allows it; a wish for 18 fails with the relay's
      // answer.
      if (answer.status === MORE_WORK && isWhole(wanted, powBits + 1, RELAY_POW_MAX_BITS))
        answer = await send(items, wanted)
      const { tx, block, error } = answer.json
      if (answer.ok && typeof tx === 'string' && tx !== '' && isWhole(block)) return { tx, block }
      throw new RelayError(answer.status, asText(error))
    },
  }
}

/**
 * Doesn't reject on a failed request: that is 'unreachable', while an answer without `ok: true` is
 * 'off'.
 */
export function relayHealth(relayUrl: string, fetchFn?: Fetch): Promise<'on' | 'off' | 'unreachable'> {
  return ask(relayUrl, '/v1/health', { cache: 'no-store' }, HEALTH_TIMEOUT_MS, fetchFn).then(
    ({ ok, json }) => (ok && json['ok'] === true ? 'on' : 'off'),
    () => 'unreachable',
  )
}

async function ask(
  base: string,
  path: string,
  init: RequestInit,
  timeoutMs: number,
  fetch = serviceFetch.backend,
) {
  const unreachable = new RelayError(0, "couldn't reach the Kovra relay")
  if (base === '') throw unreachable
  try {
    const response = await fetch(base.replace(/\/$/, '') + path, {
      ...init,
      signal: AbortSignal.timeout(timeoutMs),
    })
    // Read inside the `try`, as the time limit covers the body too: a connection that breaks off
    // here counts as unreachable.
    const text = await response.text()
    return {
      ok: response.ok,
      status: response.status,
      json: asRecord(attempt((): unknown => JSON.parse(text))),
    }
  } catch {
    throw unreachable
  }
}
