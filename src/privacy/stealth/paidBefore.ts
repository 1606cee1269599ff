// Each private payment has an address of its own: only whom it was for tells of an earlier one, and that rests sealed.

import type { AccountPayer } from '#chains/evm/evmSigner.ts'
import { monadChain } from '#chains/mail/monadChain.ts'
import { knownPayments, payerOn } from '#chains/payments.ts'
import { notePaidName, paidNames } from '#chains/people/paidNames.ts'
import { isSameCoin, type Repeatable } from '#chains/repeat/repeatedPayment.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import type { NamedPerson } from '#send/rules/judgeName.ts'

import type { StealthPlan } from './planStealthSend.ts'
import type { StealthRecipient } from './resolveStealth.ts'
import { paidOut } from './sendStealth.ts'

interface Payer extends Pick<AccountPayer, 'account'> {
  readonly keyring: Pick<KeyringCalls, 'mailSealStore' | 'mailOpenStore'>
}

/** Whom a payment is for, as `usePayee` judges it. */
export const personOf = ({ owner, label }: StealthRecipient): NamedPerson => ({
  name: label,
  owner: owner ?? label,
})
const payeeOf = (recipient: StealthRecipient) => personOf(recipient).owner.toLowerCase()

/** Before anything is sent. */
export const noteStealthPaid = (
  { account, keyring }: Payer,
  recipient: StealthRecipient,
  { stealthAddress: address }: StealthPlan,
): Promise<void> =>
  notePaidName(keyring, account.id, { payee: payeeOf(recipient), address, name: recipient.label })

/** The payment as the list has it: at the address of an equal one to the same person whose end nobody has seen, if any. */
export async function asPaidBefore(
  payer: Payer,
  recipient: StealthRecipient,
  plan: StealthPlan,
): Promise<Repeatable> {
  const next = { ...payerOn(monadChain(), payer.account), ...paidOut(plan) }
  const paid = (await withTimeout(paidNames(payer.keyring, payer.account.id).read(), 3000)) ?? []
  const addresses = paid.filter(({ payee }) => payee === payeeOf(recipient)).map(({ address }) => address)
  const earlier = (await knownPayments()).find(
    ({ to, coin, amount, seen, end }) =>
      addresses.some((address) => address === to && address !== plan.stealthAddress) &&
      isSameCoin({ coin }, next) &&
      amount === next.amount &&
      !seen &&
      (!end || end.is === 'done'),
  )
  return { ...next, to: earlier?.to ?? next.to }
}
