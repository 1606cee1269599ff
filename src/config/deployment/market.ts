import { profile, service } from './profile.ts'

/** Who says what tokens cost and what an address holds. */
export const market = {
  dexScreener: service('dexscreener', 'https://api.dexscreener.com'),
  geckoTerminal: service('geckoterminal', 'https://api.geckoterminal.com'),
  coinGecko: service('coingecko', 'https://api.coingecko.com'),
  /** ZELVAR's own token on Monad. It has no published address yet, so the public app doesn't list it. */
  zelvarToken: profile === 'local' ? '0x5a454c5641520000000000000000000000000001' : '',
}
