/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { lendingKeys } from '#config/storageKeys/lending.ts'
import type { AgentAction } from '#core/agent/agentAction.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { demoModel } from '#world/models/demoModel.ts'

import { confirmReview } from './confirmReview.ts'
import { openAgent } from './openAgent.ts'
import { press } from './press.ts'
import { storedReceipts } from './storedReceipts.ts'
import { type Home, type HomeOptions, POWER, visitHome } from './visitHome.ts'

const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const USDC = tokenAddress('monad', 'USDC')

/** A proposal, its panel's name, and what the panel shows as a screen reader hears it. */
type Row = readonly [AgentAction, string, ...RegExp[]]

const filled = (field: string, value: string) =>
  new RegExp(`textbox "${field}[^\\n]*?(?:\\n.*placeholder.*\\n.*text)?: "${value}"`)
const empty = (field: string) => new RegExp(`textbox "${field}":\\n.*placeholder.*\\n(?!.*text: "\\d)`)
const chosen = (name: string) => new RegExp(`"${name}" \\[(?:pressed|selected)\\]`)

const WITH_RECEIPT: readonly Row[] = [
  [
    { tool: 'swap', from: 'MON', to: 'USDC', amount: '12,5' },
    'Swap',
    filled('You pay', '12.5'),
    /receive: USDC/,
  ],
  [{ tool: 'swap', from: 'PEPE', to: 'USDC', amount: '12' }, 'Swap', empty('You pay')],
  [{ tool: 'swap', from: 'MON', to: 'PEPE', amount: '12' }, 'Swap', empty('You pay')],
  [{ tool: 'buy_by_address', token: MIRA }, 'Buy any coin', filled('Name or', MIRA)],
  // Complete, so it goes on to its review.
  [{ tool: 'send', token: 'MON', to: MIRA, amount: '1,500.00 MON' }, 'Send', /paragraph: 1,500 MON/],
  [{ tool: 'send', token: 'MON', to: MIRA, amount: '$15' }, 'Send', empty('Amount in MON')],
  [{ tool: 'sell', token: 'USDC', amount: '$14' }, 'Sell to MON', filled('Amount', '14'), /sell: USDC/],
  [{ tool: 'sell', token: 'MON', amount: '14' }, 'Sell to MON', empty('Amount')],
  [{ tool: 'sell', token: MIRA, amount: '14' }, 'Sell to MON', empty('Amount')],
  [{ tool: 'send', token: 'PEPE', to: MIRA, amount: '5' }, 'Send what?'],
  [{ tool: 'send', token: 'USDC', chain: 'Base', to: MIRA, amount: '5' }, 'Send what?'],
  [
    { tool: 'pay', to: MIRA, amount: '20 USDC' },
    'Pay links',
    filled('Their address', MIRA),
    filled('', '20'),
  ],
  [
    { tool: 'pay', to: MIRA, amount: '20', chain: 'BSC' },
    'Pay links',
    chosen('BNB Chain · USDC'),
    filled('Their address', MIRA),
  ],
  [{ tool: 'pay', to: MIRA, amount: '20', chain: 'zkSync' }, 'Pay links', empty('Their address on Monad')],
  [{ tool: 'pay_link', token: 'MON', amount: '21 MON' }, 'Pay links', filled('Amount in MON', '21')],
  [
    { tool: 'near_swap', from: 'NEAR', to: 'USDC', amount: '2 NEAR' },
    'Swap on NEAR',
    filled('Amount in NEAR', '2'),
  ],
  [{ tool: 'near_swap', from: 'USDC', to: 'NEAR', amount: '2' }, 'Swap on NEAR', empty('Amount in NEAR')],
  [{ tool: 'near_swap', from: 'NEAR', to: 'PEPE', amount: '2' }, 'Swap on NEAR', empty('Amount in NEAR')],
  [
    { tool: 'intents_swap', from: 'USDC', to: 'BTC', to_chain: 'bitcoin', amount: '$22' },
    '',
    filled('You send', '22'),
  ],
  [
    { tool: 'intents_swap', from: 'ZEC', to: 'BTC', to_chain: 'bitcoin', amount: '22' },
    '',
    empty('You send'),
  ],
  [
    { tool: 'intents_swap', from: 'USDC', to: 'PEPE', to_chain: 'bitcoin', amount: '22' },
    '',
    empty('You send'),
  ],
  [{ tool: 'privacy_convert', from: 'USDC', to: 'XMR' }, 'Private transfer', /You pay: USDC/, /becomes: XMR/],
  [
    { tool: 'set_rule', kind: 'dca', token: 'MON', amount: '23 USDC', interval: '1w' },
    'Orders & rules',
    filled('USDC for each', '23'),
    chosen('Weekly'),
  ],
]

