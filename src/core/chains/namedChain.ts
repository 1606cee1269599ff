import { type ChainDescriptor, CHAINS, chainById } from './chains.ts'

const SHORT_NAMES = new Map([
  ['mon', 'monad'],
  ['eth', 'ethereum'],
  ['sol', 'solana'],
  ['arb', 'arbitrum'],
  ['op', 'optimism'],
  ['bsc', 'bnb'],
  ['bnbsmart', 'bnb'],
  ['binance', 'bnb'],
  ['binancesmart', 'bnb'],
  ['matic', 'polygon'],
  ['avax', 'avalanche'],
])

const plain = (text: string) => text.toLowerCase().replace(/[^a-z0-9]/g, '')

/** By its id, name or short name, as a person or an agent writes it: "BSC", "Base network". */
export function namedChain(text = ''): ChainDescriptor | undefined {
  const wanted = plain(text)
  const bare = wanted.replace(/(?:chain|network|mainnet)$/, '')
  const named = CHAINS.find(({ id, name }) =>
    [wanted, bare].some((one) => one === plain(id) || one === plain(name)),
  )
  return named ?? chainById(SHORT_NAMES.get(bare) ?? '')
}
