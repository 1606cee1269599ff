import { appOrigin, profile, service } from './profile.ts'

/** `{id}` stands for the transaction's id. */
export function explorerPage(chain: string, publicAddress: string): string {
  return profile === 'local' ? `${appOrigin}/x/explorer/${chain}/tx/{id}` : publicAddress
}

/** Who tells what happened to an address, where that isn't the explorer of an EVM network itself. */
export const explorers = {
  routescan: service('routescan', 'https://api.routescan.io'),
  bitcoin: {
    api: service('bitcoin', 'https://blockstream.info'),
    /** Asked whether an address was ever paid, and whether the first one tells the truth. It also gets what that doesn’t take. */
    secondApi: service('bitcoin-2', 'https://mempool.space'),
    page: explorerPage('bitcoin', 'https://blockstream.info/tx/{id}'),
  },
  xrp: {
    api: service('xrp', 'https://xrplcluster.com'),
    page: explorerPage('xrp', 'https://livenet.xrpl.org/transactions/{id}'),
  },
  stellar: {
    api: service('stellar', 'https://horizon.stellar.org'),
    page: explorerPage('stellar', 'https://stellar.expert/explorer/public/tx/{id}'),
  },
  tron: {
    api: service('tron', 'https://api.trongrid.io'),
    page: explorerPage('tron', 'https://tronscan.org/#/transaction/{id}'),
  },
  ton: {
    api: service('ton', 'https://toncenter.com'),
    page: explorerPage('ton', 'https://tonviewer.com/transaction/{id}'),
  },
  aptos: {
    api: service('aptos', 'https://fullnode.mainnet.aptoslabs.com'),
    page: explorerPage('aptos', 'https://explorer.aptoslabs.com/txn/{id}?network=mainnet'),
  },
  monero: { page: explorerPage('monero', 'https://xmrchain.net/tx/{id}') },
  near: {
    api: service('nearblocks', 'https://api.nearblocks.io'),
    page: explorerPage('near', 'https://nearblocks.io/txns/{id}'),
  },
}
