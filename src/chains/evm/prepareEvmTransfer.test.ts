import 'fake-indexeddb/auto'

import { parseEther } from 'viem'
import { expect, onTestFinished, test } from 'vitest'

import { listeningWorld } from '#chains/testing/listeningWorld.ts'
import { someone, testWallet } from '#chains/testing/testWallet.ts'

import { type EvmTransferRequest, prepareEvmTransfer } from './prepareEvmTransfer.ts'

const ETH = { address: 'native', symbol: 'ETH', decimals: 18 }
const USDC = { address: '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913', symbol: 'USDC', decimals: 6 }
const WETH = '0x4200000000000000000000000000000000000006'
const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

const net = await listeningWorld()

/** What somebody with one ETH on Base reads before paying Mira, whom they know. */
async function review(wanted: Partial<EvmTransferRequest> | 'themselves' = {}) {
  const { chain, address } = await testWallet(net, { coins: '1' })
  const asked = wanted === 'themselves' ? { to: address, knownRecipients: [] } : wanted
  const usual = { chain, token: ETH, from: address, to: MIRA, amountRaw: 1n, knownRecipients: [MIRA] }
  const plan = await prepareEvmTransfer({ ...usual, ...asked })
  return { plan, codes: plan.warnings.map(({ level, code }) => `${level} ${code}`) }
}

test.each<[string, Parameters<typeof review>[0], string[]]>([
  ['somebody known, in whatever case', { to: MIRA.toLowerCase() }, []],
  ['somebody new', { to: someone() }, ['info new-recipient']],
  ['themselves', 'themselves', ['warn self-send', 'info new-recipient']],
  ['a contract', { to: WETH, knownRecipients: [WETH] }, ['warn contract-recipient']],
  [
    'a contract that takes no coins',
    { to: USDC.address, knownRecipients: [USDC.address] },
    ['warn contract-recipient', 'block prepare-failed'],
  ],
  [
    'a contract, in tokens',
    { token: USDC, to: WETH, knownRecipients: [WETH] },
    ['warn contract-recipient', 'block simulation-revert'],
  ],
  ['a letter too few', { to: MIRA.slice(0, -1) }, ['block bad-address']],
  ['more than there is', { amountRaw: parseEther('1') }, ['block insufficient-funds']],
  ['a token they don’t have', { token: USDC }, ['block simulation-revert']],
])('a payment to %s', async (_, wanted, expected) => {
  const { plan, codes } = await review(wanted)
  expect(codes).toEqual(expected)
  expect('to' in plan.tx).toBe(!expected.some((code) => code.startsWith('block')))
})

test('an account that borrows code for its payments is no contract', async () => {
  const borrowed = `0xef0100${USDC.address.slice(2)}`
  onTestFinished(net.world.fault('base', { on: 'eth_getCode', result: borrowed, times: 9 }))
  expect((await review()).codes).toEqual([])
})

test('the review says what is paid, and to whom in full', async () => {
  const { plan } = await review({ to: MIRA.toLowerCase(), amountRaw: parseEther('0.25') })
  expect(plan).toMatchObject({ human: `Send 0.25 ETH on Base to ${MIRA}`, gasSymbol: 'ETH' })
  expect(plan.gasCostUi).toBeGreaterThan(0)
})
