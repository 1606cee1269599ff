/*
 * Confirms and sends the creation and funding of a Tavrisk. `plan` derives the keys, prepares the
 * payment and then works out the fee; `act` hands the payment to `fundTavrisk`. An earlier payment
 * counts as success in both: found while planning, it closes the sheet as funded, and found while
 * sending, it turns into a finished outcome.
 */
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import type { Done } from '#lib/outcome.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import type { ConfidentialOwner, PreparedUpdate } from '#privacy/confidential/ConfidentialVersion.ts'
import { updateFee } from '#privacy/confidential/account/updateFee.ts'
import {
  AlreadyFundedError,
  type Funding,
  fundTavrisk,
  prepareFunding,
} from '#privacy/confidential/bearer/fundTavrisk.ts'
import type { ConfidentialToken } from '#privacy/confidential/confidentialTokens.ts'
import { formatHidden } from '#privacy/confidential/formatHidden.ts'
import { confidentialKeysFor } from '#privacy/confidential/keys.ts'

import { useTavT } from './texts.ts'

/** The chain keeps the Tavrisk's whole key. */
const CREATION_GAS = 1_600_000n

interface FundPlan {
  readonly payment: PreparedUpdate
  readonly fee: bigint | undefined
}

export function FundSheet({
  owner,
  token,
  funding,
  onClose,
}: {
  owner: ConfidentialOwner
  token: ConfidentialToken
  funding: Funding
  onClose: (isFunded: boolean) => void
}) {
  const t = useTavT()
  const { symbol, hidden, decimals, native } = token
  const address = owner.account.evmAddress as Hex
  const sum = { amount: formatHidden(funding.amount, decimals), hidden }
  const flow = useFlow<FundPlan, Done>({
    atOnce: true,
    plan: async () => {
      const keys = await confidentialKeysFor(owner)
      try {
        // Has to come before `updateFee`, which throws when the account can't pay. In this order
        // an earlier payment is noticed even if no coin is left for another one.
        const payment = await prepareFunding(address, keys, funding)
        // Covers both steps together: 12_000_000n for a large update plus 1_600_000n for the
        // creation makes 13_600_000n gas.
        return { payment, fee: await updateFee(address, { isLarge: true, besides: CREATION_GAS }) }
      } catch (error) {
        // The parent learns that the money is there, and the error is still thrown so that no plan
        // comes out of this.
        if (error instanceof AlreadyFundedError) onClose(true)
        throw error
      }
    },
    act: async (plan, onProgress) => {
      const outcome = await fundTavrisk(
        { ...owner, intent: plan, mostFee: plan.fee, onProgress },
        funding,
        plan.payment,
      )
      // The second step's check reports through the outcome and doesn't throw here. The hash is
      // empty because this attempt sent no payment, and `receiptUrl` gives no link for an empty
      // hash.
      const isThere = outcome.is === 'unsent' && outcome.error instanceof AlreadyFundedError
      return isThere ? { is: 'done', hash: '' } : outcome
    },
  })
  return (
    <ActionSheet
      flow={flow}
      onClose={() => onClose(flow.now.at === 'ended' && flow.now.ending.is === 'done')}
      form={{ title: t('tav.create.check'), button: t('tav.create.fund', sum) }}
      review={({ fee }) => ({
        title: t('tav.create.check'),
        lead: {
          mark: <TokenMark chainId="monad" address={native ? 'native' : token.token} symbol={symbol} />,
          amount: sum.amount,
          symbol: hidden,
        },
        facts: {
          [t('tav.check.transactions')]: '2',
          [t('tav.check.fee')]:
            fee === undefined
              ? t('tav.check.sponsored')
              : t('tav.check.atMost', { amount: formatHidden(fee, 18) }),
        },
        button: t('tav.create.fund', sum),
        doing: t('tav.create.doing'),
      })}
      done={() => ({ title: t('tav.create.funded', sum) })}
      receiptUrl={(hash) => (hash ? transactionPage('monad', hash) : undefined)}
    />
  )
}
