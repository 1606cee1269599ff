import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { ComingPanel } from '#app/ui/ComingPanel.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { holdingKey, isNativeCoin } from '#portfolio/core/holdingKey.ts'
import { useExternalBalances } from '#portfolio/external/useExternalBalances.ts'
import { useHoldingSend } from '#portfolio/useHoldingSend.ts'

import { ExternalTokenDetail } from './ExternalTokenDetail.tsx'

const AlgorandTokenDetail = lazyScreen(
  () => import('#otherchains/algorand/AlgorandTokenDetail.tsx').then((file) => file.AlgorandTokenDetail),
  ComingPanel,
)

/** It follows the balance while it is open. */
export function HoldingPanel({ holding, account, onClose }: PanelProps<'holding'>) {
  const { data } = useExternalBalances(account)
  const { openSend } = useHoldingSend()
  if (holding.algorandAsset || isNativeCoin(holding, 'ALGO')) {
    const { assetId = '0', accountType = 'pera' } = holding.algorandAsset ?? {}
    return (
      <AlgorandTokenDetail
        account={account}
        accountType={accountType}
        assetId={BigInt(assetId)}
        onClose={onClose}
      />
    )
  }
  const row = data
    ? (data.find((one) => holdingKey(one) === holdingKey(holding)) ?? emptied(holding))
    : holding
  return <ExternalTokenDetail row={row} account={account} onClose={onClose} onSend={() => openSend(row)} />
}

/** A token leaves the list with its last unit. */
function emptied(holding: ExternalHolding): ExternalHolding {
  const { stale: _stale, staleSince: _since, priceStale: _price, ...row } = holding
  return { ...row, amount: 0, raw: 0n, usd: 0 }
}
