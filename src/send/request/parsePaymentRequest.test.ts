import { expect, test } from 'vitest'

import { eip681Integer } from './parseEip681.ts'
import { parsePaymentRequest } from './parsePaymentRequest.ts'
import type { ParseContext } from './paymentRequest.ts'
import { requestT as t } from './texts.ts'

const PAYEE = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const USDC = '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'
const WALLET = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTzXwCFLtV'
const MINT = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'

const eth: ParseContext = {
  kind: 'evm',
  evmChainId: 1,
  chainName: 'Ethereum',
  token: { address: 'native', decimals: 18 },
}
const base: ParseContext = { ...eth, evmChainId: 8453, chainName: 'Base' }
const usdc: ParseContext = { ...eth, token: { address: USDC, decimals: 6 } }
const sol: ParseContext = {
  kind: 'solana',
  chainName: 'Solana',
  token: { address: 'native', decimals: 9 },
}
const spl: ParseContext = { ...sol, token: { address: MINT, decimals: 6 } }
const skipped = t('qr.amountSkipped')

test.each<[string, ParseContext, { amount?: string; notes?: string[]; wrongChain?: true; to?: string }]>([
  [PAYEE, eth, {}],
  ['mira.eth', eth, { to: 'mira.eth' }],
  [`ethereum:${PAYEE}?value=1e18`, eth, { amount: '1' }],
  [`ETHEREUM:pay-${PAYEE}?value=2.014e18`, eth, { amount: '2.014' }],
  ['ethereum:pay.mira.eth', eth, { to: 'pay.mira.eth' }],
  [`ethereum:${PAYEE}?value=1e18`, base, { notes: [t('qr.noNetwork', { chain: 'Base' }), skipped] }],
  [
    `ethereum:${PAYEE}@8453?value=1e18`,
    eth,
    { notes: [t('qr.otherNetwork', { chainId: 8453, chain: 'Ethereum' }), skipped], wrongChain: true },
  ],
  [`ethereum:${PAYEE}?value=1e18`, usdc, { notes: [t('qr.wantsCoin')] }],
  [`ethereum:${PAYEE}?value=0`, eth, { notes: [skipped] }],
  [`ethereum:${USDC}@1/transfer?address=${PAYEE}&uint256=1000000`, usdc, { amount: '1' }],
  [
    `ethereum:${USDC}@8453/transfer?address=${PAYEE}&uint256=1000000`,
    usdc,
    { notes: [t('qr.otherNetwork', { chainId: 8453, chain: 'Ethereum' }), skipped], wrongChain: true },
  ],
  [
    `ethereum:${PAYEE}/transfer?address=${PAYEE}&uint256=5`,
    usdc,
    { notes: [t('qr.otherTokenContract', { token: '0x71C7…976F' })] },
  ],
  [
    `solana:${WALLET}?amount=0.1&memo=thanks&reference=x&reference=y`,
    sol,
    { to: WALLET, amount: '0.1', notes: [t('qr.memo'), t('qr.reference')] },
  ],
  [`solana:${WALLET}?amount=0.0000000001`, sol, { to: WALLET, notes: [skipped] }],
  [`solana:${WALLET}?amount=0.000`, sol, { to: WALLET, notes: [skipped] }],
  [`solana:${WALLET}?amount=.5`, sol, { to: WALLET, notes: [skipped] }],
  [`solana:${WALLET}?amount=5&spl-token=${MINT}`, spl, { to: WALLET, amount: '5' }],
  [`solana:${WALLET}?amount=5`, spl, { to: WALLET, notes: [t('qr.wantsSol')] }],
  [
    `solana:${WALLET}?amount=5&spl-token=${MINT.toLowerCase()}`,
    spl,
    { to: WALLET, notes: [t('qr.otherTokenMint', { token: 'epjfwd…dt1v' })] },
  ],
])('%s is understood', (text, context, { to = PAYEE, notes = [], ...rest }) => {
  expect(parsePaymentRequest(` ${text}\n`, context)).toEqual({ ok: true, to, notes, ...rest })
})

test.each<[string, ParseContext, string]>([
  [' ', eth, t('qr.empty')],
  ['a'.repeat(2049), eth, t('qr.notAddress')],
  ['two words', eth, t('qr.notAddress')],
  [`ethereum:${PAYEE}`, sol, t('qr.evmOnOther', { chain: 'Solana' })],
  [`solana:${WALLET}`, base, t('qr.solanaOnOther', { chain: 'Base' })],
  ['wc:7f6e@2?relay', eth, t('qr.walletConnect')],
  ['https://zelvar.example/pay', eth, t('qr.webLink')],
  ['Bitcoin:bc1q', eth, t('qr.otherScheme', { name: 'bitcoin', chain: 'Ethereum' })],
  [`ethereum:${PAYEE}@0x1`, eth, t('qr.unreadable')],
  ['ethereum:%zz', eth, t('qr.badEscape')],
  ['ethereum:0x71C7', eth, t('qr.noAddress')],
  [`ethereum:${USDC}/approve?address=${PAYEE}&uint256=1`, usdc, t('qr.contractCall')],
  [`ethereum:${USDC}/transfer?uint256=1`, usdc, t('qr.noPayee')],
  ['solana:https%3A%2F%2Fshop.example%2Fpay', sol, t('qr.solanaCheckout')],
  ['solana:mira', sol, t('qr.noSolAddress')],
])('%s is refused with a reason', (text, context, error) => {
  expect(parsePaymentRequest(text, context)).toEqual({ ok: false, error })
})

test.each([
  ['1e18', 10n ** 18n],
  ['0.5e18', 5n * 10n ** 17n],
  ['1.00', 1n],
  ['1.5', undefined],
  ['1e78', undefined],
  ['-1', undefined],
  ['0x10', undefined],
])('the number %s is %s', (text, value) => {
  expect(eip681Integer(text)).toBe(value)
})
