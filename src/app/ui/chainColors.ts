const CHAIN_COLORS: Readonly<Record<string, string>> = {
  monad: '#836ef9',
  ethereum: '#627eea',
  solana: '#14f195',
  robinhood: '#00c805',
  stable: '#2d6cff',
  base: '#0052ff',
  arbitrum: '#28a0f0',
  optimism: '#ff0420',
  bnb: '#f0b90b',
  polygon: '#8247e5',
  avalanche: '#e84142',
  ton: '#0098ea',
  'dogeos-testnet': '#c2a633',
  arc: '#4b6ef5',
  'arc-testnet': '#4b6ef5',
  berachain: '#f47245',
  sonic: '#fe9a4d',
  hyperevm: '#5ad6b8',
  unichain: '#ff007a',
  linea: '#61dfff',
  scroll: '#c8a06a',
  blast: '#fcfc05',
  mantle: '#65b3ae',
  mode: '#dffe00',
  gnosis: '#3e6957',
  celo: '#fbcc5c',
  sei: '#d0453b',
  opbnb: '#f0b90b',
  cronos: '#0e3fa3',
  worldchain: '#4b4b4b',
  plume: '#ff5c39',
}

/** The colour by which people know a network; grey for one that has none. */
export function chainColor(chainId: string | undefined): string {
  return (chainId && CHAIN_COLORS[chainId]) || '#6b6b7b'
}
