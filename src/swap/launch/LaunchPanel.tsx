import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { transactionPage } from '#core/chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { attempt } from '#lib/attempt.ts'
import { addAcquiredToken } from '#portfolio/acquiredTokens.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { NADFUN_DECIMALS } from '#portfolio/launchpads/core/nadFunToken.ts'
import { readNadFunLaunchConfig } from '#portfolio/launchpads/nadFunReads.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import { nadFunLaunchedToken } from '#swap/curve/nadFunCalldata.ts'

import { LaunchFields } from './LaunchFields.tsx'
import { launchNadFunCoin } from './launchNadFunCoin.ts'
import { launchedPage, launchReview, monText } from './launchPages.tsx'
import { firstBuyOf, type LaunchForm, type LaunchPlan, prepareLaunch } from './prepareLaunch.ts'
import { launchT, useLaunchT } from './texts.ts'

type Launched = Extract<EvmOutcome, { is: 'done' }>

const EMPTY: LaunchForm = {
  name: '',
  symbol: '',
  image: undefined,
  description: '',
  twitter: '',
  telegram: '',
  website: '',
  firstBuyMon: '',
  feeSplit: 'creator',
}

/** Launches a coin on nad.fun's curve, with an optional first buy in the same transaction. */
export function LaunchPanel({
  account,
  portfolio,
  onClose,
}: PanelProps<'launch'> & { portfolio: Portfolio | undefined }) {
  const t = useLaunchT()
  const common = useCommonT()
  const [form, setForm] = useState(EMPTY)
  const [status, setStatus] = useState<string>()
  const [agreedTo, setAgreedTo] = useState<LaunchPlan>()
  const config = useQuery({
    queryKey: ['nadfun-launch-config'],
    queryFn: () => readNadFunLaunchConfig(),
  }).data
  const flow = useFlow<LaunchPlan, Launched>({
    plan: () => prepareLaunch(account.evmAddress, form, setStatus),
    act: (plan, onProgress) => launchNadFunCoin(plan, { account, keyring, onProgress }),
  })
  const { now } = flow
  const token =
    now.at === 'ended' && now.ending.is === 'done'
      ? nadFunLaunchedToken(now.ending.result.receipt.logs)
      : null
  useTracked(token, form.symbol)

  const held =
    portfolio?.rows.find((row) => row.chainId === 'monad' && row.token.address === 'native')?.raw ?? 0n
  const cost = config && { deployFee: config.deployFee, firstBuy: firstBuyOf(form.firstBuyMon) ?? 0n, held }
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title: t('launch.title'),
        text: t('launch.intro'),
        button: common('act.review'),
        missing: missingIn(form, cost),
        note: now.at === 'quoting' ? status : undefined,
        children: (
          <>
            <LaunchFields form={form} onChange={setForm} />
            <WarningBox tone="info">
              {cost ? costText(cost) : t(cost === null ? 'launch.err.noConfig' : 'launch.readingFee')}
              <br />
              {t('launch.permanent')}
            </WarningBox>
          </>
        ),
      }}
      review={(plan) =>
        launchReview(plan, {
          checked: agreedTo === plan,
          onChange: (on) => setAgreedTo(on ? plan : undefined),
        })
      }
      done={(_, plan) => launchedPage(plan, token)}
      receiptUrl={(hash) => transactionPage('monad', hash)}
    />
  )
}

/** The new coin joins the holdings, also when its launch is only found later. */
function useTracked(address: string | null, symbol: string): void {
  const queries = useQueryClient()
  useEffect(() => {
    if (address)
      attempt(() => addAcquiredToken({ chainId: 'monad', address, symbol, decimals: NADFUN_DECIMALS }))
  }, [address, symbol])
  useEffect(() => () => refreshMoney(queries), [queries])
}

/** In wei. */
type Cost = Readonly<Record<'deployFee' | 'firstBuy' | 'held', bigint>>

function missingIn({ name, symbol }: LaunchForm, cost: Cost | null | undefined): string | undefined {
  if (!name.trim() || !symbol) return launchT('launch.err.unnamed')
  if (!cost || cost.deployFee + cost.firstBuy <= cost.held) return undefined
  return launchT('launch.notEnough', { amount: monText(cost.deployFee + cost.firstBuy) })
}

function costText({ deployFee, firstBuy, held }: Cost) {
  const sums = {
    deploy: monText(deployFee),
    buy: monText(firstBuy),
    total: monText(deployFee + firstBuy),
    held: monText(held),
  }
  const text = launchT(firstBuy > 0n ? 'launch.costWithBuy' : 'launch.cost', sums)
  return renderRichText(text, { b: (sum) => <strong>{sum}</strong> })
}
