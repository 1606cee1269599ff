import type { ChainDescriptor } from '#core/chains/chains.ts'
import { readU64 } from '#core/chains/solana/instructionData.ts'
import { serializeSignedSolanaTx } from '#core/chains/solana/serializeSignedSolanaTx.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { isRecord } from '#lib/isRecord.ts'

import { solanaRpc } from './solanaRpc.ts'

export interface SolanaSimulation {
  /** The node's own error value; nothing when the transaction would go through. */
  readonly err: unknown
  readonly logs: readonly string[]
  /** What the payer has afterwards. Missing when the node doesn't say. */
  readonly postLamports: number | undefined
  /** What each watched token account holds afterwards, as far as it can be read. */
  readonly postTokens: ReadonlyMap<string, bigint>
}

/** Lets a node try an unsigned message. */
export async function simulateSolanaMessage(
  chain: ChainDescriptor,
  message: Uint8Array,
  payer: string,
  watched: readonly string[] = [],
): Promise<SolanaSimulation> {
  const transaction = serializeSignedSolanaTx(message, new Uint8Array(64))
  const answer = (await solanaRpc(chain.rpcs, 'simulateTransaction', [
    transaction,
    {
      encoding: 'base64',
      sigVerify: false,
      replaceRecentBlockhash: true,
      maxSupportedTransactionVersion: 0,
      accounts: { addresses: [payer, ...watched], encoding: 'base64' },
    },
  ])) as { value?: { err?: unknown; logs?: unknown; accounts?: unknown } } | null
  const value = answer?.value
  // An answer without a verdict must not read as "would go through".
  if (!isRecord(value)) throw new Error('Solana RPC gave no simulation')
  const accounts = (Array.isArray(value.accounts) ? value.accounts : []) as (AccountAfter | null)[]
  const lamports = accounts[0]?.lamports
  const tokens = watched.flatMap((address, at) => {
    const amount = tokenAmountOf(accounts[at + 1])
    return amount === undefined ? [] : [[address, amount] as const]
  })
  return {
    err: value.err ?? undefined,
    logs: Array.isArray(value.logs) ? value.logs.filter((line) => typeof line === 'string') : [],
    postLamports: typeof lamports === 'number' ? lamports : undefined,
    postTokens: new Map(tokens),
  }
}

/** Why the network would refuse the message. Nothing too when no node can try it. */
export async function simulationFault(
  chain: ChainDescriptor,
  message: Uint8Array,
  payer: string,
): Promise<Error | undefined> {
  const tried = await simulateSolanaMessage(chain, message, payer).catch(() => undefined)
  if (!tried?.err) return undefined
  const said = [JSON.stringify(tried.err), ...tried.logs].join('\n')
  return new Error(`Transaction simulation failed: ${said}`)
}

interface AccountAfter {
  lamports?: unknown
  data?: unknown
}

const AMOUNT_AT = 64

function tokenAmountOf(account: AccountAfter | null | undefined): bigint | undefined {
  try {
    const data = Array.isArray(account?.data) ? base64ToBytes(String(account.data[0])) : new Uint8Array()
    return data.length < AMOUNT_AT + 8 ? undefined : readU64(data, AMOUNT_AT)
  } catch {
    return undefined
  }
}
