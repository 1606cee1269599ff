/*
 * Prepares an update of a version 3 account in two stages: everything that can be refused is
 * decided first, and the slow proof waits until `prove` is called. A request passes through
 * `prepareUpdateV3`, which looks up the recipient, and `prepareKnownUpdate`, which reads the
 * account and plans what to fold. `updateOf` then builds the update and returns a closure that
 * proves it and encodes the contract call. Callers that already hold the recipient's tag and key
 * can start at the second step, and those with an account already read at the third.
 */
import { encodeFunctionData, getAddress, isAddressEqual } from 'viem'

import type { EvmCall } from '#chains/evm/examineCall.ts'
import { monad } from '#chains/evm/monad.ts'
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import { openSelfCtV2 } from '#core/privacy/confidential/confidentialHashes.ts'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { splitPendingWord } from '#core/privacy/confidential/confidentialProtocol.ts'
import { isPayableKey } from '#core/privacy/confidential/sealedNote.ts'
import { bytesTo0x, hexToBytes, type Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import type {
  ConfidentialRegistration,
  PreparedUpdate,
  ReadAccount,
  UpdateRequest,
} from '#privacy/confidential/ConfidentialVersion.ts'
import { decideUpdate } from '#privacy/confidential/account/decideUpdate.ts'
import { lossOf, updateAmountOf } from '#privacy/confidential/account/planUpdate.ts'
import { readConfidentialAccount } from '#privacy/confidential/account/readConfidentialAccount.ts'
import { bearerAccountAddress } from '#privacy/confidential/bearer/bearerAccountAddress.ts'
import { wrapperV3Abi } from '#privacy/confidential/contracts/confidentialAbis.ts'
import {
  recipientRegistration,
  registrationMatches,
  v3Registration,
  wrapperFor,
} from '#privacy/confidential/contracts/registrations.ts'
import { protocolT as t } from '#privacy/confidential/protocolTexts.ts'
import { proveOnDevice } from '#privacy/prover/proveOnDevice.ts'

import { buildBalanceUpdate } from './buildBalanceUpdate.ts'

/**
 * A request whose recipient is already resolved: the tag and key to seal to travel with the
 * payment.
 */
export interface V3Request extends Pick<UpdateRequest, 'withdraw'> {
  readonly send?: NonNullable<UpdateRequest['send']> & Recipient
}

type Recipient = Pick<ConfidentialRegistration, 'tag' | 'kemKey'>

/** Finds out whom the payment is sealed to, then prepares it. */
export async function prepareUpdateV3(
  address: Hex,
  keys: ConfidentialKeys,
  wrapper: Hex,
  { send, withdraw }: UpdateRequest,
  confirmedSkips: readonly bigint[] = [],
): Promise<PreparedUpdate> {
  // Looked up before the account is read, so a recipient that can't be paid ends the request
  // early.
  const recipient = send && (await recipientOf(send.to, wrapper))
  // Absent parts are left out altogether instead of being set to undefined.
  const request: V3Request = {
    ...(withdraw && { withdraw }),
    ...(send && recipient && { send: { ...send, ...recipient } }),
  }
  return prepareKnownUpdate(address, keys, wrapper, request, confirmedSkips)
}

/** Reads the account and decides on one update of it, so that a refusal comes before the seconds of proving. */
export async function prepareKnownUpdate(
  address: Hex,
  keys: ConfidentialKeys,
  wrapper: Hex,
  request: V3Request,
  confirmedSkips: readonly bigint[] = [],
): Promise<PreparedUpdate> {
  // The registered keys must be the ones in hand; otherwise the account's balance and notes would
  // be opened with the wrong secret.
  if (!registrationMatches(await v3Registration(address), keys)) throw new UserError(t('otherKey'))
  const account = await readConfidentialAccount(monad(), wrapper, address, keys)
  const amount = updateAmountOf(request)
  const { read, plan } = await decideUpdate(monad(), keys, account, amount, confirmedSkips)
  // A plan that isn't final can't be combined with a payment or withdrawal. With an amount of 0n
  // it goes ahead, as an update that only folds entries in.
  if (!plan.final && amount > 0n) throw new UserError(t('collectFirst'))
  // `left` starts from the total rather than the available balance, so it also counts what the
  // view includes beyond this one update.
  return {
    ...updateOf(wrapper, address, keys, read, { request, take: plan.take }),
    left: read.view.total - lossOf(request, address),
    skipped: plan.skips.length,
  }
}

interface Folding {
  readonly request: V3Request
  readonly take: number
  readonly deadline?: bigint
}

/** An update of `holder`'s balance that folds the first `take` entries of its queue. */
export function updateOf(
  wrapper: Hex,
  holder: Hex,
  keys: ConfidentialKeys,
  read: ReadAccount,
  { request: { send, withdraw }, take, deadline }: Folding,
): Pick<PreparedUpdate, 'newBalance' | 'prove'> {
  const { state, view, context, unconsumed } = read
  // May be shorter than the queue; the entries after it stay pending.
  const folded = unconsumed.slice(0, take)
  // The contract is told only how many entries to take, not which. With the head at 5 and three
  // entries, the indexes must be 5, 6 and 7, or the proof would cover other entries than the ones
  // consumed.
  if (folded.some(({ index }, at) => index !== state.head + BigInt(at)))
    throw new Error("Pending entries must start at the account's head, in order.")
  // A folded entry that isn't a readable note gets no opening. For a clear one that changes
  // nothing, while an unreadable note is passed over and marked in the skip mask.
  const built = buildBalanceUpdate({
    chainId: MONAD_CHAIN_ID,
    wrapper,
    account: holder,
    secret: keys.secret,
    state: { commit: state.commit, nonce: state.nonce, balance: view.available },
    entries: folded.map(({ kind, packed, amount, blinding }) => ({
      ...splitPendingWord(packed),
      opening: kind === 'note' ? { amount, blinding } : undefined,
    })),
    send: send && {
      to: send.to,
      recipientTag: send.tag,
      amount: send.amount,
      recipientKemKey: hexToBytes(send.kemKey),
    },
    withdraw,
    deadline,
  })
  const { newBalance, update } = built
  // Opens the new balance the way a later read has to, under the next nonce. If it came out
  // differently, the owner couldn't read the account after the update, so this stops before
  // anything is proved or sent.
  if (openSelfCtV2(keys.secret, state.nonce + 1n, context, update.newSelfCt) !== newBalance)
    throw new UserError(t('unreadableNow'))
  return {
    newBalance,
    // Works on the update built above, so it neither reads the account again nor draws new
    // randomness. The account must still be in that state when the call is executed.
    prove: async (onStep): Promise<EvmCall> => {
      const proof = await proveOnDevice(built, onStep)
      const { to, withdrawTo } = update
      // Changes only the spelling of the addresses to the checksummed form. The proof is bound to
      // their bytes, which stay the same.
      const addresses = { to: getAddress(to), withdrawTo: getAddress(withdrawTo) }
      const args = [getAddress(holder), { ...update, ...addresses }, bytesTo0x(proof)] as const
      return {
        to: wrapper,
        data: encodeFunctionData({ abi: wrapperV3Abi, functionName: 'update', args }),
      }
    },
  }
}

/** What a payment is sealed to. A node that names another key for a bearer account is found out by its address. */
async function recipientOf(to: Hex, wrapper: Hex): Promise<Recipient> {
  const registration = await recipientRegistration(v3Registration, to)
  if (!registration) throw new UserError(t('recipientOff'))
  const { tag, kemKey, bearer } = registration
  // Checked before the key is used for sealing, so that the payer gets a readable message instead
  // of a failure while the update is built.
  if (!isPayableKey(hexToBytes(kemKey))) throw new UserError(t('badRecipientKey'))
  if (bearer) {
    if (!isAddressEqual(bearerAccountAddress(tag, hexToBytes(kemKey), bearer.token, bearer.floor), to))
      throw new UserError(t('wrongTavriskAddress'))
    // A bearer account is made for one token. Its version 3 wrapper has to be the one this payment
    // goes through, or the payment is refused as one of another token.
    const held = await wrapperFor(3, bearer.token)
    if (!held || !isAddressEqual(held, wrapper)) throw new UserError(t('otherToken'))
  }
  return { tag, kemKey }
}
