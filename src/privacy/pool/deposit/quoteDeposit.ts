import { bytesToHex, getAddress } from 'viem'
import { randomBytes } from '@noble/hashes/utils.js'
import { readContract } from 'viem/actions'

import { assertKept } from '#chains/evm/monadKeeps.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import type { DizedoruNetwork } from '#config/deployment/dizedoru.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { POOL, isReceivingKeyRegistered, nativeChain, nativeClient } from '#privacy/pool/nativeChain.ts'
import type { PoolOwner } from '#privacy/pool/PoolOwner.ts'
import { guardRequest } from '#privacy/pool/service/dizedoruRpc.ts'
import { type DizedoruToken, listedAddress, poolAddress } from '#privacy/pool/service/poolReads.ts'
import { assertNotSanctioned } from '#privacy/pool/service/sanctions.ts'
import { poolT as t } from '#privacy/pool/texts.ts'

import { quoteNetworkFee } from './depositCall.ts'
import type { DepositCheckResult } from './depositVerdictText.ts'
import { type DepositPlan, planDeposit } from './planDeposit.ts'

export interface DepositQuote {
  readonly plan: DepositPlan
  /** What the service holds for later gas, in wei. */
  readonly gasEscrow: bigint
  readonly check: DepositCheckResult
  /** Takes the money another way, which this wallet doesn't know. */
  readonly isPull: boolean
  /** The account already has a receiving key on the pool. */
  readonly registered: boolean
  readonly networkFee?: NetworkFee | undefined
  readonly expiresAtMs: number
}

const CHECK_LIFE_S = 300
/** Nobody waits longer than this for a fee. */
const FEE_MS = 2000
/** The escrow covers a few transactions of two million gas. */
const MOST_ESCROW_GAS = 2_000_000n * 5n

/** What a deposit costs and whether the service would take it. A verdict against it is no error. */
export async function quoteDeposit(
  network: DizedoruNetwork,
  { account }: Pick<PoolOwner, 'account'>,
  token: DizedoruToken,
  amount: bigint,
  prepay: boolean,
): Promise<DepositQuote> {
  const address = getAddress(account.evmAddress)
  await assertNotSanctioned(address, listedAddress(token))
  const client = nativeClient(network)
  const args = [poolAddress(token)] as const
  const [depositBps, withdrawalBps, paused, least, most, registered] = await Promise.all([
    readContract(client, { ...POOL, functionName: 'depositFeeBps' }),
    readContract(client, { ...POOL, functionName: 'withdrawalFeeBps' }),
    readContract(client, { ...POOL, functionName: 'paused' }),
    readContract(client, { ...POOL, functionName: 'minDeposit', args }),
    readContract(client, { ...POOL, functionName: 'maxDeposit', args }),
    isReceivingKeyRegistered(network, address),
  ])
  if (paused) throw new UserError(t('poolPaused'))
  const plan = planDeposit(amount, { depositBps, withdrawalBps }, prepay)
  const { symbol } = token
  if (plan.send < least) throw new UserError(t('belowMinimum', { symbol }))
  if (most > 0n && plan.send > most) throw new UserError(t('aboveMaximum', { symbol }))

  const expiresAt = Math.floor(Date.now() / 1000) + CHECK_LIFE_S
  const { status, json } = await guardRequest(network, '/v1/check', {
    account: address,
    chainId: network.nativeChainId,
    token: poolAddress(token),
    amount: String(plan.send),
    net: String(plan.credited),
    nonce: bytesToHex(randomBytes(32)),
    expiresAt,
  })
  if (status === 429) throw new UserError(t('checksLimited'))
  const answer = asRecord(json)
  const verdict = asText(answer['verdict'])
  if (!verdict) throw new UserError(t('checkStatus', { status }))
  const gasEscrow = await readEscrow(network, asRecord(answer['quote'])['gasEscrow'])
  await assertUsualEscrow(network, gasEscrow)
  const value = gasEscrow + (token.isNative ? plan.send : 0n)
  await assertKept(nativeChain(network), address, { value })
  const deposit = { plan, gasEscrow, registered }
  return {
    ...deposit,
    networkFee: await withTimeout(quoteNetworkFee(network, address, token, deposit), FEE_MS),
    check: { verdict, reason: asText(answer['reason']) },
    isPull: answer['scheme'] === 'pull',
    expiresAtMs: expiresAt * 1000,
  }
}

async function readEscrow(network: DizedoruNetwork, quoted: unknown): Promise<bigint> {
  const said =
    quoted === undefined || quoted === null || quoted === ''
      ? asRecord((await guardRequest(network, '/gas-escrow')).json)['gasEscrow']
      : quoted
  if (typeof said !== 'string' || !/^\d{1,78}$/.test(said)) throw new UserError(t('noEscrow'))
  return BigInt(said)
}

async function assertUsualEscrow(network: DizedoruNetwork, escrow: bigint): Promise<void> {
  const fees = await networkFees(nativeClient(network)).catch(() => undefined)
  if (fees && escrow > MOST_ESCROW_GAS * feeCap(fees)) throw new UserError(t('escrowHigh'))
}
