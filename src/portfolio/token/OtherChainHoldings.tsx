import { usePanels } from '#app/navigation/usePanels.ts'
import { More } from '#app/ui/More.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { holdingKey } from '#portfolio/core/holdingKey.ts'
import type { ExternalView } from '#portfolio/core/homeFacts.ts'
import { isMoney } from '#portfolio/core/holdingPicture.ts'
import { canSendHolding } from '#portfolio/core/holdingSendTarget.ts'
import { useExternalView } from '#portfolio/external/useExternalBalances.ts'
import { useHoldingSend } from '#portfolio/useHoldingSend.ts'

import { ExternalHoldingRow } from './ExternalHoldingRow.tsx'
import { useTokenT } from './texts.ts'
import { useOpenHolding } from './useOpenHolding.ts'

export interface OtherChainHoldingsProps {
  held: readonly ExternalHolding[]
  opens: 'holding' | 'holdingsend'
  /** All of them, with those that nobody could read. */
  view: ExternalView
}

/** Each opens its own send screen, or its page with all that can be done. */
export function OtherChainHoldings({
  held,
  opens,
  folded = false,
}: Omit<OtherChainHoldingsProps, 'view'> & { folded?: boolean }) {
  const t = useTokenT()
  const openHolding = useOpenHolding()
  const { openSend } = useHoldingSend()
  if (held.length === 0) return null
  const title = t('list.elsewhere')
  const rows = (
    <div className="z-pane z-rows">
      {held.map((holding) => (
        <ExternalHoldingRow
          key={holdingKey(holding)}
          row={holding}
          more=""
          pinned={false}
          onOpen={() => (opens === 'holding' ? openHolding : openSend)(holding)}
        />
      ))}
    </div>
  )
  return folded ? <More title={title}>{rows}</More> : <Section title={title}>{rows}</Section>
}

/** The most valuable first. */
export function useOtherChainHoldings(
  account: WalletAccount,
  opens: OtherChainHoldingsProps['opens'],
): OtherChainHoldingsProps {
  const view = useExternalView(account)
  const { has } = usePanels()
  const held = [...view.publicRows, ...view.privateRows]
    .filter(isMoney)
    .filter((holding) => opens === 'holding' || canSendHolding(holding))
    .toSorted((one, other) => (other.usd ?? 0) - (one.usd ?? 0))
  return { held: has(opens) ? held : [], opens, view }
}
