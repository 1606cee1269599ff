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
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import type { PqAccountState } from '#pq/account/loadPqAccount.ts'
import { pqHotKeyRotateSoon } from '#pq/core/pqGas.ts'

import { PqNewness } from './PqNewness.tsx'
import { coinSum, sumOf } from './sums.ts'
import { usePqT } from './texts.ts'
import type { PqAccountView } from './usePqAccount.ts'

export type PqTaskName = 'send' | 'swap' | 'nft' | 'replace' | 'deposit'

interface PqHomeProps {
  view: PqAccountView
  state: PqAccountState
  portfolio: Portfolio | undefined
  onTask: (task: PqTaskName) => void
  onClose: () => void
}

/** What the account holds, its address, and the ways on. */
export function PqHome({ view, state, portfolio, onTask, onClose }: PqHomeProps) {
  const t = usePqT()
  const common = useCommonT()
  const { net, chain } = view
  const network = chain.name
  const coin = { chainId: net, address: 'native', ...chain.gasToken }
  const { has, open } = usePanels()
  const holding = portfolio?.rows.find((row) => row.chainId === net && row.token.address === 'native')
  const fund = () => open('send', { initial: holding, initialTo: state.address })
  const isEmpty = state.balance === 0n && view.tokens.length === 0 && has('send')
  const usd = usdValueOf(state.balance, coin.decimals, usdPriceOf(portfolio, coin))
  return (
    <Panel label={t('title')} onClose={onClose}>
      <PanelBar title={t('title')} note={network} onClose={onClose} />
      <Columns>
        <div className="z-group">
          <AmountLead
            mark={<TokenMark {...coin} />}
            amount={formatFineAmount(displayNumber(state.balance, coin.decimals))}
            symbol={coin.symbol}
            note={usd !== null && t('worth', { usd: formatUsd(usd) })}
          />
          <AddressBlock
            label={t('address', { network })}
            address={state.address}
            note={`${t('addressOnly', { network })} ${state.deployed ? '' : t('addressNew')}`.trim()}
            oneOfMany
          />
        </div>
        <div className="z-group">
          <PqNewness />
          {view.tokens.length > 0 && (
            <Section title={t('tokens')}>
              <Rows>
                {view.tokens.map((token) => (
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
          <Ways view={view} state={state} fund={isEmpty || !has('send') ? undefined : fund} onTask={onTask} />
          <Facts
            pane
            facts={{
              [t('main')]: (
                <>
                  <Money>{coinSum(view.payerRaw, chain)}</Money>
                  <small>{t('mainNote')}</small>
                </>
              ),
              [t('held')]: state.deposit > 0n && <Money>{coinSum(state.deposit, chain)}</Money>,
              [t('key')]: state.deployed
                ? t('keyUses', {
                    index: state.hotIndex + 1,
                    used: formatAmount(state.hotUses),
                    max: formatAmount(PQ_HOT_KEY_MAX_USES),
                  })
                : t('keyNew'),
            }}
          />
        </div>
      </Columns>
      <Footer stays>
        {isEmpty ? (
          <BigButton onClick={fund}>{t('fund', coin)}</BigButton>
        ) : (
          <div className={net === 'monad' ? 'z-pair' : undefined}>
            <BigButton onClick={() => onTask('send')}>{common('act.send')}</BigButton>
            {net === 'monad' && (
              <BigButton variant="ghost" onClick={() => onTask('swap')}>
                {common('act.swap')}
              </BigButton>
            )}
          </div>
        )}
      </Footer>
    </Panel>
  )
}

function Ways({
  view,
  state,
  fund,
  onTask,
}: Pick<PqHomeProps, 'view' | 'state' | 'onTask'> & { fund: (() => void) | undefined }) {
  const t = usePqT()
  const { net, chain, fees } = view
  const isWorn = pqHotKeyRotateSoon(state)
  const canMoveDeposit = fees !== undefined && state.deposit > fees.limit
  if (!fund && net !== 'ethereum' && !state.deployed && !canMoveDeposit) return null
  return (
    <Rows>
      {fund && <Row icon="plus" name={t('fund', chain.gasToken)} go onClick={fund} />}
      {net === 'ethereum' && (
        <Row icon="nfts" name={t('nft')} note={t('nftNote')} go onClick={() => onTask('nft')} />
      )}
      {state.deployed && (
        <Row
          icon="key"
          name={t(isWorn ? 'replaceSoon' : 'replace')}
          note={t('replaceNote')}
          pinned={isWorn}
          go
          onClick={() => onTask('replace')}
        />
      )}
      {canMoveDeposit && <Row icon="withdraw" name={t('moveDeposit')} go onClick={() => onTask('deposit')} />}
    </Rows>
  )
}
