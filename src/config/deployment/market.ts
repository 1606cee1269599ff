import { profile, service } from './profile.ts'

/** Who says what tokens cost and what an address holds. */
export const market = {
  dexScreener: service('dexscreener', 'https://api.dexscreener.com'),
  geckoTerminal: service('geckoterminal', 'https://api.geckoterminal.com'),
  coinGecko: service('coingecko', 'https://api.coingecko.com'),
  /** The pools in which Monad's launchpad tokens trade, all against wrapped MON. The public ones aren't confirmed yet. */
  monadPools: { factory: '', quote: '0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A' },
  /** ZELVAR's own token on Monad. It has no published address yet, so the public app doesn't list it. */
  zelvarToken: profile === 'local' ? '0x5A454c5641520000000000000000000000000001' : '',
}
