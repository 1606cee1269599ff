import type { Destination } from '#app/navigation/PanelArgs.ts'
import type { AGENT_SCREENS } from '#core/agent/toolLists.ts'

const SCREENS: Record<(typeof AGENT_SCREENS)[number], Destination> = {
  terminal: { view: 'discover' },
  positions: { view: 'positions' },
  stocks: { view: 'discover', args: { initialView: 'stocks' } },
  liquidity: { view: 'lfjlp' },
  uniswap_liquidity: { view: 'univ4lp' },
  fixed_yield: { view: 'pendle' },
  solana_yield: { view: 'solyield' },
  more_lending: { view: 'lend2' },
  confidential: { view: 'confidential' },
  tavrisk: { view: 'tavrisk' },
  cash_out: { view: 'cashout' },
  add_funds: { view: 'buycard' },
  launch_coin: { view: 'launch' },
  connect_app: { view: 'connect' },
  apps: { view: 'monadapps' },
  browser: { view: 'browser' },
  receipts: { view: 'receipts' },
  orders: { view: 'orders' },
  alerts: { view: 'limits' },
  nfts: { view: 'nfts' },
  settings: { view: 'settings' },
}

/** Where the tool `open` leads. */
export const agentScreen = (screen = ''): Destination | undefined =>
  Object.entries(SCREENS).find(([name]) => name === screen)?.[1]