const WITHOUT_RECEIPT: readonly Row[] = [
  [
    { tool: 'hl_perps', market: 'ETH', side: 'short', amount: '15 USDC', leverage: '3' },
    '',
    filled('Margin', '15'),
    chosen('Short'),
    /Leverage 3× of/,
  ],
  [
    { tool: 'hl_perps', market: 'PEPE', side: 'short', amount: '15' },
    '',
    empty('Margin, USDC'),
    chosen('Short'),
  ],
  [{ tool: 'lend', action: 'supply', protocol: 'curvance' }, 'Before you use Euler or Curvance'],
  [{ tool: 'unstake', asset: 'gMON', amount: '17 gMON' }, 'Unstake', filled('gMON to unstake', '17')],
  [{ tool: 'lend', action: 'borrow' }, '', chosen('Borrow')],
  [{ tool: 'near_stake', action: 'stake', amount: '3 NEAR' }, 'Stake NEAR', filled('Amount in NEAR', '3')],
  [
    { tool: 'bridge_in', from: 'LTC', to: 'USDC', amount: '4 LTC' },
    'Bring to Monad',
    filled('You send', '4'),
    chosen('USDC'),
  ],
  [{ tool: 'receive', chain: 'BTC' }, 'Receive', chosen('Bitcoin')],
  [
    { tool: 'watch', kind: 'price', token: USDC, side: 'sell', target: '24' },
    'Price alerts',
    chosen('Take profit'),
    /sell: USDC/,
    filled('', '24'),
  ],
]

const SCREENS = {
  terminal: 'Terminal',
  liquidity: 'Liquidity',
  uniswap_liquidity: 'Uniswap liquidity',
  fixed_yield: 'Fixed yield',
  solana_yield: 'Earn on Solana',
  more_lending: 'Euler or Curvance',
  confidential: 'Private balance',
  tavrisk: 'Tavrisk',
  cash_out: 'Withdraw',
  add_funds: 'Add money',
  launch_coin: 'Launch a coin',
  connect_app: 'Connect a site',
  apps: 'Apps',
  orders: 'Orders & rules',
  alerts: 'Price alerts',
  receipts: 'Receipts',
  settings: 'Settings',
}

test('a proposal opens its panel filled in, never with the amount of another coin, and closing declines it', async () => {
  const home = await visitWithMoney(['nearDefi', 'intents', 'exolix'], ({ nearAddress }) => [
    ['near', nearAddress, '9'],
  ])
  for (const row of WITH_RECEIPT) await opens(home, row)
  await expect.poll(() => decisions(home.page)).toEqual(WITH_RECEIPT.map(([{ tool }]) => `${tool} declined`))
})

test('the tools without a receipt open their panels filled in', async () => {
  const home = await visitWithMoney(['nearDefi', 'hyperliquid', 'watch', 'aave', 'morphoVaults', 'intents'])
  for (const row of WITHOUT_RECEIPT) await opens(home, row)
  expect(await decisions(home.page)).toEqual([])
})

test('each screen opens, without a receipt', async () => {
  const home = await visitHome({
    with: ['models', 'peer', 'pendle', 'solanaYield', 'watch'],
    settings: POWER,
  })
  for (const [screen, name] of Object.entries(SCREENS)) await opens(home, [{ tool: 'open', screen }, name])
  expect(await decisions(home.page)).toEqual([])
})

