// Peer's client builds the transactions. Each is decoded and held against what the person entered before it is signed.

import { decodeFunctionData, erc20Abi, type Hex, zeroAddress } from 'viem'

import { PEER_CONTRACTS as PEER } from '#config/deployment/ramps.ts'
import { attempt } from '#lib/attempt.ts'
import { UserError } from '#lib/UserError.ts'

import { peerAbi } from './peerAbi.ts'
import { currencyHash, payeeHashes, platformHash } from './peerIds.ts'

export interface PeerTx {
  readonly to: Hex
  readonly data: Hex
  readonly value?: bigint
  readonly chainId?: number
}

export interface CashOutExpectation {
  /** USDC base units. */
  readonly amount?: bigint
  readonly payee?: { readonly platform: string; readonly handle: string }
  readonly payeeHashes?: readonly string[]
  readonly platforms?: readonly string[]
  /** Fiat per USDC, by currency code. */
  readonly marketRates?: Readonly<Record<string, number>>
  readonly depositId?: bigint
}

const ABI = [...erc20Abi, ...peerAbi] as const
const decode = (data: Hex) => decodeFunctionData({ abi: ABI, data })
type Call = ReturnType<typeof decode>
type Args<Name extends Call['functionName']> = Extract<Call, { functionName: Name }>['args']
type Deposit = Args<'createDeposit'>[0]

/** A fixed rate may be this much of the market's, and no less. */
const LOWEST_RATE_SHARE = 0.97
/** Far below a cent of any order; keeps a rate of exactly 97 % from failing on rounding. */
const RATE_TOLERANCE = 1e-12

export function refusePeerTx(reason: string): never {
  throw new UserError(`Refusing to sign the Peer transaction: ${reason}`, { code: 'peer-refused' })
}

/** Returns when the transaction may be signed; else throws the first rule that it breaks. */
export function checkPeerTx(kind: string, tx: PeerTx, expect: CashOutExpectation): void {
  if (tx.chainId !== undefined)
    need(tx.chainId === PEER.chainId, `it is for chain ${Number(tx.chainId)}, not Base.`)
  need(!tx.value, 'it would send ETH.')
  switch (kind) {
    case 'approve':
      return checkApproval(tx, expect)
    case 'createDeposit':
      need(same(tx.to, PEER.ESCROW_V2), "the deposit does not go to Peer's escrow.")
      return checkDeposit(argsOf(tx, kind)[0], expect)
    case 'addFunds':
      return checkTopUp(tx, expect)
    case 'withdrawDeposit':
    case 'removeFunds':
    case 'pruneExpiredIntents':
      need(same(tx.to, PEER.ESCROW_V2), "it does not go to Peer's escrow.")
      return need(argsOf(tx, kind)[0] === expect.depositId, 'it targets a different order.')
    case 'accessPolicy':
      return checkPolicy(tx, expect)
    case 'release':
      need(same(tx.to, PEER.ORCHESTRATOR_V3), "the release does not go to Peer's orchestrator.")
      return void argsOf(tx, 'releaseFundsToPayer')
    default:
      refusePeerTx(`unknown step ${kind}.`)
  }
}

function checkApproval(tx: PeerTx, { amount }: CashOutExpectation): void {
  need(same(tx.to, PEER.USDC), 'the approval is not for Base USDC.')
  const [spender, approved] = argsOf(tx, 'approve', 'an approval')
  need(same(spender, PEER.ESCROW_V2), `the spender ${spender} is not Peer's escrow.`)
  need(
    amount !== undefined && approved <= amount,
    'the approval is larger than the amount you are cashing out.',
  )
}

function checkDeposit(deposit: Deposit, expect: CashOutExpectation): void {
  const { amount, intentAmountRange: range, delegate, intentGuardian: guardian } = deposit
  need(same(deposit.token, PEER.USDC), 'the deposit token is not Base USDC.')
  need(amount === expect.amount, 'the deposit amount differs from what you entered.')
  need(
    range.min > 0n && range.max <= amount && range.min <= range.max,
    'the per-buyer range is out of bounds.',
  )
  need(delegate === zeroAddress, `it names a delegate (${delegate}) who could change the order.`)
  need(among(guardian, [zeroAddress, PEER.INTENT_GUARDIAN]), `unknown intent guardian ${guardian}.`)
  checkMethods(deposit, expect)
}

