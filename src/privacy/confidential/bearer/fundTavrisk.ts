/*
 * Pays from a private balance into a bearer account, in two phases. `prepareFunding` checks the
 * wrapper, looks for an earlier payment and prepares the update, all before anything is sent.
 * `fundTavrisk` then runs two steps: one registers the account if it is missing, the other waits
 * until the registration can be read and proves the payment. An earlier payment that covers the
 * amount ends either phase with `AlreadyFundedError`, unless `topUp` is set.
 */
import { encodeFunctionData, isAddressEqual } from 'viem'

import type { EvmCall } from '#chains/evm/examineCall.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { bytesTo0x, type Hex } from '#lib/encoding/hex.ts'
import { pollUntil } from '#lib/poll.ts'
import { UserError } from '#lib/UserError.ts'
import type { PreparedUpdate } from '#privacy/confidential/ConfidentialVersion.ts'
import { updateOnce } from '#privacy/confidential/account/updateOnce.ts'
import { hiddenPayment } from '#privacy/confidential/confidentialTokens.ts'
import { registryV3Abi } from '#privacy/confidential/contracts/confidentialAbis.ts'
import { registryAddress, v3Registration, wrapperFor } from '#privacy/confidential/contracts/registrations.ts'
import {
  type MonadOutcome,
  type MonadSender,
  sendMonadCalls,
} from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { prepareKnownUpdate } from '#privacy/confidential/v3/prepareUpdateV3.ts'

import type { TavriskKey } from './tavriskKey.ts'
import { readTavriskAccount, tavriskExists } from './tavriskReads.ts'
import { bearerT as t } from './texts.ts'

/** An earlier attempt has paid after all: paying again would pay twice. */
export class AlreadyFundedError extends UserError {
  override readonly name = 'AlreadyFundedError'
  readonly amount: bigint

  constructor(amount: bigint) {
    super(t('alreadyFunded'))
    this.amount = amount
  }
}

export interface Funding {
  readonly tavrisk: TavriskKey
  readonly wrapper: Hex
  readonly amount: bigint
  /** Pays also into one that holds the amount already. */
  readonly topUp?: boolean
}

/** Before anything is made. An earlier payment that has arrived shows first: it may have taken the whole balance. */
export async function prepareFunding(
  address: Hex,
  keys: ConfidentialKeys,
  { tavrisk, wrapper, amount, topUp = false }: Funding,
  confirmedSkips: readonly bigint[] = [],
): Promise<PreparedUpdate> {
  const held = await wrapperFor(3, tavrisk.token)
  // A key can name a token whose version 3 wrapper is missing or differs from the one given. Both
  // end here, before a payment is built on the wrong balance.
  if (!held || !isAddressEqual(held, wrapper)) throw new UserError(t('madeForOther'))
  if (!topUp) {
    const { total } = (await readTavriskAccount(tavrisk, wrapper)).view
    // Less than the amount doesn't count as paid, and the payment isn't reduced by it: with 100n
    // asked and 40n there, the update still pays 100n.
    if (total >= amount) throw new AlreadyFundedError(total)
  }
  const { tag, kemPublicKey } = tavrisk.keys
  const send = { to: tavrisk.account, tag, kemKey: bytesTo0x(kemPublicKey), amount }
  return prepareKnownUpdate(address, keys, wrapper, { send }, confirmedSkips)
}

/** Makes the Tavrisk unless it exists, then pays into it. */
export function fundTavrisk(
  sender: MonadSender,
  { tavrisk, wrapper, amount, topUp = false }: Funding,
  payment: PreparedUpdate,
): Promise<MonadOutcome> {
  // Shared by the two steps: the first sets it, the second reads it. While it is false, the second
  // step looks for an earlier payment; an account that was missing a moment ago can be spared that
  // wait.
  let isNew = false
  return sendMonadCalls(sender, [
    {
      label: t('step.create'),
      leaves: t('leaves.created'),
      // The next attempt finds it there.
      idempotent: true,
      call: async (onStep) => {
        onStep(t('step.creating'))
        isNew = (await v3Registration(tavrisk.account)) === null
        return isNew ? registerBearer(tavrisk) : undefined
      },
    },
    {
      label: t('step.fund'),
      record: hiddenPayment(tavrisk.token),
      once: updateOnce(wrapper),
      call: async (onStep) => {
        await assertIsThere(tavrisk)
        if (!isNew && !topUp) await assertNotFunded(tavrisk, wrapper, amount)
        return payment.prove(onStep)
      },
    },
  ])
}

function registerBearer({ keys: { tag, kemPublicKey }, token, floor }: TavriskKey): EvmCall {
  const args = [tag, bytesTo0x(kemPublicKey), token, floor] as const
  return {
    to: registryAddress(3),
    data: encodeFunctionData({ abi: registryV3Abi, functionName: 'registerBearer', args }),
  }
}

async function assertIsThere(tavrisk: TavriskKey): Promise<void> {
  // `null` becomes `undefined` because that is what keeps the poll going. Being registered isn't
  // enough, so `tavriskExists` has to agree before money is sent.
  const seen = await pollUntil(async () => (await v3Registration(tavrisk.account)) ?? undefined, {
    everyMs: 500,
    timeoutMs: 4000,
  })
  if (!seen) throw new UserError(t('notSeenYet'))
  if (!(await tavriskExists(tavrisk))) throw new UserError(t('notThisOne'))
}

async function assertNotFunded(tavrisk: TavriskKey, wrapper: Hex, amount: bigint): Promise<void> {
  const readTotal = async () => (await readTavriskAccount(tavrisk, wrapper)).view.total
  // Reading has to succeed once: a silent node must not pass for an empty Tavrisk.
  let total = await readTotal()
  // A total that is too low is read again for up to three seconds, since a node may show an
  // earlier payment late. The poll assigns `total` on each read, so after a timeout the last check
  // uses the newest value and not the first one.
  if (total < amount)
    total =
      (await pollUntil(async () => ((total = await readTotal()) >= amount ? total : undefined), {
        everyMs: 500,
        timeoutMs: 3000,
      })) ?? total
  if (total >= amount) throw new AlreadyFundedError(total)
}
