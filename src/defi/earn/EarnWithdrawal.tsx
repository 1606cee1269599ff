import { commonT, useCommonT } from '#app/i18n/common.ts'
import { ActionSheet } from '#app/ui/flow/ActionSheet.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { formatAmount } from '#lib/format/amount.ts'

import { type EarnStrategy, USDC_DECIMALS } from './core/earnRecords.ts'
import { fetchWithdrawCalldata } from './earnClient.ts'
import { useEarnT } from './texts.ts'
import { usdcReceived } from './usdcReceived.ts'
import { earnFacts, earnReceiptUrl, useEarnFlow } from './useEarnFlow.ts'

interface EarnWithdrawalProps {
  account: WalletAccount
  strategy: EarnStrategy
  onClose: () => void
}

export function EarnWithdrawal({ account, strategy, onClose }: EarnWithdrawalProps) {
  const t = useEarnT()
  const common = useCommonT()
  const amount = formatAmount(strategy.usd, 2)
  const flow = useEarnFlow(account, 'withdraw', async () => [
    { kind: 'withdraw' },
    await fetchWithdrawCalldata(strategy.id),
  ])
  return (
    <ActionSheet
      panel
      flow={flow}
      onClose={onClose}
      form={{ title: t('earn.withdraw'), text: strategy.name, button: common('act.continue') }}
      review={(plan) => ({
        title: t('earn.check.withdraw'),
        lead: {
          mark: <TokenIcon symbol="USDC" trust="verified" />,
          label: commonT('common.getAbout'),
          amount,
          symbol: 'USDC',
          note: strategy.name,
        },
        facts: earnFacts(plan),
        button: t('earn.withdrawAll'),
        doing: t('earn.withdrawing'),
      })}
      done={(done, plan) => {
        const got = usdcReceived(plan, done, account.evmAddress as Hex)
        const facts =
          got > 0n
            ? { [t('earn.got')]: `${formatAmount(displayNumber(got, USDC_DECIMALS), 6)} USDC` }
            : { [commonT('common.getAbout')]: `${amount} USDC` }
        return { title: t('earn.withdrawn'), facts }
      }}
      receiptUrl={earnReceiptUrl}
    />
  )
}
