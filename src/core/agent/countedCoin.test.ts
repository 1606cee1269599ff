/*
 * Table test of the coin whose units an action's amount is in, one row for each way of choosing
 * it.
 */
import { expect, test } from 'vitest'

import type { AgentAction } from './agentAction.ts'
import { countedCoin } from './countedCoin.ts'

// The `pay` row names ETH yet counts dollars. `constructor`, which plain objects inherit, must
// fall through to the empty text.
test.each<[AgentAction, string]>([
  [{ tool: 'swap', from: 'wmon', to: 'USDC' }, 'WMON'],
  [{ tool: 'buy_by_address', token: '0x71C7' }, 'MON'],
  [{ tool: 'buy_by_address', token: '0x71C7', pay: 'USDC' }, 'USDC'],
  [{ tool: 'buy_by_address', token: 'x', chain: 'solana' }, 'SOL'],
  [{ tool: 'pay', token: 'ETH' }, 'USD'],
  [{ tool: 'pay_link' }, 'AUSD'],
  [{ tool: 'near_stake', action: 'unstake' }, 'STNEAR'],
  [{ tool: 'near_stake', action: 'unstake', method: 'validator' }, 'NEAR'],
  [{ tool: 'watch', kind: 'momentum', chain: 'solana', token: 'x' }, 'SOL'],
  [{ tool: 'watch', kind: 'price', token: 'x' }, ''],
  [{ tool: 'constructor' }, ''],
])('the amount of %o counts "%s"', (action, coin) => expect(countedCoin(action)).toBe(coin))
