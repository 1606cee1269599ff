/*
 * Confirms and sends a claim from an opened Tavrisk. `plan` turns the destination into a request,
 * either a withdrawal to a public address or a send into the owner's own private balance, and adds
 * the fee. The review shows that plan, and `act` passes the same request to `claimTavrisk` along
 * with the skips and the number of steps that the person saw.
 */
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { Declined } from '#app/ui/flow/flow.ts'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { feeV2 } from '#core/privacy/confidential/confidentialProtocol.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import type { Done } from '#lib/outcome.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { updateFee } from '#privacy/confidential/account/updateFee.ts'
import { claimTavrisk } from '#privacy/confidential/bearer/claimTavrisk.ts'
import { registrationMatches, v3Registration } from '#privacy/confidential/contracts/registrations.ts'
import { formatHidden } from '#privacy/confidential/formatHidden.ts'
import { confidentialKeysFor } from '#privacy/confidential/keys.ts'
import type { V3Request } from '#privacy/confidential/v3/prepareUpdateV3.ts'
import { useHomePrices } from '#send/rules/useHomePrices.ts'
import { usePayee } from '#send/rules/usePayee.ts'
import { worthText } from '#send/worthText.ts'

import type { Opened } from './TavriskOpenTab.tsx'
import { useTavT } from './texts.ts'

/**
 * `fee` is `undefined` where a relay pays; the review then shows the sponsored text instead of a
 * sum.
 */
interface ClaimPlan {
  readonly request: V3Request
  readonly fee: bigint | undefined
}

export function ClaimSheet({
  owner,
  opened: { tavrisk, token, wrapper },
  amount,
  steps,
  skips,
  destination,
  onClose,
}: {
  owner: ConfidentialOwner
  opened: Opened
  amount: bigint
  /** How many transactions it takes, as the person has been told. */
  steps: number
  /**
   * Indexes of the unreadable entries that the person agreed to pass over; empty when there was no
   * such consent.
   */
  skips: readonly bigint[]
  /** A public address; without one the money goes into the own private balance. */
  destination: Hex | undefined
  onClose: () => void
}) {
  const t = useTavT()
  const { party } = usePayee(owner.account)
  const { priceOf } = useHomePrices(owner.account)
  const { symbol, hidden, decimals, native } = token
  // The native coin is looked up by its symbol alone, without a token address.
  const price = priceOf('monad', { symbol, ...(!native && { token: token.token }) })
  const own = owner.account.evmAddress as Hex
  const asText = (sum: bigint) => formatHidden(sum, decimals)
  const button = t('tav.check.take', { amount: `${asText(amount)} ${hidden}` })
  const flow = useFlow<ClaimPlan, Done>({
    atOnce: true,
    plan: async () => {
      // Covers one update. The review multiplies it by `steps`, so a claim in 3 transactions shows
      // three times this sum as the most it can cost.
      const fee = await updateFee(own, { isLarge: true })
      if (destination) return { fee, request: { withdraw: { to: destination, amount, asNative: native } } }
      // The private balance can take the money only if the owner's address is registered under the
      // keys derived here. Otherwise the note would be sealed to a key that this owner's keys
      // don't match, so the plan is declined with a text that asks to open the account first.
      const registration = await v3Registration(own)
      if (!registration || !registrationMatches(registration, await confidentialKeysFor(owner)))
        return new Declined(t('tav.err.openFirst'))
      const { tag, kemKey } = registration
      return { fee, request: { send: { to: own, amount, tag, kemKey } } }
    },
    // `limit` holds the claim to the number of transactions shown. If the queue has grown so that
    // the last permitted one still can't pay, `claimTavrisk` throws instead of adding another.
    act: (plan, onProgress) =>
      claimTavrisk(
        { ...owner, intent: plan, mostFee: plan.fee, onProgress },
        { tavrisk, wrapper, request: plan.request, confirmedSkips: skips, limit: steps },
      ),
  })
  // The lead shows the amount before the protocol's fee. What arrives is filled in only for a
  // public destination, with `feeV2` taken off. The party appears only for somebody else's
  // address; the owner's own is shown in short form among the facts.
  return (
    <ActionSheet
      flow={flow}
      onClose={onClose}
      form={{ title: t('tav.check.title'), button }}
      review={({ fee }) => ({
        title: t('tav.check.title'),
        lead: {
          mark: <TokenMark chainId="monad" address={native ? 'native' : token.token} symbol={symbol} />,
          amount: asText(amount),
          symbol: hidden,
          note: worthText(usdValueOf(amount, decimals, price), { chain: 'Monad', symbol }),
        },
        ...(destination &&
          destination !== own && {
            party: party({ network: 'monad', to: destination, coin: native ? undefined : token.token }),
          }),
        facts: {
          [t('tav.check.into')]: destination
            ? destination === own && shortAddress(own)
            : t('tav.open.toHidden'),
          [t('tav.check.arrives')]: destination && `${asText(amount - feeV2(amount))} ${symbol}`,
          [t('tav.check.transactions')]: steps > 1 && String(steps),
          [t('tav.check.fee')]:
            fee === undefined
              ? t('tav.check.sponsored')
              : t('tav.check.atMost', { amount: formatHidden(fee * BigInt(steps), 18) }),
        },
        button,
        doing: t('tav.check.doing'),
      })}
      done={() => ({
        title: destination
          ? t('tav.done.unwrapped', { address: shortAddress(destination) })
          : t('tav.done.hidden', { amount: asText(amount), hidden }),
      })}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}
