import {
  SETTLEMENT_CHAIN_IDS,
  SETTLEMENT_CHAINS,
  type SettlementChainId,
} from '#app/settings/settlementChains.ts'
import { ChainIcon } from '#app/ui/ChainIcon.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { chainLabel } from '#chains/chainLabel.ts'
import { paySum } from '#swap/review/quotedTrade.ts'

import type { Sale } from './planSale.ts'
import { useSellT } from './texts.ts'

export function OtherHomes({ sale, onChoose }: { sale: Sale; onChoose: (id: SettlementChainId) => void }) {
  const t = useSellT()
  const { pay, amountRaw, home } = sale
  return (
    <>
      <WarningBox title={t('sell.noHome.title')}>
        {t('sell.noHome.body', { sum: paySum(amountRaw, pay), chain: chainLabel(pay.chainId) })}
      </WarningBox>
      <Section title={t('sell.noHome.elsewhere')}>
        <Rows>
          {SETTLEMENT_CHAIN_IDS.filter((id) => id !== home.chainId && id !== pay.chainId).map((id) => (
            <Row
              key={id}
              mark={<ChainIcon chainId={id} size={36} />}
              name={SETTLEMENT_CHAINS[id].symbol}
              note={t('sell.noHome.option', { chain: SETTLEMENT_CHAINS[id].name })}
              go
              onClick={() => onChoose(id)}
            />
          ))}
        </Rows>
      </Section>
    </>
  )
}
