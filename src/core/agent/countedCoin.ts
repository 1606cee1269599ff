import type { AgentAction } from './agentAction.ts'

/** The coin that an action's amount counts, in capitals; empty where only the panel knows. */
export const countedCoin = (action: AgentAction): string => coinOf(action).trim().toUpperCase()

function coinOf({ tool, from, token, asset, pay, action, method, kind, chain }: AgentAction): string {
  switch (tool) {
    case 'hello_perps':
    case 'hl_perps':
    case 'earn':
    case 'pay':
      return 'USD'
    case 'pay_link':
      return token || 'AUSD'
    // Its `token` is what is bought.
    case 'buy_by_address':
      return pay || coinOfNetwork(chain)
    case 'near_stake':
      return action === 'unstake' && method !== 'validator' ? 'stNEAR' : 'NEAR'
    // They trade for one coin and watch another. A radar buys with its network's own.
    case 'watch':
      return kind === 'price' ? '' : coinOfNetwork(chain)
    case 'set_rule':
      return ''
    default:
      return from || token || asset || ''
  }
}

const coinOfNetwork = (chain?: string) => (chain === 'solana' ? 'SOL' : 'MON')
