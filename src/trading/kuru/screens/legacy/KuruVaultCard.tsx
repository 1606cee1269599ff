import { useState } from 'react'

import { AddressText } from '#app/ui/AddressText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Section } from '#app/ui/Section.tsx'
import { formatAmount } from '#lib/format/amount.ts'
import { formatPercent } from '#lib/format/percent.ts'
import type { KuruMarket } from '#trading/kuru/legacy/kuruProtocol.ts'
import {
  depositToVault,
  type KuruVaultPosition,
  readVaultPosition,
  withdrawFromVault,
} from '#trading/kuru/legacy/kuruVault.ts'
import { ReadFailure } from '#trading/kuru/screens/ReadFailure.tsx'
import { type KuruDesk, useKuruRead } from '#trading/kuru/screens/useKuruDesk.ts'

import { useKuruV1T } from './texts.ts'

const EMPTY = { base: '', quote: '' }

export function KuruVaultCard({ desk, market }: { desk: KuruDesk; market: KuruMarket }) {
  const t = useKuruV1T()
  const [amounts, setAmounts] = useState(EMPTY)
  const { data: vault, error } = useKuruRead(
    ['vault', desk.owner, market.address],
    () => readVaultPosition(desk.owner, market),
    { everyMs: Infinity },
  )
  const shares = vault?.shares ?? 0n
  const isTyped = Number(amounts.base) > 0 || Number(amounts.quote) > 0
  const done = (hash: string) => {
    setAmounts(EMPTY)
    return t('markets.vault.done', { hash: hash.slice(0, 10) })
  }
  return (
    <Columns>
      <Section title={t('markets.vault.title', { market: market.label })}>
        {vault && <VaultFacts vault={vault} market={market} />}
        <ReadFailure error={error} again={() => void desk.refresh()} />
        {!vault && !error && <p className="z-text">{t('markets.vault.reading')}</p>}
      </Section>
      <Section title={t('markets.vault.depositBoth')}>
        <div className="z-group">
          {(['base', 'quote'] as const).map((side) => (
            <NumberField
              key={side}
              label={t('markets.vault.deposit')}
              unit={market[side]}
              value={amounts[side]}
              onChange={(text) => setAmounts({ ...amounts, [side]: text })}
            />
          ))}
          <Notice tone="wait" icon="warn">
            {t('markets.vault.retiring')}
          </Notice>
          <p className="z-note">{t('markets.vault.how')}</p>
          <ConfirmButton
            about={[amounts]}
            disabled={desk.blocked || desk.earlier !== undefined || !isTyped}
            onClick={() =>
              desk.run((trader) => depositToVault(trader, market, amounts.base, amounts.quote), done)
            }
          >
            {t('markets.vault.deposit')}
          </ConfirmButton>
          <BigButton
            variant="ghost"
            disabled={desk.blocked || shares === 0n}
            onClick={() => desk.run((trader) => withdrawFromVault(trader, market, shares), done)}
          >
            {t('markets.vault.withdrawAll')}
          </BigButton>
        </div>
      </Section>
    </Columns>
  )
}

function VaultFacts({
  vault: { pool, position, vault },
  market,
}: {
  vault: KuruVaultPosition
  market: KuruMarket
}) {
  const t = useKuruV1T()
  const both = ({ base, quote }: typeof pool) =>
    `${formatAmount(base, 4)} ${market.base} + ${formatAmount(quote, 2)} ${market.quote}`
  return (
    <Facts
      pane
      facts={{
        [t('markets.vault.pool')]: both(pool),
        [t('markets.vault.share')]: (
          <>
            {both(position)} <small>{formatPercent(position.sharePct, 3)}</small>
          </>
        ),
        [t('markets.tab.vault')]: <AddressText address={vault} short />,
      }}
    />
  )
}
