// What the agent's limit orders moved into the vault's own Kuru account. No other screen reaches that account.

import { agreed } from '#chains/agreed.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { monad } from '#chains/evm/monad.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pollUntil } from '#lib/poll.ts'
import { KURU2_ACCOUNT_CORE, KURU2_MARKETS } from '#portfolio/kuru/core/kuru2Markets.ts'
import { readCode } from '#security/smartAccount/accountReads.ts'
import type { Call } from '#security/smartAccount/core/accountAbi.ts'
import { kuru2CancelCall, kuru2WithdrawCall } from '#trading/kuru/current/kuru2Calls.ts'
import { kuru2Holdings, rootAccountId, scanSlots } from '#trading/kuru/current/kuru2Reads.ts'

/** Time for a node that lags behind the cancel. */
const LAG = { everyMs: 500, timeoutMs: 5000 }

const readAccount = async (vault: Hex, client?: EvmClient) =>
  (await readCode(KURU2_ACCOUNT_CORE, client)) ? rootAccountId(vault, client) : 0n

/** A single node doesn't get to say that there is none: the money would stay behind, out of sight. */
async function accountOf(vault: Hex): Promise<bigint> {
  const told = await readAccount(vault)
  if (told > 0n) return told
  return agreed(monad(), (one) => readAccount(vault, evmClient(one)), { alone: true })
}

export async function kuruCancelCalls(vault: Hex): Promise<Call[]> {
  const id = await accountOf(vault)
  if ((await kuru2Holdings(id)).every(({ reserved }) => reserved === 0n)) return []
  const orders = await Promise.all(KURU2_MARKETS.map((market) => scanSlots(market, id)))
  return KURU2_MARKETS.filter((_, at) => orders[at]?.length).map(({ address }) => ({
    ...kuru2CancelCall(address, id, 'all'),
    value: 0n,
  }))
}

/** To be called after the orders were cancelled, which frees their funds. */
export async function kuruWithdrawCalls(vault: Hex, main: Hex): Promise<Call[]> {
  const id = await accountOf(vault)
  const whenFree = async () => {
    const held = await kuru2Holdings(id)
    return held.every(({ reserved }) => reserved === 0n) ? held : undefined
  }
  return ((await pollUntil(whenFree, LAG)) ?? (await kuru2Holdings(id)))
    .filter(({ free }) => free > 0n)
    .map(({ token, free }) => ({ ...kuru2WithdrawCall(id, token, free, main), value: 0n }))
}
