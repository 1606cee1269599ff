import {
  encodeFunctionData,
  erc20Abi,
  type Hex,
  keccak256,
  parseEther,
  stringToBytes,
  zeroAddress,
} from 'viem'
import { expect, test } from 'vitest'

import { PEER_CONTRACTS as PEER } from '#config/deployment/ramps.ts'

import { type CashOutExpectation, checkPeerTx, type PeerTx } from './checkPeerTx.ts'
import { peerAbi } from './peerAbi.ts'
import { payeeHashes } from './peerIds.ts'

const hash = (text: string) => keccak256(stringToBytes(text))
const THIEF = '0x1111111111111111111111111111111111111111'
const AMOUNT = 50_000_000n
const WANTED: CashOutExpectation = {
  amount: AMOUNT,
  depositId: 7n,
  platforms: ['venmo'],
  payee: { platform: 'venmo', handle: '@Ada' },
  marketRates: { cny: 7.1 },
}

const call = (to: Hex, functionName: string, ...args: unknown[]): PeerTx => ({
  to,
  data: encodeFunctionData({ abi: [...erc20Abi, ...peerAbi], functionName, args } as never),
})
const escrow = (name: string, ...args: unknown[]) => call(PEER.ESCROW_V2, name, ...args)
const approve = (spender: Hex = PEER.ESCROW_V2, amount = AMOUNT) =>
  call(PEER.USDC, 'approve', spender, amount)
const release = call(PEER.ORCHESTRATOR_V3, 'releaseFundsToPayer', hash('intent'))
const elsewhere = (tx: PeerTx): PeerTx => ({ ...tx, to: THIEF })

const method = (change = {}) => ({
  intentGatingService: PEER.INTENT_GATING_SERVICE,
  payeeDetails: hash('Ada'),
  data: '0x',
  ...change,
})
const rate = (code: string, min: string, adapter: Hex, spreadBps = 0) => ({
  code: hash(code),
  minConversionRate: parseEther(min),
  oracleRateConfig: { adapter, adapterConfig: '0x', spreadBps, maxStaleness: 60 },
})
const oracle = (spreadBps = 0, adapter: Hex = PEER.ORACLE_ADAPTERS[1]) => rate('USD', '0', adapter, spreadBps)
const deposit = (change = {}) =>
  escrow('createDeposit', {
    token: PEER.USDC,
    amount: AMOUNT,
    intentAmountRange: { min: 1n, max: AMOUNT },
    paymentMethods: [hash('venmo')],
    paymentMethodData: [method()],
    currencies: [[oracle()]],
    delegate: zeroAddress,
    intentGuardian: zeroAddress,
    retainOnEmpty: false,
    ...change,
  })
const paying = (change: object) => deposit({ paymentMethodData: [method(change)] })
const priced = (...currencies: object[]) => deposit({ currencies: [currencies] })
const range = (min: bigint, max: bigint) => deposit({ intentAmountRange: { min, max } })
const policy = (change = {}) => {
  const sound = {
    escrow: PEER.ESCROW_V2,
    id: 7n,
    method: hash('venmo'),
    on: true,
    groups: [PEER.PEER_PAY_GROUP_ID],
    takers: [],
  }
  return call(PEER.WHITELIST_POLICY, 'configureDeposit', ...Object.values({ ...sound, ...change }))
}

const SOUND: [string, PeerTx][] = [
  ['approve', { ...approve(), chainId: 8453, value: 0n }],
  ['approve', approve(PEER.ESCROW_V2, 1n)],
  ['createDeposit', deposit({ intentGuardian: PEER.INTENT_GUARDIAN })],
  ['createDeposit', priced(oracle(25), rate('CNY', '6.887', zeroAddress))],
  ['addFunds', escrow('addFunds', 7n, AMOUNT)],
  ['removeFunds', escrow('removeFunds', 7n, 1n)],
  ['withdrawDeposit', escrow('withdrawDeposit', 7n)],
  ['pruneExpiredIntents', escrow('pruneExpiredIntents', 7n)],
  ['accessPolicy', policy()],
]

test.each(SOUND)('a sound %s passes, but not when nothing was asked for', (kind, tx) => {
  expect(() => checkPeerTx(kind, tx, WANTED)).not.toThrow()
  expect(() => checkPeerTx(kind, tx, {})).toThrow('Refusing to sign')
})

