import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { useFlow } from '#app/ui/flow/useFlow.ts'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { tooMuch } from '#chains/tooMuch.ts'
import { movableRaw } from '#core/chains/gasReserve.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { attempt } from '#lib/attempt.ts'
import { addAcquiredToken } from '#portfolio/acquiredTokens.ts'
import { type Holding, holdingIn } from '#portfolio/core/holdingIn.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { NADFUN_DECIMALS } from '#portfolio/launchpads/core/nadFunToken.ts'
import { readNadFunLaunchConfig } from '#portfolio/launchpads/nadFunReads.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import { coinPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { nadFunLaunchedToken } from '#swap/curve/nadFunCalldata.ts'

import { LaunchFields } from './LaunchFields.tsx'
import { launchNadFunCoin } from './launchNadFunCoin.ts'
import { launchedPage, launchReview, monText } from './launchPages.tsx'
import { firstBuyOf, type LaunchForm, type LaunchPlan, prepareLaunch } from './prepareLaunch.ts'
import { launchT, useLaunchT } from './texts.ts'

const MON = { chainId: 'monad', address: 'native', symbol: 'MON', decimals: NADFUN_DECIMALS }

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

export function LaunchPanel({
  account,
  portfolio,
  onClose,
}: PanelProps<'launch'> & { portfolio: Portfolio | undefined }) {
  const t = useLaunchT()
  const title = usePanelName()('launch')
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

  const held = holdingIn(portfolio, MON)
  const firstBuy = firstBuyOf(form.firstBuyMon) ?? 0n
  const total = config ? config.deployFee + firstBuy : 0n
  const isUnnamed = !form.name.trim() || !form.symbol
  const isShort = !isUnnamed && held !== undefined && total > movableRaw(held)
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{
        title,
        text: t('launch.intro'),
        button: common('act.review'),
        missing: isUnnamed
          ? t('launch.err.unnamed')
          : isShort
            ? tooMuch(held, total, t('launch.notEnough', { amount: monText(total) }))
            : undefined,
        feeOn: isShort ? { network: 'monad', missing: total - movableRaw(held) } : undefined,
        note: now.at === 'quoting' ? status : undefined,
        children: (
          <>
            <LaunchFields form={form} onChange={setForm} />
            <WarningBox tone="info">
              {config
                ? costText(config.deployFee, firstBuy, held)
                : t(config === null ? 'launch.err.noConfig' : 'launch.readingFee')}
              <br />
              {t('launch.permanent')}
            </WarningBox>
          </>
        ),
      }}
      review={(plan) =>
        launchReview(plan, coinPriceOf('monad', portfolio), {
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

function costText(deployFee: bigint, firstBuy: bigint, held: Holding | undefined) {
  const sums = {
    deploy: monText(deployFee),
    buy: monText(firstBuy),
    total: monText(deployFee + firstBuy),
    held: held ? monText(held.raw) : '—',
  }
  const text = launchT(firstBuy > 0n ? 'launch.costWithBuy' : 'launch.cost', sums)
  return renderRichText(text, { b: (sum) => <strong>{sum}</strong> })
}
