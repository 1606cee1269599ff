import { activeChain } from '#chains/activeChain.ts'
import { evmClientOver } from '#chains/evm/evmClient.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

/** For stocks on Monad that the feeds left unpriced. Kuru's client is loaded only then. */
export async function kuruPrices(
  addresses: readonly string[],
  fetch: Fetch,
): Promise<Map<string, number | undefined> | undefined> {
  if (addresses.length === 0) return undefined
  const kuru = await import('#portfolio/kuru/kuru2PriceUsd.ts').catch(() => undefined)
  const client = evmClientOver(activeChain('monad'), fetch)
  const priced = addresses.map(
    async (address) => [address, await kuru?.kuru2PriceUsd(address, client)] as const,
  )
  return new Map(await Promise.all(priced))
}
