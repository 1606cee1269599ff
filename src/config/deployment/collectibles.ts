import { service } from './profile.ts'

/** The two gateways are the widely known public ones, unconfirmed. */
export const collectibles = {
  /**
   * For networks whose own explorer has no list of NFTs. No public one is known: while a value is empty, the gallery
   * says that it can't list that network.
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
