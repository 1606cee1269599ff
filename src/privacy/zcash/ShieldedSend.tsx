/*
 * Takes a recipient and an amount, has the engine propose a payment, and sends that very proposal
 * once the person has reviewed it and given the password. The form's state flows into `plan`,
 * whose result feeds the review, the record of the payment and `act`. Replies that aren't ok are
 * sorted by whether money may have left: `unsent` when it hasn't, an unsure outcome otherwise. An
 * unsure payment without an answer is offered to the network again from time to time and not built
 * a second time, since that could pay twice.
 */
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { useAccountName } from '#app/session/useAccountName.ts'
import { AmountField } from '#app/ui/AmountField.tsx'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { TextField } from '#app/ui/TextField.tsx'
import { ZcashIcon } from '#app/ui/ZcashIcon.tsx'
import type { NewPayment } from '#chains/payments.ts'
import { hasPaidPrivately } from '#chains/repeat/paidPrivately.ts'
import { usePaymentFlow } from '#chains/repeat/usePaymentFlow.tsx'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText, parseAmount } from '#lib/amounts/baseUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { type Failure, unsent, withFate } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'
import { useHomePrices } from '#send/rules/useHomePrices.ts'
import { usePayee } from '#send/rules/usePayee.ts'

import { keepShielded, shieldedPayment } from './keepShielded.ts'
import { proposeAll } from './proposeAll.ts'
import { useShieldedT } from './texts.ts'
import { usePhrase } from './usePhrase.tsx'
import { failureText, type ShieldedWallet } from './useShieldedWallet.ts'
import { type NativeFailure, type ShieldedProposal, zcashNative } from './zcashNative.ts'
import { ZEC_DECIMALS, zecText } from './zecText.ts'

/**
 * What the review shows and `act` sends, so that a change in the form afterwards can't alter it.
 * `zats` is what the recipient gets, with the fee apart.
 */
interface Plan extends ShieldedProposal {
  to: string
  zats: bigint
  payment: NewPayment
  /** A private payment to them has left before. */
  isKnown: boolean
}

/** The engine has handed it to the network. It doesn't say under which name. */
interface Sent {
  is: 'done'
}

const OFFER_EVERY_MS = 15_000

