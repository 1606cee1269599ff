import { joinSentences } from '#app/i18n/joinSentences.ts'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import type { EndPage } from '#app/ui/flow/EndView.tsx'
import type { ReviewPage } from '#app/ui/flow/ReviewView.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { networkFeeFact } from '#chains/networkFeeFact.tsx'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { NADFUN_DECIMALS } from '#portfolio/launchpads/core/nadFunToken.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import type { LaunchPlan } from './prepareLaunch.ts'
import { launchT as t } from './texts.ts'

export const monText = (wei: bigint): string => formatAmount(displayNumber(wei, NADFUN_DECIMALS))

export function launchReview(
  plan: LaunchPlan,
  coinPrice: number | null,
  agreement: { checked: boolean; onChange: (checked: boolean) => void },
): ReviewPage {
  const { coin, deployFee, firstBuy, networkFee, lacks } = plan
  return {
    title: t('launch.review'),
    lead: {
      label: t('launch.total'),
      mark: <TokenMark symbol="MON" chainId="monad" address="native" />,
      amount: monText(deployFee + firstBuy),
      symbol: 'MON',
    },
    children: lacks && (
      <WarningBox
        title={t(`launch.lacks.${lacks.what}`)}
        agree={{ ...agreement, text: t('launch.lacks.agree') }}
      >
        {joinSentences(lacks.why, t('launch.lacks.why'))}
      </WarningBox>
    ),
    facts: {
      [t('launch.name')]: coin.name,
      [t('launch.ticker')]: coin.symbol,
      [t('launch.deployFee')]: `${monText(deployFee)} MON`,
      [t('launch.firstBuy')]: firstBuy > 0n && `${monText(firstBuy)} MON`,
      [t('launch.feeTo')]: t(`launch.split.${coin.feeSplit}`),
      ...(networkFee && networkFeeFact(networkFee, 'monad', coinPrice)),
    },
    button: t('launch.btn', { ticker: `$${coin.symbol}` }),
    doing: t('launch.launching'),
    missing: lacks && !agreement.checked ? t('launch.lacks.missing') : undefined,
    note: t('launch.permanent'),
  }
}

export function launchedPage({ coin, vanity }: LaunchPlan, address: string | null): EndPage {
  const label = t('launch.address') + (vanity ? '' : ` · ${t('launch.plainAddress')}`)
  return {
    title: t('launch.live', { ticker: `$${coin.symbol}` }),
    text: t('launch.doneNote'),
    children: address && (
      <Rows>
        <CopyRow label={label} value={address} code />
      </Rows>
    ),
  }
}
