import { getStarknetPrices } from '#chains/starknet/getStarknetPrices.ts'
import { getStarknetBalances, type StarknetBalance } from '#chains/starknet/starknetReads.ts'
import { isStrk, isVerifiedStarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'

import { starknetTokenList } from './starknetTokenList.ts'

/** Well inside the time limit of the whole source, so that a silent price service doesn't cost the balances. */
const PRICES_MS = 5000

/** Null when the balances could not be read. */
export async function starknetHoldingRows(address: string, fetch?: Fetch): Promise<ExternalHolding[] | null> {
  const balances = await getStarknetBalances(address, starknetTokenList(address), fetch).catch(() => null)
  if (!balances) return null
  const held = balances.filter(({ token, raw }) => raw > 0n || isStrk(token.address))
  const addresses = held.map(({ token }) => token.address)
  const prices = await withTimeout(getStarknetPrices(addresses, fetch), PRICES_MS)
  return held.map((balance) => rowOf(balance, prices?.get(balance.token.address)))
}

/** Anybody can give a token a price and a logo: only a verified one gets them. */
function rowOf({ token, raw, amount }: StarknetBalance, price: number | undefined): ExternalHolding {
  const { address, symbol, decimals, logo } = token
  const isVerified = isVerifiedStarknetToken(token)
  return {
    symbol,
    name: isStrk(address) ? 'Starknet' : `${token.name} · Starknet${isVerified ? '' : ' · unverified'}`,
    amount,
    raw,
    usd: isVerified && price !== undefined ? amount * price : null,
    change24h: null,
    starknetToken: { address, decimals },
    src: 'starknet-tokens',
    ...(isVerified && logo && { iconUrl: logo }),
  }
}
