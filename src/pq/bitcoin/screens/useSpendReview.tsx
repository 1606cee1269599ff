import { joinSentences } from '#app/i18n/joinSentences.ts'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { PqbtcPlan } from '#core/pq/bitcoin/vaultRecords.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatSats } from '#pq/bitcoin/chain/btcAmount.ts'
import { pickEstimateBackend } from '#pq/bitcoin/search/measurePqbtcDevice.ts'
import { tryRateText } from '#pq/bitcoin/search/searchTexts.ts'
import type { VaultSpend } from '#pq/bitcoin/spend/spendPqbtcPlan.ts'
import { isLongSearchLevel } from '#pq/bitcoin/spend/vaultLevels.ts'
import { useHomePrices } from '#send/rules/useHomePrices.ts'
import { usePayee } from '#send/rules/usePayee.ts'
import { useSendT } from '#send/texts.ts'
import { worthText } from '#send/worthText.ts'

import { LongSearchWarning } from './LongSearchWarning.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { usePqbtcT } from './texts.ts'
import type { Vault } from './useVault.ts'
import { btcText, estimateWords, levelBadge, networkName } from './vaultWords.ts'

interface ReviewOptions {
  isAgreed: boolean
  setIsAgreed: (yes: boolean) => void
  isAsked: (spend: VaultSpend) => boolean
}

export function useSpendReview(vault: Vault, { isAgreed, setIsAgreed, isAsked }: ReviewOptions) {
  const t = usePqbtcT()
  const sendT = useSendT()
  const { party } = usePayee(vault.account)
  const { priceOf } = useHomePrices(vault.account)
  return (spend: VaultSpend): ReviewPage => {
    const { plan, toAddress } = spend
    const pay = plan.outputs.find(({ role }) => role === 'pay')?.value ?? '0'
    const change = plan.outputs.find((output) => output.role === 'change')
    const usd = usdValueOf(BigInt(pay), 8, priceOf('bitcoin', { symbol: 'BTC' }))
    const isLong = isLongSearchLevel(plan.level)
    const agree = {
      text: t(isLong ? 'review.understandSlow' : 'review.understandFast'),
      checked: isAgreed,
      onChange: setIsAgreed,
    }
    return {
      title: sendT('review.title'),
      lead: {
        mark: <TokenIcon symbol="BTC" />,
        amount: formatSats(pay),
        symbol: 'BTC',
        // Coins of a test network are worth nothing.
        note:
          vault.network === 'mainnet'
            ? worthText(usd, { chain: 'Bitcoin', symbol: 'BTC' })
            : networkName(vault.network),
      },
      party: party({
        network: 'bitcoin',
        to: toAddress,
        // Back to the ordinary address is no mistake.
        isGiven: isAsked(spend) || toAddress === vault.account.bitcoinAddress,
        fee: { fee: Number(plan.fee), amount: Number(pay), feeUsd: null },
      }),
      children: isLong ? (
        <LongSearchWarning agree={agree} />
      ) : (
        <WarningBox title={t('fast.title')} agree={agree}>
          {t('fast.note')}
        </WarningBox>
      ),
      facts: {
        [t('review.estimate')]: <Estimate vault={vault} plan={plan} />,
        [t('review.fee')]: (
          <>
            {btcText(plan.fee)}
            <small>
              {joinSentences(
                t('review.feeDetail', {
                  rate: formatAmount(plan.feeRate, 2),
                  vsize: formatAmount(plan.vsize),
                }),
                t('send.feeFinal'),
              )}
            </small>
          </>
        ),
        [t('review.change')]: change?.role === 'change' && (
          <>
            {btcText(change.value)}
            <small>
              {t('review.changeDetail', {
                level: levelBadge(change.change.level),
                address: shortAddress(change.address),
              })}
            </small>
          </>
        ),
        [t('review.anchor')]: (
          <>
            240 sat<small>{t('review.anchorNote')}</small>
          </>
        ),
        [t('review.level')]: levelBadge(plan.level),
      },
      missing: isAgreed ? (vault.device ? undefined : t('level.measuring')) : t('review.agree'),
      button: t('review.start', { amount: btcText(pay) }),
      doing: t('run.starting'),
      note: t('pending.dropNote'),
      back: t('review.back'),
    }
  }
}

function Estimate({ vault, plan }: { vault: Vault; plan: PqbtcPlan }) {
  const t = usePqbtcT()
  const { device, isMeasuring, measureAgain } = vault
  if (!device) return t('level.measuring')
  const { kind, rate, estimate } = pickEstimateBackend(device, plan.expectedTries)
  const { typical, low, high } = estimateWords(estimate)
  const label = kind === 'webgpu' ? (device.gpu?.adapter ?? '') : String(device.cpu.threads)
  const backend = t(`review.backend.${kind}`, { label })
  return (
    <>
      {t('review.estimateValue', { typical })}
      <small>
        {joinSentences(
          t('review.estimateRange', { low, high, rate: tryRateText(rate), backend }),
          !device.gpu && t('review.noGpu'),
        )}{' '}
        {isMeasuring ? (
          t('level.measuring')
        ) : (
          <LinkButton onClick={measureAgain}>{t('review.remeasure')}</LinkButton>
        )}
      </small>
    </>
  )
}
