import { getTransactionCount } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import { chainsKeys } from '#config/storageKeys/chains.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { evmClient } from './evmClient.ts'

/**
 * Several machines answer under one address, and some of them are a moment behind; others never count what still waits.
 * For this long the wallet believes its own last transaction more than the node.
 */
const LAG_MS = 15_000

/**
 * The number that the account's next transaction takes. Callers hold the account's lock until theirs is sent, or two
 * payments get the same number and one of them replaces the other.
 */
export async function nextNonce(chain: ChainDescriptor, from: Hex): Promise<number> {
  const [counted, sent] = await Promise.all([
    getTransactionCount(evmClient(chain), { address: from, blockTag: 'pending' }),
    lastSent(chain, from),
  ])
  return Math.max(counted, sent === undefined ? 0 : sent + 1)
}

/** The number of the account's last transaction, when a node may not know of it yet. */
export async function lastSent(chain: ChainDescriptor, from: Hex): Promise<number | undefined> {
  const all = await kvStore.get(chainsKeys.lastSentEvm).catch(() => undefined)
  return recent(all).find(([key]) => key === keyOf(chain, from))?.[1].nonce
}

export async function rememberSent(chain: ChainDescriptor, from: Hex, nonce: number): Promise<void> {
  const key = keyOf(chain, from)
  await kvStore.update(chainsKeys.lastSentEvm, (all) => {
    const others = Object.fromEntries(recent(all))
    return { ...others, [key]: { nonce: Math.max(nonce, others[key]?.nonce ?? 0), at: Date.now() } }
  })
}

interface Sent {
  nonce: number
  at: number
}

function recent(all: unknown): [key: string, sent: Sent][] {
  const entries = Object.entries((isRecord(all) ? all : {}) as Record<string, Partial<Sent> | null>)
  return entries.filter(
    (entry): entry is [string, Sent] =>
      typeof entry[1]?.nonce === 'number' && Math.abs(Date.now() - (entry[1].at ?? 0)) < LAG_MS,
  )
}

function keyOf(chain: ChainDescriptor, from: Hex): string {
  return `${chain.chainId}:${from.toLowerCase()}`
}
