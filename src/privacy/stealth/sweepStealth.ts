// Each transaction is signed with the one-time key, which the key ring makes from the announcement.

import { estimateGas, getBalance } from 'viem/actions'

import type { EvmSigner } from '#chains/evm/evmSigner.ts'
import { PLAIN_TRANSFER_GAS } from '#chains/evm/examineCall.ts'
import type { WithReceipt } from '#chains/evm/followCall.ts'
import { hasCode } from '#chains/evm/hasCode.ts'
import { feeCap, networkFees, transactionFees } from '#chains/evm/networkFees.ts'
import { keepUnwritten } from '#chains/evm/outbox.ts'
import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { type CallStep, evmStep } from '#chains/evm/sendCalls.ts'
import { currentMaxFee, monadChain, monadClient } from '#chains/mail/monadChain.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type OnProgress, type Outcome, report } from '#lib/outcome.ts'
import { type JobOutcome, type JobStep, runJob } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'

import { type FoundStealthPayment, claimsUnknownToken } from './core/scanState.ts'
import { explainReserveError, waitForReserve } from './monadReserve.ts'
import { updateScanState } from './scanStore.ts'
import type { StealthAccount } from './StealthAccount.ts'
import { type StealthBalance, type TokenBalance, knownTokenBalances } from './stealthBalances.ts'
import { stealthT as t } from './texts.ts'

/** The address holds tokens, but not the MON that moving them costs. */
export class NeedsGasError extends UserError<'needs-gas'> {
  readonly stealthAddress: Hex
  readonly needWei: bigint

  constructor(stealthAddress: Hex, needWei: bigint) {
    super(t('needsGas'), { code: 'needs-gas' })
    this.stealthAddress = stealthAddress
    this.needWei = needWei
  }
}

/** What the person confirms: these tokens and whatever MON is left, to one address. */
export interface SweepPlan {
  readonly found: FoundStealthPayment
  readonly tokens: readonly TokenBalance[]
  /** As it was read for the review. The fee comes out of it. */
  readonly native: bigint
  /** The address may hold a token that isn't looked for here, so its MON stays. */
  readonly keepsMon: boolean
  readonly destination: Hex
}

/** Throws, before anything is signed, when the payment can't be moved. */
export async function planSweep(
  { found, native, tokens }: StealthBalance,
  destination: Hex,
): Promise<SweepPlan> {
  const { stealthAddress } = found
  if (await hasCode(monadClient(), stealthAddress)) throw new UserError(t('hasCode'))
  const keepsMon = claimsUnknownToken(found)
  if (tokens.length > 0) {
    const [fee, ...gas] = await Promise.all([
      currentMaxFee(),
      ...tokens.map((token) => gasOf(stealthAddress, transferOf(token, destination))),
    ])
    const need = gas.reduce((sum, units) => sum + units, 0n) * fee
    if (native < need) throw new NeedsGasError(stealthAddress, need - native)
  } else if (!(await allMon(stealthAddress, destination))) throw nothingLeft()
  return { found, tokens, native, keepsMon, destination }
}

/** Token by token, the MON last, since it pays for the others. Never throws. */
export function sweepStealth(
  account: StealthAccount,
  plan: SweepPlan,
  onProgress?: OnProgress,
): Promise<JobOutcome<WithReceipt>> {
  const { accountId, keyring } = account
  const { found, tokens, keepsMon, destination } = plan
  keepUnwritten(monadChain(), found.stealthAddress)
  const signer: EvmSigner = {
    address: found.stealthAddress,
    sign: (transaction) => keyring.signStealthTransaction(accountId, found.announcement, transaction),
  }
  const step = (asset: string, wanted: CallStep): JobStep<WithReceipt> => {
    const { send, ...facts } = evmStep({ chain: monadChain(), signer }, wanted)
    const note = (hash: Hex) => markSwept(account, found.stealthAddress, { [asset]: hash })
    return {
      ...facts,
      send: async (watch, earlier) => explainReserveError(await noted(await send(watch, earlier), note)),
    }
  }
  const moveMon = step('native', {
    label: t('movingMon'),
    call: async (earlier) => {
      const last = earlier.findLast(Boolean)
      if (last) {
        report(onProgress, { doing: t('waitingReserveMon') })
        await waitForReserve(last.receipt.blockNumber)
      }
      await assertNoTokensLeft(found.stealthAddress)
      const call = await allMon(found.stealthAddress, destination)
      if (!call && !last) throw nothingLeft()
      return call
    },
  })
  return runJob(
    [
      ...tokens.map((token) =>
        step(token.address.toLowerCase(), {
          label: t('movingToken', token),
          leaves: t('movedToken', token),
          call: transferOf(token, destination),
        }),
      ),
      ...(keepsMon ? [] : [moveMon]),
    ],
    { intent: plan, onProgress },
  )
}

const nothingLeft = () => new UserError(t('nothingLeft'), { code: 'nothing-left' })

const transferOf = ({ address, balance }: TokenBalance, to: Hex) => tokenTransfer(address, to, balance)

async function gasOf(from: Hex, call: { to: Hex; data?: Hex; value?: bigint }): Promise<bigint> {
  return ((await estimateGas(monadClient(), { account: from, ...call, prepare: false })) * 6n) / 5n
}

/** Read now: the token moves have paid their fees from it. Nothing when the fee would take all of it. */
async function allMon(from: Hex, to: Hex) {
  const client = monadClient()
  const [balance, fees, isContract] = await Promise.all([
    getBalance(client, { address: from }),
    networkFees(client),
    hasCode(monadClient(), to),
  ])
  const gas = isContract ? await gasOf(from, { to, value: 1n }) : PLAIN_TRANSFER_GAS
  const value = balance - gas * feeCap(fees)
  return value > 0n ? { to, value, gas, ...transactionFees(fees) } : undefined
}

/** A token that came since, or whose move did nothing, couldn't be moved any more without the MON. */
async function assertNoTokensLeft(address: Hex): Promise<void> {
  const left = await knownTokenBalances(address).catch((cause: unknown) => {
    throw new UserError(t('notRechecked'), { cause })
  })
  if (left.length > 0)
    throw new UserError(t('stillHolds', { symbols: left.map(({ symbol }) => symbol).join(', ') }))
}

/** Also of a transaction that lands after its wait is over. */
async function noted(
  outcome: Outcome<WithReceipt> | undefined,
  note: (hash: Hex) => Promise<void>,
): Promise<Outcome<WithReceipt> | undefined> {
  // The money has moved, whether or not that can be written down.
  if (outcome?.is === 'done') await note(outcome.hash as Hex).catch(console.error)
  if (outcome?.is !== 'unsure') return outcome
  const checkStatus = async () => {
    const later = await outcome.checkStatus()
    if (later?.is === 'done') await note(later.hash as Hex).catch(console.error)
    return later
  }
  return { ...outcome, checkStatus }
}

function markSwept(account: StealthAccount, stealthAddress: Hex, moved: Readonly<Record<string, Hex>>) {
  return updateScanState(account, (stored) => ({
    ...stored,
    found: stored.found.map((one) =>
      one.stealthAddress === stealthAddress ? { ...one, swept: { ...one.swept, ...moved } } : one,
    ),
  }))
}
