import { ESPLORA_SPACING_MS, pqBitcoin } from '#config/deployment/pqBitcoin.ts'
import type { PqbtcNetwork } from '#core/pq/bitcoin/vaultRecords.ts'

import { createEsploraClient, type EsploraClient } from './createEsploraClient.ts'

/** Those that a person can choose. */
export type PqbtcPublicNetwork = Exclude<PqbtcNetwork, 'regtest'>

/** In the order in which they are shown. */
export const PQBTC_NETWORKS: readonly { id: PqbtcPublicNetwork; enabled: boolean }[] = [
  { id: 'testnet4', enabled: pqBitcoin.testnet4.isEnabled },
  { id: 'mainnet', enabled: pqBitcoin.mainnet.isEnabled },
]

/** A client with a queue of its own: keep one for as long as a screen needs it. */
export function pqbtcDataSource(network: PqbtcPublicNetwork): EsploraClient {
  return createEsploraClient(pqBitcoin[network].api, undefined, { spacingMs: ESPLORA_SPACING_MS })
}

export function pqbtcExplorerTx(network: PqbtcPublicNetwork, txid: string): string {
  return pqBitcoin[network].page.replace('{id}', encodeURIComponent(txid))
}

/** Nothing where no cap is set. `vaultSats` counts everything in the vault, also what needs rescue. */
export function mainnetDepositCap(
  network: PqbtcPublicNetwork,
  vaultSats: number,
  cap = pqBitcoin.mainnet.depositCapSats,
): { capSats: number; over: boolean } | undefined {
  if (network !== 'mainnet' || cap === undefined) return undefined
  return { capSats: cap, over: Math.trunc(Math.max(0, vaultSats)) >= cap }
}
