import { activeChain } from '#chains/activeChain.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import { WSOL_MINT } from '#core/chains/solana/programIds.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { serviceFetch } from '#lib/http/serviceFetch.ts'

import { type TokenAccount, tokenAccountOf } from './core/instructions.ts'

const BATCH = 100
/** What the pipeline waits for, so that a read after an action shows it. */
export const CONFIRMED = { commitment: 'confirmed' }

export const askSolana = (method: string, ...params: unknown[]) =>
  solanaRpc(activeChain('solana').rpcs, method, params)

/** Each account's data, in order; nothing for one that doesn't exist. */
export async function readAccounts(addresses: readonly string[]): Promise<(Uint8Array | undefined)[]> {
  const found: (Uint8Array | undefined)[] = []
  for (let at = 0; at < addresses.length; at += BATCH) {
    const batch = addresses.slice(at, at + BATCH)
    const accounts = asList(
      asRecord(await askSolana('getMultipleAccounts', batch, { ...CONFIRMED, encoding: 'base64' }))['value'],
    )
    if (accounts.length !== batch.length) throw new TypeError('Solana RPC gave no accounts')
    found.push(
      ...accounts.map((one) =>
        one === null ? undefined : base64ToBytes(asText(asList(asRecord(one)['data'])[0])),
      ),
    )
  }
  return found
}

/** Lamports alone, which anybody can send to an address, make no account of a program. */
export const accountExists = async (address: string): Promise<boolean> =>
  Boolean((await readAccounts([address]))[0]?.length)

export async function readTokenAccount(owner: string, mint: string, tokenProgram?: string) {
  const account = tokenAccountOf(owner, mint, tokenProgram)
  return { ...account, exists: await accountExists(account.ata) }
}

export async function readLamports(address: string, options: object = CONFIRMED): Promise<bigint> {
  return requiredUnits(asRecord(await askSolana('getBalance', address, options))['value'], 'Solana')
}

/** Nodes answer for a missing account with an error, so every failure counts as 0. */
export async function readTokenBalance({ ata }: TokenAccount): Promise<bigint> {
  const answer = await askSolana('getTokenAccountBalance', ata, CONFIRMED).catch(() => undefined)
  return asUnits(asRecord(asRecord(answer)['value'])['amount']) ?? 0n
}

/** What a deposit can draw from: plain SOL stands for the wrapped mint. */
export const readWalletRaw = (owner: string, mint: string, tokenProgram?: string): Promise<bigint> =>
  mint === WSOL_MINT ? readLamports(owner) : readTokenBalance(tokenAccountOf(owner, mint, tokenProgram))

/** For services that only add figures. Never throws. */
export const fetchJsonQuiet = (url: string): Promise<unknown> =>
  fetchJson(url, { fetch: serviceFetch.market, timeoutMs: 8000 }).catch(() => undefined)
