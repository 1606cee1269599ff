import {
  parseEther,
  parseTransaction,
  recoverTransactionAddress,
  type Hex,
  type TransactionSerialized,
} from 'viem'

import type { Engine } from './engine.ts'

const RESERVE = parseEther('10')
/** In blocks, and how long the real network takes for them: the engine makes one only for a transaction. */
const RECENT = { blocks: 3n, ms: 1_200 }
const REVERTS = '0x5f5ffd'

interface Changed {
  balance?: Hex
  code?: Hex
}
const lastSent = new WeakMap<Engine, Map<string, { atMs: number; block: bigint }>>()

/**
 * On Monad a transaction is reverted that leaves an account with less than 10 MON and less than it had, the fee aside. A plain
 * account may empty itself, unless another transaction of it is in the last blocks. The engine has no such rule, so the
 * target's code is made to revert for a moment.
 */
export async function sendOnMonad(engine: Engine, raw: Hex, send: () => Promise<unknown>): Promise<unknown> {
  const serializedTransaction = raw as TransactionSerialized
  const from = (await recoverTransactionAddress({ serializedTransaction }).catch(() => '')).toLowerCase()
  const sent = lastSent.get(engine) ?? new Map<string, { atMs: number; block: bigint }>()
  lastSent.set(engine, sent)
  const block = BigInt(await engine.ask<Hex>('eth_blockNumber'))
  const last = sent.get(from)
  const isRecent =
    last !== undefined && Date.now() - last.atMs < RECENT.ms && block - last.block <= RECENT.blocks
  const { to, value = 0n, data = '0x' } = from ? parseTransaction(serializedTransaction) : {}
  if (!to || !(await dips(engine, { from, to, value: `0x${value.toString(16)}`, data }, isRecent))) {
    const answer = await send()
    sent.set(from, { atMs: Date.now(), block })
    return answer
  }
  const code = await engine.ask('eth_getCode', [to, 'latest'])
  await engine.ask('anvil_setCode', [to, REVERTS])
  try {
    return await send()
  } finally {
    sent.set(from, { atMs: Date.now(), block })
    await engine.ask('anvil_setCode', [to, code])
  }
}

async function dips(
  engine: Engine,
  call: { from: string; to: string; value: Hex; data: Hex },
  isRecent: boolean,
): Promise<boolean> {
  const settings = { tracer: 'prestateTracer', tracerConfig: { diffMode: true } }
  const { pre, post } = await engine
    .ask<{ pre: Record<string, Changed>; post: Record<string, Changed> }>('debug_traceCall', [
      call,
      'latest',
      settings,
    ])
    .catch(() => ({ pre: {}, post: {} }) as never)
  return Object.entries(pre).some(([account, before]) => {
    const after = post[account]?.balance
    if (!before.balance || !after) return false
    const runsCode = before.code?.startsWith('0xef0100') ?? false
    const isHeld = runsCode || (isRecent && account === call.from)
    const least = BigInt(before.balance) < RESERVE ? BigInt(before.balance) : RESERVE
    return isHeld && BigInt(after) < least
  })
}
