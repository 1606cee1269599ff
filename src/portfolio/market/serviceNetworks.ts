import { networkFacts } from '#config/deployment/networks.ts'

/** A network without a name here gets no data from DexScreener. */
export const DEXSCREENER_SLUGS: Readonly<Record<string, string>> = {
  ...networkFacts(({ names }) => names?.dexScreener),
  near: 'near',
}

export const CHAIN_FROM_DEXSCREENER_SLUG: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(DEXSCREENER_SLUGS).map(([chainId, slug]) => [slug, chainId]),
)

/** What GeckoTerminal calls our networks. */
export const GECKOTERMINAL_NETWORKS = networkFacts(({ names }) => names?.gecko)
