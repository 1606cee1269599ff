// Monad lets an account dip below 10 MON only while nothing else of it is on its way, and never one that carries code.

import { getBalance, getBlockNumber, getCode } from 'viem/actions'

import { NoFeeCoin } from '#app/i18n/FeeShort.ts'
import { errorTexts } from '#app/i18n/errorTexts.ts'
import { hasCode } from '#chains/evm/hasCode.ts'
import { currentMaxFee, monadClient } from '#chains/mail/monadChain.ts'
import { MONAD_ACCOUNT_RESERVE } from '#core/chains/gasReserve.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { type Outcome, type Unsent, unsent } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import { UserError } from '#lib/UserError.ts'

import { stealthT as t } from './texts.ts'

const STEP_GAS = 250_000n
const WAIT_MS = 4500
const WAIT_BLOCKS = 10n
const LOOK_MS = 500
const MOST_WAIT_MS = 60_000

interface ValueStep {
  readonly value?: bigint
}

const MOST_STEPS = 3n

/** The most MON that a private payment can send: the rest pays its fees, also when they rise by half. */
export async function affordableMon(from: Hex, balance: bigint): Promise<bigint> {
  const [fee, isDelegated] = await Promise.all([currentMaxFee(), hasCode(monadClient(), from)])
  const rest = (MOST_STEPS * STEP_GAS * fee * 3n) / 2n + (isDelegated ? MONAD_ACCOUNT_RESERVE : 0n)
  return balance > rest ? balance - rest : 0n
}

/** Throws, before anything is signed, when the account can't pay these transactions or Monad wouldn't let it. */
export async function reservePreflight(
  from: Hex,
  steps: readonly ValueStep[],
): Promise<{ waitBeforeValue: boolean }> {
  if (steps.length === 0) return { waitBeforeValue: false }
  const client = monadClient()
  const [code, balance, fee] = await Promise.all([
    getCode(client, { address: from }).catch((cause: unknown) => {
      throw new UserError(t('setupUnread'), { cause })
    }),
    getBalance(client, { address: from }),
    currentMaxFee(),
  ])
  const values = steps.reduce((sum, { value = 0n }) => sum + value, 0n)
  const left = balance - values - BigInt(steps.length) * STEP_GAS * fee
  if (left < 0n) throw new NoFeeCoin(t('tooLittleMon'), { network: 'monad', missing: -left })
  const isDelegated = code !== undefined && code !== '0x'
  if (isDelegated && left < MONAD_ACCOUNT_RESERVE) throw new UserError(t('keepsReserve'), { code: 'reserve' })
  return { waitBeforeValue: !isDelegated && left < MONAD_ACCOUNT_RESERVE }
}

/** Until the account's transaction of that block no longer counts as on its way. */
export async function waitForReserve(block: bigint): Promise<void> {
  const earliest = Date.now() + WAIT_MS
  const isOver = async () =>
    (await getBlockNumber(monadClient(), { cacheTime: 0 })) >= block + WAIT_BLOCKS && Date.now() >= earliest
  const passed = await pollUntil(async () => (await isOver()) || undefined, {
    everyMs: LOOK_MS,
    timeoutMs: MOST_WAIT_MS,
  })
  if (!passed) throw new UserError(t('noBlocks'))
}

/** The step's outcome, with a node's refusal under that rule in words that help. */
export function explainReserveError<Ended extends Outcome<unknown>>(
  outcome: Ended | undefined,
): Ended | Unsent | undefined {
  if (outcome?.is !== 'unsent' || !/reserve/i.test(errorTexts(outcome.error).all)) return outcome
  return unsent(new UserError(t('reserveRefused'), { cause: outcome.error }))
}
