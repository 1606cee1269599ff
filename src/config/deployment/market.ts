import { monadTokens } from './monadTokens.ts'
import { build, profile, service } from './profile.ts'

export const market = {
  dexScreener: service('dexscreener', 'https://api.dexscreener.com'),
  geckoTerminal: service('geckoterminal', 'https://api.geckoterminal.com'),
  coinGecko: service('coingecko', 'https://api.coingecko.com'),
  jupiterData: service('jupiter-data', 'https://api.jup.ag'),
  /** The market terminal's pool-data service. Without one the terminal asks GeckoTerminal itself. */
  poolData: service('pools', build.VITE_POOL_DATA_URL ?? ''),
  /** All against wrapped MON. */
  monadPools: {
    factory: '0xA25b13127e63ddae6d0b35570FF3D39dBD621001',
    quote: monadTokens.WMON,
  },
  /** No published address yet, so the public app doesn't list it. */
  zelvarToken: profile === 'local' ? '0x5A454c5641520000000000000000000000000001' : '',
}
