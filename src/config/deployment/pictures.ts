import { service } from './profile.ts'

/** Stores of coin pictures. An empty value leaves a store out. */
export const pictures = {
  /** The "blockchains" folder of the Trust Wallet asset repository. */
  trustWallet: service('images', 'https://raw.githubusercontent.com/trustwallet/assets/master/blockchains'),
  dexScreener: service('images', 'https://dd.dexscreener.com'),
  coinCap: service('images', 'https://assets.coincap.io'),
}