function checkMethods(
  { paymentMethods, paymentMethodData, currencies }: Deposit,
  expect: CashOutExpectation,
) {
  const { payee } = expect
  const payees = payee ? payeeHashes(payee.platform, payee.handle) : (expect.payeeHashes ?? [])
  const count = paymentMethods.length
  need(
    count > 0 && paymentMethodData.length === count && currencies.length === count,
    'the payment methods are malformed.',
  )
  for (const [at, { payeeDetails, intentGatingService: service, data }] of paymentMethodData.entries()) {
    const [method = '', offered = []] = [paymentMethods[at], currencies[at]]
    need(isPicked(method, expect), 'it lists a payment platform you did not pick.')
    need(among(payeeDetails, payees), 'the payee is not the handle you typed.')
    need(same(service, PEER.INTENT_GATING_SERVICE), `it names an unknown intent gating service (${service}).`)
    need(data === '0x', 'a payment method carries data this wallet cannot verify.')
    need(offered.length > 0, 'a payment method has no currency.')
    for (const currency of offered) checkRate(currency, expect)
  }
}

function checkRate(
  currency: Deposit['currencies'][number][number],
  { marketRates = {} }: CashOutExpectation,
) {
  const { adapter, spreadBps } = currency.oracleRateConfig
  if (adapter !== zeroAddress) {
    need(among(adapter, PEER.ORACLE_ADAPTERS), `unknown price oracle ${adapter}.`)
    return need(spreadBps >= 0, `it prices your USDC ${-spreadBps / 100}% below market.`)
  }
  const [code, market = 0] =
    Object.entries(marketRates).find(([name]) => same(currencyHash(name), currency.code)) ?? []
  need(market > 0, 'a fixed-rate currency has no live market rate to check it against.')
  need(
    Number(currency.minConversionRate) / 1e18 / market >= LOWEST_RATE_SHARE - RATE_TOLERANCE,
    `it fixes a rate more than 3% under market for ${code}.`,
  )
}

function checkTopUp(tx: PeerTx, expect: CashOutExpectation): void {
  need(same(tx.to, PEER.ESCROW_V2), "the top-up does not go to Peer's escrow.")
  const [depositId, amount] = argsOf(tx, 'addFunds')
  need(depositId === expect.depositId, 'it tops up a different order.')
  need(amount === expect.amount, 'the top-up amount differs from what you entered.')
}

function checkPolicy(tx: PeerTx, expect: CashOutExpectation): void {
  need(same(tx.to, PEER.WHITELIST_POLICY), `the policy call goes to ${tx.to}, not Peer's allow-list.`)
  const [escrow, depositId, method, enabled, groupIds, takers] = argsOf(tx, 'configureDeposit')
  need(same(escrow, PEER.ESCROW_V2), 'the policy names a different escrow.')
  need(depositId === expect.depositId, 'the policy targets a different order.')
  need(isPicked(method, expect), 'the policy is for a payment platform you did not pick.')
  need(enabled, 'the policy would switch the restriction off.')
  need(
    groupIds.length === 1 && among(PEER.PEER_PAY_GROUP_ID, groupIds),
    'the policy admits a group other than Peer Pay merchants.',
  )
  need(takers.length === 0, 'the policy admits specific addresses.')
}

function argsOf<Name extends Call['functionName']>(
  tx: PeerTx,
  name: Name,
  wanted: string = name,
): Args<Name> {
  const call = attempt(() => decode(tx.data))
  if (call?.functionName !== name)
    refusePeerTx(`expected ${wanted}, got ${call?.functionName ?? 'an unknown call'}.`)
  return call.args as Args<Name>
}

function need(holds: boolean, reason: string): void {
  if (!holds) refusePeerTx(reason)
}

const same = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()
const among = (one: string, all: readonly string[]) => all.some((other) => same(one, other))
const isPicked = (method: string, { platforms = [] }: CashOutExpectation) =>
  among(method, platforms.map(platformHash))
