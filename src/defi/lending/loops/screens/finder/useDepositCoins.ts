import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { readHeldCoin } from '#chains/evm/monadKeeps.ts'
import { spendableAfterReserve } from '#core/chains/gasReserve.ts'
import type { LoopSnapshot } from '#defi/lending/loops/core/LoopMarket.ts'
import { depositCoinOf, monCoin } from '#defi/lending/loops/core/loopAmount.ts'
import { toBaseUnits } from '#defi/lending/loops/core/plan/sizing.ts'
import { LOOP_POSITIONS } from '#defi/lending/loops/positions/useLoopPositions.ts'
import { gasReserveMon } from '#defi/lending/loops/send/LoopSequence.ts'
import type { LoopSigner } from '#defi/lending/loops/send/sendLoopCalls.ts'
import { lendChain } from '#defi/lending/markets/lendChain.ts'
import { tokenDecimals } from '#defi/tokenDecimals.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Hex } from '#lib/encoding/hex.ts'

export interface DepositCoin {
  readonly held: number
  /** What can go into a loop, as plain text: empty where that is nothing. */
  readonly most: string
}

/** By address; one that can't be read is absent. */
export type DepositCoins = Readonly<Record<string, DepositCoin>>

/** What the owner has of each coin that a market takes, now and as it was first read. Absent until then. */
export function useDepositCoins(
  { owner, pq }: LoopSigner,
  snapshot: LoopSnapshot | undefined,
): { readonly now: DepositCoins; readonly first: DepositCoins } | undefined {
  const isPq = pq !== undefined
  const taken = snapshot?.markets.map((market) => depositCoinOf(market, 0).address) ?? []
  const addresses = [...new Set([monCoin(0).address, ...taken])].toSorted()
  const { data: now } = useQuery({
    queryKey: [...LOOP_POSITIONS, 'coins', owner, addresses.join()],
    queryFn: () => readCoins(owner, addresses, isPq),
    enabled: snapshot !== undefined,
    refetchInterval: pollUnlessModal(20_000),
    // The form begins with what is there now.
    gcTime: 0,
    placeholderData: (last, query) => (query?.queryKey.at(-2) === owner ? last : undefined),
  })
  const [first, setFirst] = useState<{ owner: Hex; coins: DepositCoins }>()
  if (now && first?.owner !== owner) setFirst({ owner, coins: now })
  return useMemo(
    () => now && { now, first: { ...now, ...(first?.owner === owner && first.coins) } },
    [now, first, owner],
  )
}

async function readCoins(owner: Hex, addresses: readonly string[], isPq: boolean): Promise<DepositCoins> {
  const chain = lendChain()
  const gas = toBaseUnits(gasReserveMon(isPq), chain.gasToken.decimals)
  const reads = addresses.map(async (address) => {
    const isMon = address === 'native'
    const decimals = isMon ? chain.gasToken.decimals : await tokenDecimals(chain, address as Hex)
    const coin = await readHeldCoin(chain, owner, { address, decimals })
    // Cut to what a plan keeps of an amount.
    const most = amountText(spendableAfterReserve(coin, isMon ? gas : 0n), decimals, 6)
    return [address, { held: displayNumber(coin.raw, decimals), most: Number(most) > 0 ? most : '' }] as const
  })
  const known = await Promise.allSettled(reads)
  return Object.fromEntries(known.flatMap((read) => (read.status === 'fulfilled' ? [read.value] : [])))
}
