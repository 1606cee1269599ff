// What the agent's limit orders moved into the vault's own Kuru account. No other screen reaches that account.

import type { Hex } from '#lib/encoding/hex.ts'
import { KURU2_ACCOUNT_CORE, KURU2_MARKETS } from '#portfolio/kuru/core/kuru2Markets.ts'
import { readCode } from '#security/smartAccount/accountReads.ts'
import type { Call } from '#security/smartAccount/core/accountAbi.ts'
import { kuru2CancelCall, kuru2WithdrawCall } from '#trading/kuru/current/kuru2Calls.ts'
import { kuru2Holdings, rootAccountId, scanSlots } from '#trading/kuru/current/kuru2Reads.ts'

const accountOf = async (vault: Hex) => ((await readCode(KURU2_ACCOUNT_CORE)) ? rootAccountId(vault) : 0n)

export async function kuruCancelCalls(vault: Hex): Promise<Call[]> {
  const id = await accountOf(vault)
  if ((await kuru2Holdings(id)).every(({ reserved }) => reserved === 0n)) return []
  const orders = await Promise.all(KURU2_MARKETS.map((market) => scanSlots(market, id)))
  return KURU2_MARKETS.filter((_, at) => orders[at]?.length).map(({ address }) => ({
    ...kuru2CancelCall(address, id, 'all'),
    value: 0n,
  }))
}

export async function kuruWithdrawCalls(vault: Hex, main: Hex): Promise<Call[]> {
  const id = await accountOf(vault)
  return (await kuru2Holdings(id))
    .filter(({ free }) => free > 0n)
    .map(({ token, free }) => ({ ...kuru2WithdrawCall(id, token, free, main), value: 0n }))
}