export function ShieldedSend({
  account,
  engineId,
  hdIndex,
  wallet,
  onClose,
}: {
  account: WalletAccount
  engineId: string
  hdIndex: number
  wallet: ShieldedWallet
  onClose: () => void
}) {
  const t = useShieldedT()
  const phrase = usePhrase(account.walletId)
  const common = useCommonT()
  const nameOf = useAccountName()
  const { party } = usePayee(account)
  const { priceOf } = useHomePrices(account)
  const worth = priceOf('zcash', { symbol: 'ZEC' })
  const [to, setTo] = useState('')
  const [amount, setAmount] = useState('')
  const [isAll, setIsAll] = useState(false)
  const raw = parseAmount(amount, ZEC_DECIMALS)
  // Text that doesn't parse, such as one with too many decimals, counts as 0 and so keeps the
  // review shut.
  const zats = typeof raw === 'bigint' ? raw : 0n
  // Only this part of the balance can be spent here; `legacy` and `pending` don't count. Without a
  // summary it is 0.
  const available = wallet.summary?.ironwood ?? 0n
  const sumOf = (plan: Plan) => `${zecText(plan.zats)} ZEC`

  const flow = usePaymentFlow<Plan, Sent>({
    pays: ({ payment }) => payment,
    plan: async () => {
      // With Max the fee has to come out of the balance itself, so the amount is found by
      // `proposeAll` and not taken from the field.
      const reply = isAll
        ? await proposeAll(engineId, to, available)
        : await zcashNative.propose(engineId, to, zats)
      if (!reply.ok) {
        // Some refusals are solved on another page.
        if (wallet.leadsAway(reply)) onClose()
        return new Declined(failureText(reply, t('zs.err.build')))
      }
      // The reply is spread last, so a `zats` in it replaces the typed one: after Max on 2.5 ZEC
      // with a fee of 10,000 zats the plan holds 249,990,000.
      const plan = { to, zats, ...reply }
      const coins = displayNumber(plan.zats, ZEC_DECIMALS)
      const payment = shieldedPayment(account, { to, amount: coins, usd: worth && worth * coins })
      // Asked before `act` notes this payment as made; later it would find itself and call anyone
      // known.
      return { ...plan, payment, isKnown: await hasPaidPrivately({ account, keyring }, to) }
    },
    act: async (plan, onProgress) => {
      // The phrase is asked for before anything is listed, so backing out here leaves no record of
      // a payment.
      const words = await phrase.ask(t('zs.review.why'), t('zs.review.button', { sum: sumOf(plan) }))
      if (words === undefined) return new Declined(t('zs.notConfirmed'))
      const send = async (): Promise<Sent | Failure<Sent>> => {
        const reply = await zcashNative.send(plan.proposal, words, hdIndex)
        void wallet.sync()
        return reply.ok ? { is: 'done' } : fateOf(reply)
      }
      return keepShielded(account, plan.payment, onProgress, send)
    },
  })
  const fateOf = (reply: NativeFailure): Failure<Sent> => {
    // A built transaction may be out even if the reply is a refusal, and silence proves nothing.
    // Both are unsure, and get a status check.
    if (reply.built || !reply.answered) return offeredAgain(new UserError(t('zs.err.noAnswer')), reply.built)
    // A proposal that is gone isn't taken as proof that nothing left. It ends unsure as well, but
    // with no status check to follow.
    if (reply.code === 'proposal_gone') throw withFate(new UserError(t('zs.res.gone')), 'unsure')
    if (reply.code === 'stale' || reply.code === 'behind')
      return unsent(new UserError(t(`zs.err.${reply.code}`)))
    return unsent(new UserError(failureText(reply, t('zs.res.failed'))))
  }

  // After Max the plan goes by the balance of that moment, so one that has shrunk since doesn't
  // block the review.
  const tooMuch = !isAll && zats > available && t('zs.send.over', { amount: zecText(available) })
  const missing = to === '' || zats === 0n || tooMuch ? t('zs.err.enter') : undefined
  return (
    <>
      <ActionSheet
        panel
        flow={flow}
        onClose={onClose}
        form={{
          title: t('zs.send.title'),
          button: t('zs.send.review'),
          missing,
          children: (
            <>
              <TextField
                code
                label={t('zs.send.to')}
                placeholder={t('zs.send.toPlaceholder')}
                value={to}
                onChange={(text) => setTo(text.trim())}
              />
              <AmountField
                label={t('zs.send.amount')}
                value={amount}
                onChange={(text) => {
                  setAmount(text)
                  // Any typing ends Max, or the plan would ignore the new amount.
                  setIsAll(false)
                }}
                onMax={() => {
                  setAmount(amountText(available, ZEC_DECIMALS))
                  setIsAll(true)
                }}
                coin="ZEC"
                balance={zecText(available)}
                error={raw === 'tooFine' ? t('zs.send.tooFine') : tooMuch}
              />
            </>
          ),
        }}
        review={(plan) => ({
          title: t('zs.review.title'),
          lead: {
            mark: <ZcashIcon size={44} />,
            amount: zecText(plan.zats),
            symbol: 'ZEC',
            note:
              worth === null ? undefined : `≈ ${formatUsd(worth * displayNumber(plan.zats, ZEC_DECIMALS))}`,
          },
          party: party({
            network: 'zcash',
            to: plan.to,
            isGiven: plan.isKnown,
            fee: { fee: Number(plan.fee), amount: Number(plan.zats), feeUsd: null },
          }),
          facts: {
            [t('zs.review.fee')]: `${zecText(plan.fee)} ZEC`,
            [common('common.from')]: nameOf(account),
          },
          after: <p className="z-note">{t('zs.review.note')}</p>,
          button: t('zs.review.button', { sum: sumOf(plan) }),
          doing: t('zs.sending'),
          back: t('zs.review.change'),
        })}
        done={(_, plan) => ({
          title: t('zs.res.sent', { sum: sumOf(plan) }),
          facts: { [t('zs.send.to')]: shortAddress(plan.to) },
        })}
        unsure={(plan) => ({ facts: { [shortAddress(plan.to)]: sumOf(plan) } })}
      />
      {phrase.sheet}
    </>
  )
}

/** The engine offers the same transaction again. Unless one was built, its "ok" may mean that there is none. */
function offeredAgain(error: Error, isBuilt: boolean): Failure<Sent> {
  // Starts at the failure, so the first new offer comes 15 seconds later at the earliest.
  let offeredAtMs = Date.now()
  const checkStatus = async (): Promise<Sent | undefined> => {
    if (Date.now() - offeredAtMs < OFFER_EVERY_MS) return undefined
    // Set before the wait, so a check that comes in meanwhile doesn't offer it twice.
    offeredAtMs = Date.now()
    const { ok } = await zcashNative.rebroadcast()
    return ok && isBuilt ? { is: 'done' } : undefined
  }
  return { is: 'unsure', hash: '', pending: false, error: withFate(error, 'unsure'), checkStatus }
}
