import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { usePanels } from '#app/navigation/usePanels.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { Button } from '#app/ui/Button.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Section } from '#app/ui/Section.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { useOpenKuru } from '#portfolio/kuru/useOpenKuru.ts'
import type { StockToken } from '#portfolio/stocks/core/stockTokens.ts'
import { useStockHoldings } from '#portfolio/stocks/useStockHoldings.ts'

import { HeldStocks } from './HeldStocks.tsx'
import { StockCatalogue } from './StockCatalogue.tsx'
import { useStocksT } from './texts.ts'

const StockDisclosures = lazyScreen(() =>
  import('./StockDisclosures.tsx').then((file) => file.StockDisclosures),
)

/** Nothing in privacy mode. */
export function Stocks({ account }: { account: WalletAccount }) {
  return useSettingsStore((settings) => settings.privacyMode) ? null : <StocksCard account={account} />
}

function StocksCard({ account }: { account: WalletAccount }) {
  const t = useStocksT()
  const common = useCommonT()
  const { open } = usePanels()
  const { data: holdings = [], status } = useStockHoldings(account)
  const [browsing, setBrowsing] = useState(false)
  const [disclosing, setDisclosing] = useState(false)
  const openKuru = useOpenKuru()
  const buy = (stock: StockToken) => {
    const openBook = openKuru(stock)
    if (openBook) openBook()
    else open('buyca', { initialAddress: stock.address, initialChainId: stock.chainId })
  }
  const emptyText = {
    pending: t('stocks.empty.checking'),
    error: t('stocks.empty.failed'),
    success: renderRichText(t('stocks.empty.none'), { b: (words) => <b>{words}</b> }),
  }
  return (
    <Section
      title={t('stocks.title')}
      aside={
        <div className="z-chips">
          <Button intent="plain" onClick={() => open('discover', { initialView: 'stocks' })}>
            {t('stocks.terminal')}
          </Button>
          <Button intent="ghost" expanded={browsing} onClick={() => setBrowsing(!browsing)}>
            {browsing ? common('act.done') : t('stocks.browse')}
          </Button>
        </div>
      }
    >
      <div className="z-group">
        {holdings.length > 0 && <HeldStocks holdings={holdings} onBuy={buy} />}
        {holdings.length === 0 && !browsing && <p className="z-text">{emptyText[status]}</p>}
        {browsing && <StockCatalogue onBuy={buy} />}
        <p className="z-note">
          {renderRichText(t('stocks.footer'), {
            a: (words) => <LinkButton onClick={() => setDisclosing(true)}>{words}</LinkButton>,
          })}
        </p>
      </div>
      {disclosing && <StockDisclosures onClose={() => setDisclosing(false)} />}
    </Section>
  )
}
