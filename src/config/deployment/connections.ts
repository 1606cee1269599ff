import { appOrigin, build, profile, service } from './profile.ts'

const isLocal = profile === 'local'

/** Without a project id, WalletConnect says that it is unavailable. */
export const WALLETCONNECT_PROJECT_ID = build.VITE_WALLETCONNECT_PROJECT_ID || (isLocal ? 'local' : '')

export const walletConnect = {
  relayUrl: service('wc-relay', 'https://relay.walletconnect.org').replace(/^http/, 'ws'),
  /** Only the local profile has one: the kit knows its own Verify hosts. */
  verifyUrl: isLocal ? `${appOrigin}/x/wc-verify` : undefined,
  metadata: {
    name: 'ZELVAR',
    description: 'Money with nobody in between.',
    url: appOrigin,
    icons: [`${appOrigin}/icons/app-512.png`],
    redirect: { native: 'zelvar://', universal: `${appOrigin}/wc` },
  },
}

/** The in-app browser's search page; it takes the parameter `q`. */
export const WEB_SEARCH = 'https://duckduckgo.com/'

export const FEATURED_SITES = [
  { name: 'Uniswap', url: 'https://app.uniswap.org', note: 'browser.note.uniswap' },
  { name: 'Jupiter', url: 'https://jup.ag', note: 'browser.note.jupiter' },
  { name: 'LFJ', url: 'https://lfj.gg', note: 'browser.note.lfj' },
  { name: 'nad.fun', url: 'https://nad.fun', note: 'browser.note.nadfun' },
  { name: 'DexScreener', url: 'https://dexscreener.com', note: 'browser.note.dexscreener' },
] as const
