import { explorerPage, explorers } from './explorers.ts'
import { profile, service } from './profile.ts'

interface VaultNetwork {
  readonly isEnabled: boolean
  /** Esplora's REST interface. */
  readonly api: string
  /** Another one, which knows of payments that the first has missed. */
  readonly secondApi?: string
  readonly page: string
  /** Deposits stop when the vault holds this much, in satoshis. */
  readonly depositCapSats?: number
}

/** Between two requests of one client: public explorers count them. */
export const ESPLORA_SPACING_MS = profile === 'local' ? 0 : 250

export const pqBitcoin: Readonly<Record<'testnet4' | 'mainnet', VaultNetwork>> = {
  testnet4: {
    isEnabled: true,
    api: `${service('bitcoin-testnet4', 'https://mempool.space/testnet4')}/api`,
    page: explorerPage('bitcoin-testnet4', 'https://mempool.space/testnet4/tx/{id}'),
  },
  mainnet: {
    isEnabled: true,
    api: `${explorers.bitcoin.api}/api`,
    secondApi: `${explorers.bitcoin.secondApi}/api`,
    page: explorers.bitcoin.page,
  },
}
