import { useCommonT } from '#app/i18n/common.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { AmountLead } from '#app/ui/AmountLead.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { PQ_HOT_KEY_MAX_USES } from '#core/pq/pqNetworks.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatAmount, formatFineAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { PqNewness } from '#pq/screens/PqNewness.tsx'
import { coinSum, sumOf } from '#pq/screens/sums.ts'
import { usePqT } from '#pq/screens/texts.ts'
import { pqSolRotateSoon } from '#pq/solana/loadPqSolanaVault.ts'

import { usePqVaultT } from './texts.ts'
import type { VaultTaskProps } from './VaultTask.ts'

export type VaultTaskName = 'send' | 'swap' | 'replace' | 'cleanup'

type VaultHomeProps = Pick<VaultTaskProps, 'view' | 'vault' | 'portfolio' | 'onClose'> & {
  onTask: (task: VaultTaskName) => void
}

/** What the vault holds, its address, and the ways on. */
export function VaultHome({ view, vault, portfolio, onTask, onClose }: VaultHomeProps) {
  const t = usePqVaultT()
  const pq = usePqT()
  const common = useCommonT()
  const { chain, coin, tokens } = view
  const { info, state, vaultLamports, payerLamports } = vault
  const { has, open } = usePanels()
  const holding = portfolio?.rows.find((row) => row.chainId === 'solana' && row.token.address === 'native')
  const fund = () => open('send', { initial: holding, initialTo: info.vault })
  const isEmpty = vaultLamports === 0n && tokens.length === 0 && has('send')
  const usd = usdValueOf(vaultLamports, coin.decimals, usdPriceOf(portfolio, coin))
  return (
    <Panel label={t('title')} onClose={onClose}>
      <PanelBar title={t('title')} note={chain.name} onClose={onClose} />
      <Columns>
        <div className="z-group">
          <AmountLead
            mark={<TokenMark {...coin} />}
            amount={formatFineAmount(displayNumber(vaultLamports, coin.decimals))}
            symbol={coin.symbol}
            note={usd !== null && pq('worth', { usd: formatUsd(usd) })}
          />
          <AddressBlock label={t('address')} address={info.vault} note={t('addressNote')} oneOfMany />
        </div>
        <div className="z-group">
          <PqNewness />
          {tokens.length > 0 && (
            <Section title={t('tokens')}>
              <Rows>
                {tokens.map((token) => (
                  <Row
                    key={token.address}
                    mark={<TokenMark {...token} />}
                    name={token.symbol}
                    value={sumOf(token.raw, token)}
                  />
                ))}
              </Rows>
            </Section>
          )}
          <Ways vault={vault} fund={isEmpty || !has('send') ? undefined : fund} onTask={onTask} />
          <Facts
            pane
            facts={{
              [pq('main')]: (
                <>
                  <Money>{coinSum(payerLamports, chain)}</Money>
                  <small>{t('mainNote')}</small>
                </>
              ),
              [pq('key')]: state
                ? pq('keyUses', {
                    index: state.hotIndex + 1,
                    used: formatAmount(state.hotUses),
                    max: formatAmount(PQ_HOT_KEY_MAX_USES),
                  })
                : pq('keyNew'),
            }}
          />
        </div>
      </Columns>
      <Footer stays>
        {isEmpty ? (
          <BigButton onClick={fund}>{pq('fund', coin)}</BigButton>
        ) : (
          <div className="z-pair">
            <BigButton onClick={() => onTask('send')}>{common('act.send')}</BigButton>
            <BigButton variant="ghost" onClick={() => onTask('swap')}>
              {common('act.swap')}
            </BigButton>
          </div>
        )}
      </Footer>
    </Panel>
  )
}

function Ways({
  vault: { state, heldSlots },
  fund,
  onTask,
}: Pick<VaultHomeProps, 'vault' | 'onTask'> & { fund: (() => void) | undefined }) {
  const t = usePqVaultT()
  const pq = usePqT()
  const isWorn = pqSolRotateSoon(state)
  if (!fund && !state && heldSlots.length === 0) return null
  return (
    <Rows>
      {fund && <Row icon="plus" name={pq('fund', { symbol: 'SOL' })} go onClick={fund} />}
      {state && (
        <Row
          icon="key"
          name={pq(isWorn ? 'replaceSoon' : 'replace')}
          note={pq('replaceNote')}
          pinned={isWorn}
          go
          onClick={() => onTask('replace')}
        />
      )}
      {heldSlots.length > 0 && (
        <Row
          icon="withdraw"
          name={t('cleanup.row')}
          note={t('cleanup.note')}
          go
          onClick={() => onTask('cleanup')}
        />
      )}
    </Rows>
  )
}
