/*
 * Takes signed posts over HTTP and turns each into one `postMany` transaction on the mail
 * contract. A body is parsed first (400), then the signed text is rebuilt from its fields and
 * checked against the signature (401) and the proof of work (428). Only then does the map of
 * earlier answers decide between a repeat, a refusal (429) and a new transaction. The settings are
 * read anew on each request, so a change to them takes effect while the service runs.
 */
import { createHash, createPublicKey, verify } from 'node:crypto'

import type { Hex } from 'viem'

import type { EvmChain } from '#world/evm/chain.ts'
import { MAIL_CONTRACT } from '#world/mail/setUp.ts'
import type { Service } from '#world/service.ts'

/** Switches for tests. */
export interface RelaySettings {
  /** The work that a request must show. Above the client's own 12 bits, it is asked for more. */
  powBits: number
  /** Posts for each vault; then 429. */
  allowance: number
  /** Says that it has posted, and hasn't. */
  lies: boolean
}

interface Post {
  vault: string
  ts: number
  nonce: string
  sig: string
  pow: number
  items: { bucket: Hex; payload: string }[]
}

const DOMAIN = `monad:143:${MAIL_CONTRACT}`
const MAX_ITEMS = 6
/**
 * Counted in decoded bytes, not in base64 characters.
 */
const MAX_PAYLOAD = 16_640

/** `/x/kovra-relay`: posts the password manager's sealed envelopes at its own cost, for a signature and a proof of work. */
export function relay(monad: EvmChain, settings: RelaySettings): Service {
  /** By vault and nonce. A browser repeats a request whose connection broke, and that must not post twice. */
  const answered = new Map<string, Promise<object>>()
  // The prefix test is exact because `readPost` admits only vaults of 64 hex digits, so none can
  // be the beginning of another.
  const postsOf = (vault: string) => [...answered.keys()].filter((key) => key.startsWith(vault)).length

  return async ({ method, path, body }) => {
    if (path === '/v1/health') return Response.json({ ok: settings.allowance > 0 })
    if (path === '/v1/version') return Response.json({ version: '0.1.1' })
    if (path !== '/v1/post' || method !== 'POST') return undefined
    const post = readPost(body)
    if (!post) return refusal(400, 'malformed request')
    const message = signingMessage(post)
    if (!isSigned(post, message)) return refusal(401, 'bad signature')
    if (workBits(message, post.pow) < settings.powBits)
      return Response.json({ error: 'more work needed', powBits: settings.powBits }, { status: 428 })
    // The made-up hash is the first half of the signature. Nothing reaches the chain or
    // `answered`.
    if (settings.lies) return Response.json({ tx: `0x${post.sig.slice(0, 64)}`, block: 1 })

    const key = post.vault + post.nonce
    if (!answered.has(key)) {
      // Asked only for a new key, so a repeat still gets its answer when the allowance is used up.
      if (postsOf(post.vault) >= settings.allowance) return refusal(429, 'allowance used up')
      // The promise goes in before it settles; a repeat that arrives meanwhile waits for the same
      // transaction.
      answered.set(key, submit(monad, post))
    }
    return Response.json(await answered.get(key))
  }
}

async function submit(monad: EvmChain, { items }: Post): Promise<object> {
  const { write, ask } = await monad.engine()
  const payloads = items.map(({ payload }) => `0x${Buffer.from(payload, 'base64').toString('hex')}`)
  const tx = await write('ZelvarMail', MAIL_CONTRACT, 'postMany', [
    items.map(({ bucket }) => bucket),
    payloads,
  ])
  const { blockNumber } = await ask<{ blockNumber: Hex }>('eth_getTransactionReceipt', [tx])
  return { tx, block: Number(blockNumber) }
}

function readPost(body: string): Post | undefined {
  const isItem = ({ bucket, payload }: Post['items'][number]) => {
    const size = Buffer.from(payload, 'base64').length
    return /^0x[0-9a-f]{64}$/.test(bucket) && size > 0 && size <= MAX_PAYLOAD
  }
  try {
    const post = JSON.parse(body) as Post & { v: unknown }
    const { v, vault, ts, nonce, sig, pow, items } = post
    const isWellFormed =
      v === 2 &&
      /^[0-9a-f]{64} [0-9a-f]{32} [0-9a-f]{128}$/.test(`${vault} ${nonce} ${sig}`) &&
      [ts, pow].every((number) => Number.isSafeInteger(number) && number >= 0) &&
      items.length > 0 &&
      items.length <= MAX_ITEMS &&
      items.every(isItem)
    return isWellFormed ? post : undefined
  } catch {
    // Broken JSON ends here, and so do missing or wrongly typed fields on which the checks above
    // throw.
    return undefined
  }
}

function signingMessage({ vault, ts, nonce, items }: Post): Buffer {
  const lines = items.map(({ bucket, payload }) => `\n${bucket}:${payload}`)
  // The counter `pow` isn't part of the text, so a client can search on for more work under the
  // same signature.
  return Buffer.from(`kovra/v2/post\n${DOMAIN}\n${vault}\n${ts}\n${nonce}${lines.join('')}`)
}

function isSigned({ vault, sig }: Post, message: Buffer): boolean {
  const jwk = { kty: 'OKP', crv: 'Ed25519', x: Buffer.from(vault, 'hex').toString('base64url') }
  return verify(null, message, createPublicKey({ key: jwk, format: 'jwk' }), Buffer.from(sig, 'hex'))
}

function workBits(message: Buffer, counter: number): number {
  const stamp = createHash('sha256')
    .update('kovra/v2/pow')
    .update(createHash('sha256').update(message).digest())
    .update(counter.toString(16).padStart(16, '0'), 'hex')
  // Counts leading zero bits in the first 32 bits only: 0x000fffff gives 12, and 32 is the most it
  // can report.
  return Math.clz32(stamp.digest().readUInt32BE())
}

const refusal = (status: number, error: string) => Response.json({ error }, { status })
