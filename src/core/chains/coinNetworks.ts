import { chainNodes } from '#config/deployment/chainNodes.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { quantus } from '#config/deployment/quantus.ts'
import { starknet } from '#config/deployment/starknet.ts'

import { COSMOS_CHAINS } from './cosmos/cosmosChains.ts'

/** A network beside the EVM's and Solana, as lists name it. */
export interface CoinNetwork {
  readonly name: string
  /** The page of a transaction; its id takes the place of `{id}`. */
  readonly page: string
}

const NETWORKS: Readonly<Record<string, CoinNetwork>> = {
  bitcoin: { name: 'Bitcoin', page: explorers.bitcoin.page },
  litecoin: { name: 'Litecoin', page: chainNodes.blockchairPage('litecoin', 'litecoin') },
  dogecoin: { name: 'Dogecoin', page: chainNodes.blockchairPage('dogecoin', 'dogecoin') },
  bitcoincash: { name: 'Bitcoin Cash', page: chainNodes.blockchairPage('bitcoincash', 'bitcoin-cash') },
  zcash: { name: 'Zcash', page: chainNodes.blockchairPage('zcash', 'zcash') },
  monero: { name: 'Monero', page: explorers.monero.page },
  xrp: { name: 'XRP Ledger', page: explorers.xrp.page },
  stellar: { name: 'Stellar', page: explorers.stellar.page },
  tron: { name: 'Tron', page: explorers.tron.page },
  ton: { name: 'The Open Network', page: explorers.ton.page },
  aptos: { name: 'Aptos', page: explorers.aptos.page },
  near: { name: 'NEAR', page: explorers.near.page },
  sui: { name: 'Sui', page: chainNodes.suiPage },
  algorand: { name: 'Algorand', page: `${chainNodes.algorand.explorer}/tx/{id}` },
  quantus: { name: 'Quantus', page: quantus.page },
  starknet: { name: 'Starknet', page: `${starknet.explorer}/tx/{id}` },
}

export function coinNetwork(id: string): CoinNetwork | undefined {
  const cosmos = COSMOS_CHAINS.find((one) => one.id === id)
  if (!cosmos) return NETWORKS[id]
  return { name: cosmos.name, page: chainNodes.mintscanPage(id, id === 'cosmoshub' ? 'cosmos' : id) }
}

/** For lists that were stored with names. */
export const coinNetworkNamed = (name: string): string | undefined =>
  Object.keys(NETWORKS).find((id) => NETWORKS[id]?.name === name) ??
  COSMOS_CHAINS.find((one) => one.name === name)?.id
