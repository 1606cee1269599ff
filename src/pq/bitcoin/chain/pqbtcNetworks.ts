import { ESPLORA_SPACING_MS, pqBitcoin } from '#config/deployment/pqBitcoin.ts'
import type { PqbtcNetwork } from '#core/pq/bitcoin/vaultRecords.ts'
import { explorerLink } from '#core/chains/explorerLink.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { createEsploraClient, type EsploraClient } from './createEsploraClient.ts'

export type PqbtcPublicNetwork = Exclude<PqbtcNetwork, 'regtest'>

export const PQBTC_NETWORKS: readonly { id: PqbtcPublicNetwork; enabled: boolean }[] = [
  { id: 'testnet4', enabled: pqBitcoin.testnet4.isEnabled },
  { id: 'mainnet', enabled: pqBitcoin.mainnet.isEnabled },
]

/** In sat/vB. */
const TEST_FEE_RATE = 2

/** A client with a queue of its own: keep one for as long as a screen needs it. */
export function pqbtcDataSource(network: PqbtcPublicNetwork): EsploraClient {
  const { api, secondApi } = pqBitcoin[network]
  const client = createEsploraClient(api, undefined, { spacingMs: ESPLORA_SPACING_MS })
  if (secondApi !== undefined) return withSecondHistory(client, secondApi)
  // A test network is often too quiet for an estimate, and its coins are worth nothing.
  return { ...client, feeRate: () => client.feeRate().catch(() => TEST_FEE_RATE) }
}

const SECOND_MS = 8000
const REST_MS = 60_000

/** A second deposit to an address is lost, so where one explorer knows of none, another is asked as well. */
function withSecondHistory(client: EsploraClient, api: string): EsploraClient {
  const second = createEsploraClient(api, undefined, { spacingMs: ESPLORA_SPACING_MS, retries: 0 })
  let restsUntilMs = 0
  return {
    ...client,
    // A transaction that only the second explorer lists would otherwise end the whole scan.
    txHex: (txid) => client.txHex(txid).catch(() => second.txHex(txid)),
    feeRate: () => client.feeRate().catch(() => second.feeRate()),
    addressTxs: async (address) => {
      const txs = await client.addressTxs(address)
      if (txs.length > 0 || Date.now() < restsUntilMs) return txs
      const others = await withTimeout(second.addressTxs(address), SECOND_MS)
      if (!others) restsUntilMs = Date.now() + REST_MS
      return others ?? txs
    },
  }
}

export function pqbtcExplorerTx(network: PqbtcPublicNetwork, txid: string): string {
  return explorerLink(pqBitcoin[network].page, txid)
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
