export interface Network {
  id: string
  chainId: number
  name: string
  symbol: string
  /** What a quiet block asks for one unit of gas, in wei. */
  baseFee: bigint
}

const ETH = 'ETH'
const row = (id: string, chainId: number, name: string, symbol: string, baseFee = 50_000_000n): Network => ({
  id,
  chainId,
  name,
  symbol,
  baseFee,
})

/** The EVM networks that the world can be asked for. Each has a coin with 18 decimals. */
export const NETWORKS: readonly Network[] = [
  row('monad', 143, 'Monad', 'MON', 100_000_000_000n),
  row('ethereum', 1, 'Ethereum', ETH, 1_000_000_000n),
  row('robinhood', 4663, 'Robinhood Chain', ETH),
  row('stable', 988, 'Stable', 'USDT0'),
  row('base', 8453, 'Base', ETH),
  row('arbitrum', 42161, 'Arbitrum One', ETH),
  row('optimism', 10, 'OP Mainnet', ETH),
  row('bnb', 56, 'BNB Chain', 'BNB'),
  row('polygon', 137, 'Polygon', 'POL'),
  row('avalanche', 43114, 'Avalanche', 'AVAX'),
  row('berachain', 80094, 'Berachain', 'BERA'),
  row('sonic', 146, 'Sonic', 'S'),
  row('hyperevm', 999, 'HyperEVM', 'HYPE'),
  row('unichain', 130, 'Unichain', ETH),
  row('linea', 59144, 'Linea', ETH),
  row('scroll', 534352, 'Scroll', ETH),
  row('blast', 81457, 'Blast', ETH),
  row('mantle', 5000, 'Mantle', 'MNT'),
  row('mode', 34443, 'Mode', ETH),
  row('gnosis', 100, 'Gnosis', 'xDAI'),
  row('celo', 42220, 'Celo', 'CELO'),
  row('sei', 1329, 'Sei', 'SEI'),
  row('opbnb', 204, 'opBNB', 'BNB'),
  row('cronos', 25, 'Cronos', 'CRO'),
  row('worldchain', 480, 'World Chain', ETH),
  row('plume', 98866, 'Plume', 'PLUME'),
  row('hedera', 295, 'Hedera', 'HBAR'),
  row('lens', 232, 'Lens Chain', 'GHO'),
  row('arc', 5042, 'Arc', 'USDC'),
  row('arc-testnet', 5042002, 'Arc Testnet', 'USDC'),
  row('dogeos-testnet', 6281971, 'DogeOS Chikyū Testnet', 'DOGE'),
  // In no wallet's own list, so that adding a network can be tried.
  row('anvil', 31337, 'Anvil', ETH),
]