test('a stake, a deposit and a rule approve their receipts, and the look-ups then know of them', async () => {
  const home = await visitWithMoney(['staking', 'routes', 'earn', 'hyperliquid'])
  const { page, world } = home
  await propose(home, { tool: 'stake', asset: 'MON', amount: '1,000 MON' })
  await page.getByRole('button', { name: /ETH → wstETH/ }).click()
  expect(await page.getByLabel('ETH to stake').inputValue(), 'the amount of another coin').toBe('')
  await press(page, 'Back')
  await page.getByRole('button', { name: /MON → aprMON/ }).click()
  await press(page, 'Get a quote')
  await confirmReview(page, 'Stake 1,000 MON')
  await press(page, 'Done')

  await propose(home, { tool: 'earn', amount: 'half' })
  expect(await page.getByLabel('USDC to deposit').inputValue(), 'nobody named a sum').toBe('')
  await press(page, 'Close')
  await propose(home, { tool: 'earn', amount: '$200' })
  await press(page, 'Review $200.00')
  await confirmReview(page, 'Deposit $200.00')
  await press(page, 'Done')

  await propose(home, { tool: 'protect_position', token: 'MON', stop: '0.001' })
  await press(page, 'Arm the rule')
  await page.getByRole('heading', { name: 'Armed (1)' }).waitFor()
  await press(page, 'Close')
  await expect
    .poll(() => decisions(page))
    .toEqual(['stake approved', 'earn declined', 'earn approved', 'protect_position approved'])

  // The agent tells what the wallet knows when it is asked.
  await press(page, 'Wallet')
  await page
    .getByRole('button', { name: /^aprMON/ })
    .first()
    .waitFor()
  world.feature('models').answerWith(demoModel)
  await ask(page, 'Which rules are armed?')
  await page.getByText(/1 armed of 1 total.*0\.001.*proposed by the agent/s).waitFor()
  await say(page, 'My positions')
  await page.getByText(/Liquid staking:\s+- 99\d(?:\.\d+)? aprMON on Monad/).waitFor()
})

async function visitWithMoney(
  features: NonNullable<HomeOptions['with']>,
  more?: HomeOptions['holds'],
): Promise<Home> {
  const home = await visitHome({
    with: ['models', ...features],
    settings: { ...POWER, hyperliquidAcknowledged: true },
    holds: (account) => [
      ['monad', account.evmAddress, '5000'],
      ['monad', account.evmAddress, '300', 'USDC'],
      ...(more?.(account) ?? []),
    ],
    before: ({ page }) => page.evaluate((key) => localStorage.setItem(key, '1'), lendingKeys.acknowledged),
  })
  await home.page.getByRole('button', { name: /^USDC/ }).first().waitFor()
  return home
}

async function opens(home: Home, [action, name, ...shows]: Row): Promise<void> {
  await propose(home, action)
  const panel = home.page.getByRole('dialog', { name })
  await panel.waitFor()
  const snapshot = async () => {
    // On a busy machine the first reading of a balance can time out.
    const again = panel.getByRole('button', { name: 'Try again' })
    await again.evaluateAll(([button]) => (button as HTMLElement | undefined)?.click())
    return panel.ariaSnapshot()
  }
  for (const shown of shows) await expect.poll(snapshot, { message: JSON.stringify(action) }).toMatch(shown)
  await panel.getByRole('button', { name: 'Close', exact: true }).first().click()
  await panel.waitFor({ state: 'detached' })
}

async function propose({ page, world }: Home, action: AgentAction): Promise<void> {
  world.feature('models').answerWith(() => JSON.stringify(action))
  await openAgent(page)
  const offers = page.getByRole('log').getByRole('button')
  const earlier = await offers.count()
  await say(page, `Do it: ${Object.values(action).join(' ')}`)
  await offers.nth(earlier).click()
}

async function ask(page: Page, question: string): Promise<void> {
  await openAgent(page)
  await say(page, question)
}

async function say(page: Page, question: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Ask the agent' }).fill(question)
  await press(page, 'Send')
}

const decisions = async (page: Page) =>
  (await storedReceipts(page)).map(({ action, decision }) => `${action.tool} ${decision.status}`).toReversed()
