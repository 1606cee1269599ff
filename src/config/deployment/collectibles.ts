import { service } from './profile.ts'

/** Where NFTs and their pictures come from. The two gateways are the widely known public ones, unconfirmed. */
export const collectibles = {
  /**
   * A Blockscout for the networks whose own explorer is of another kind and has no list of NFTs. No public one is known:
   * while a value is empty, the gallery says that it can't list that network.
   */
  blockscouts: {
    monad: service('blockscout/monad', ''),
    stable: service('blockscout/stable', ''),
  } as Readonly<Record<string, string>>,
  ordiscanApi: service('ordiscan', 'https://api.ordiscan.com'),
  ordinalsContent: service('ordiscan', 'https://ordiscan.com'),
  ipfsGateway: service('ipfs', 'https://ipfs.io'),
  arweaveGateway: service('arweave', 'https://arweave.net'),
}
