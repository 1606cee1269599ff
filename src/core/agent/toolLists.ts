export const AGENT_TOOL_GROUP_TITLES = {
  know: 'Look things up (runs by itself, moves nothing)',
  trade: 'Trade',
  earn: 'Stake, lend and earn',
  move: 'Send, pay and receive',
  'cross-chain': 'Cross-chain and NEAR',
  automate: 'Alerts and rules',
  navigate: 'Open a screen',
} as const

export type AgentToolGroup = keyof typeof AGENT_TOOL_GROUP_TITLES

export const AGENT_PERPS_SIDES = ['long', 'short'] as const

export const AGENT_TRADE_SIDES = ['buy', 'sell'] as const

export const AGENT_SCREENS = [
  'terminal',
  'positions',
  'stocks',
  'liquidity',
  'uniswap_liquidity',
  'fixed_yield',
  'solana_yield',
  'more_lending',
  'confidential',
  'tavrisk',
  'cash_out',
  'add_funds',
  'launch_coin',
  'connect_app',
  'apps',
  'browser',
  'receipts',
  'orders',
  'alerts',
  'nfts',
  'settings',
] as const
