import { appOrigin, build, profile } from './profile.ts'

type Address = `0x${string}`

/** While an address is empty, nothing is signed for it. */
const localOnly = (address: Address): Address | '' => (profile === 'local' ? address : '')

export const INSCRIPTION_ADDRESS = localOnly('0x7a656c7661722d736f6369616c00000000000001')
export const EDITIONS_ADDRESS = localOnly('0x7a656c7661722d736f6369616c00000000000002')
export const GLISK_MARKET_ADDRESS = localOnly('0x7a656c7661722d736f6369616c00000000000003')
export const GLISK_QUOTER_ADDRESS = localOnly('0x7a656c7661722d736f6369616c00000000000005')

/** On Lens Chain: the wallet's own app, and Lens's global feed, graph and namespace. */
export const lensContracts = {
  app: localOnly('0x7a656c7661722d736f6369616c00000000000006'),
  feed: '0xcB5E109FFC0E15565082d78E68dDDf2573703580',
  graph: '0x433025d9718302E7B2e1853D712d96F00764513F',
  namespace: '0x1aA55B9042f08f45825dC4b651B64c9F98Af4615',
} as const

export const LOCAL_HOSTS: readonly string[] = ['localhost', '127.0.0.1']

/** The hosts that a persona signs in to Lens for. Lens names the site that asked, which is this app. */
export const LENS_SIGN_IN_HOSTS: readonly string[] = [appOrigin.replace(/^.*\/\/|:\d+$/g, ''), ...LOCAL_HOSTS]

export const reportMailbox = build.VITE_REPORT_MAILBOX || `abuse@${new URL(appOrigin).hostname}`