test.each<[string, string, PeerTx]>([
  ['approve', 'it is for chain 1, not Base.', { ...approve(), chainId: 1 }],
  ['release', 'it would send ETH.', { ...release, value: 1n }],
  ['transfer', 'unknown step transfer.', approve()],
  ['approve', 'the approval is not for Base USDC.', elsewhere(approve())],
  ['approve', 'expected an approval, got transfer.', call(PEER.USDC, 'transfer', PEER.ESCROW_V2, 1n)],
  ['approve', 'expected an approval, got an unknown call.', { to: PEER.USDC, data: '0x095ea7b3' }],
  ['approve', `the spender ${THIEF} is not Peer's escrow.`, approve(THIEF)],
  [
    'approve',
    'the approval is larger than the amount you are cashing out.',
    approve(PEER.ESCROW_V2, AMOUNT + 1n),
  ],
  ['createDeposit', "the deposit does not go to Peer's escrow.", elsewhere(deposit())],
  ['createDeposit', 'expected createDeposit, got addFunds.', escrow('addFunds', 7n, AMOUNT)],
  ['createDeposit', 'the deposit token is not Base USDC.', deposit({ token: THIEF })],
  ['createDeposit', 'the deposit amount differs from what you entered.', deposit({ amount: AMOUNT + 1n })],
  ['createDeposit', 'the per-buyer range is out of bounds.', range(0n, AMOUNT)],
  ['createDeposit', 'the per-buyer range is out of bounds.', range(1n, AMOUNT + 1n)],
  ['createDeposit', 'the per-buyer range is out of bounds.', range(3n, 2n)],
  [
    'createDeposit',
    `it names a delegate (${THIEF}) who could change the order.`,
    deposit({ delegate: THIEF }),
  ],
  ['createDeposit', `unknown intent guardian ${THIEF}.`, deposit({ intentGuardian: THIEF })],
  [
    'createDeposit',
    'the payment methods are malformed.',
    deposit({ paymentMethods: [], paymentMethodData: [], currencies: [] }),
  ],
  ['createDeposit', 'the payment methods are malformed.', deposit({ paymentMethodData: [] })],
  ['createDeposit', 'the payment methods are malformed.', deposit({ currencies: [[oracle()], [oracle()]] })],
  [
    'createDeposit',
    'it lists a payment platform you did not pick.',
    deposit({
      paymentMethods: [hash('venmo'), hash('zelle')],
      paymentMethodData: [method(), method()],
      currencies: [[oracle()], [oracle()]],
    }),
  ],
  ['createDeposit', 'the payee is not the handle you typed.', paying({ payeeDetails: hash('@ada') })],
  [
    'createDeposit',
    `it names an unknown intent gating service (${THIEF}).`,
    paying({ intentGatingService: THIEF }),
  ],
  ['createDeposit', 'a payment method carries data this wallet cannot verify.', paying({ data: '0x00' })],
  ['createDeposit', 'a payment method has no currency.', priced()],
  ['createDeposit', `unknown price oracle ${THIEF}.`, priced(oracle(0, THIEF))],
  ['createDeposit', 'it prices your USDC 0.5% below market.', priced(oracle(), oracle(-50))],
  [
    'createDeposit',
    'a fixed-rate currency has no live market rate to check it against.',
    priced(rate('INR', '90', zeroAddress)),
  ],
  [
    'createDeposit',
    'it fixes a rate more than 3% under market for cny.',
    priced(rate('CNY', '6.8799', zeroAddress)),
  ],
  ['addFunds', "the top-up does not go to Peer's escrow.", elsewhere(escrow('addFunds', 7n, AMOUNT))],
  ['addFunds', 'expected addFunds, got removeFunds.', escrow('removeFunds', 7n, AMOUNT)],
  ['addFunds', 'it tops up a different order.', escrow('addFunds', 8n, AMOUNT)],
  ['addFunds', 'the top-up amount differs from what you entered.', escrow('addFunds', 7n, AMOUNT - 1n)],
  ['withdrawDeposit', "it does not go to Peer's escrow.", elsewhere(escrow('withdrawDeposit', 7n))],
  [
    'pruneExpiredIntents',
    'expected pruneExpiredIntents, got withdrawDeposit.',
    escrow('withdrawDeposit', 7n),
  ],
  ['removeFunds', 'it targets a different order.', escrow('removeFunds', 6n, 7n)],
  ['accessPolicy', `the policy call goes to ${THIEF}, not Peer's allow-list.`, elsewhere(policy())],
  ['accessPolicy', 'expected configureDeposit, got approve.', { ...approve(), to: PEER.WHITELIST_POLICY }],
  ['accessPolicy', 'the policy names a different escrow.', policy({ escrow: THIEF })],
  ['accessPolicy', 'the policy targets a different order.', policy({ id: 70n })],
  [
    'accessPolicy',
    'the policy is for a payment platform you did not pick.',
    policy({ method: hash('paypal') }),
  ],
  ['accessPolicy', 'the policy would switch the restriction off.', policy({ on: false })],
  [
    'accessPolicy',
    'the policy admits a group other than Peer Pay merchants.',
    policy({ groups: [hash('all')] }),
  ],
  [
    'accessPolicy',
    'the policy admits a group other than Peer Pay merchants.',
    policy({ groups: [PEER.PEER_PAY_GROUP_ID, hash('all')] }),
  ],
  ['accessPolicy', 'the policy admits specific addresses.', policy({ takers: [THIEF] })],
  ['release', "the release does not go to Peer's orchestrator.", elsewhere(release)],
  ['release', 'expected releaseFundsToPayer, got approve.', { ...approve(), to: PEER.ORCHESTRATOR_V3 }],
])('%s: %s', (kind, reason, tx) => {
  expect(() => checkPeerTx(kind, tx, WANTED)).toThrow(`Refusing to sign the Peer transaction: ${reason}`)
})

test.each([
  ['venmo', ' @Name ', ['Name', '@Name', 'name']],
  ['cashapp', '$ada', ['ada', '$ada']],
  ['Zelle', 'Ada@Bank.example', ['ada@bank.example', 'Ada@Bank.example']],
  ['paypal', 'https://www.PayPal.me/@Ada/5?x=1', ['ada', 'https://www.PayPal.me/@Ada/5?x=1']],
  ['paypal', 'paypal.me?ada', ['paypal.me?ada']],
])('on %s, "%s" is the payee %j', (platform, handle, spellings) => {
  expect(payeeHashes(platform, handle)).toEqual(spellings.map(hash))
})
