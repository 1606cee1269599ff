import { BigButton } from '#app/ui/BigButton.tsx'
import { Empty } from '#app/ui/Empty.tsx'
import { ActionStrip } from '#app/ui/ActionStrip.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { haptic } from '#app/ui/motion/haptic.ts'
import { PanelErrorBoundary } from '#app/ui/PanelErrorBoundary.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { NoticeStack } from '#app/ui/NoticeStack.tsx'
import { SkinBuddy } from '#app/ui/skins/SkinBuddy.tsx'
import type { HoldingGroup } from '#portfolio/core/groupPortfolio.ts'
import type { HomeFacts } from '#portfolio/core/homeFacts.ts'
import { useNfts } from '#portfolio/nfts/useNfts.ts'
import type { StockHolding } from '#portfolio/stocks/loadStockHoldings.ts'
import { UnsearchedNotice } from '#portfolio/token/UnsearchedNotice.tsx'
import { useEmptyHome } from '#portfolio/token/useNothing.ts'
import { useHomeFacts } from '#portfolio/useHomeFacts.ts'
import { isFirstRead, usePortfolio } from '#portfolio/usePortfolio.ts'
import { useWatchForMoney } from '#portfolio/useWatchForMoney.ts'
import type { TabProps } from '#simple/sheets/sheet.ts'
import { useSimpleT } from '#simple/texts.ts'
import { follow, leads, type Way } from '#simple/way.ts'
import { Hero } from './Hero.tsx'
import { MoneySections } from './MoneySections.tsx'
import { useHiddenAmounts } from './useHiddenAmounts.ts'
import { useSilentTitle } from './useSilentTitle.ts'
import { verbs } from './verbs.ts'

const sections = () => import('./sections.ts')
const Activity = lazyScreen(() => sections().then((file) => file.Activity))
const Collectibles = lazyScreen(() => sections().then((file) => file.Collectibles))
const SpecialCoins = lazyScreen(() => sections().then((file) => file.SpecialCoins))
const StockSection = lazyScreen(() => sections().then((file) => file.StockSection))
/** While the password is typed, so that they come with the money. */
export const preloadSections = (): void => {
  for (const section of [Activity, Collectibles, SpecialCoins, StockSection]) void section.preload()
}
const Notes = lazyScreen(() => import('./Notes.tsx').then((file) => file.Notes))
const NotInTotal = lazyScreen(() => import('#defi/positions/NotInTotal.tsx').then((file) => file.NotInTotal))
const PendingStrip = lazyScreen(() =>
  import('#send/pending/PendingStrip.tsx').then((file) => file.PendingStrip),
)

export function SimpleHome({
  bridge,
  groups,
  stocks = [],
  openSheet,
}: TabProps & { stocks: readonly StockHolding[] | undefined }) {
  const t = useSimpleT()
  const amounts = useHiddenAmounts()
  const { portfolio, external } = bridge
  const facts = useHomeFacts(bridge.account)
  useWatchForMoney(bridge.account, facts)
  const nfts = useNfts(bridge.account).data?.items ?? []
  const go = (way: Way) => {
    haptic()
    follow(way, bridge, openSheet)
  }
  const nothing = useEmptyHome(t('empty.title'), t('empty.body'), facts)
  const held = facts.holds === 'yes'
  const isPart = isFirstRead(usePortfolio(bridge.account)) || external.loading
  const isAsked = facts.holds === 'unknown' && facts.isComing
  const isComing = isAsked || (held && isPart)
  const isSilent = facts.holds === 'unknown' && !isAsked
  // Who has nothing yet is first shown the way to money.
  const notes = (
    <PanelErrorBoundary label="Notes" inline>
      <Notes bridge={bridge} quiet={!held} hidden={amounts.hidden} go={go} />
    </PanelErrorBoundary>
  )
  return (
    <div className="simple-home">
      <div className="simple-home__lead">
        <Hero
          total={facts.total}
          isComing={isComing}
          change={facts.changes?.['24h'] ?? null}
          cooling={bridge.cooling}
          staleSince={facts.staleSince}
          amounts={amounts}
        />
        <SkinBuddy />
        <ActionStrip
          label={t('home.verbs')}
          keys={verbs(groups)
            .filter(({ way }) => leads(way, bridge))
            .map(({ id, icon, way }) => ({
              id,
              icon,
              text: id === 'loops' ? 'Loops' : t(`verb.${id}`),
              lit: id === 'add',
              onClick: () => go(way),
            }))}
        />
        <PanelErrorBoundary label="Pending" inline>
          <PendingStrip account={bridge.account} portfolio={portfolio} hidden={amounts.hidden} />
        </PanelErrorBoundary>
        {!isComing && !isSilent && <NotCounted {...facts} />}
        <PanelErrorBoundary label="Deposits" inline>
          <NotInTotal account={bridge.account} />
        </PanelErrorBoundary>
        <UnsearchedNotice portfolio={portfolio} />
        <NoticeStack accountId={bridge.account.id}>
          {bridge.cards('simpleNotices', amounts.hidden)}
          {held && notes}
        </NoticeStack>
      </div>
      <div className="simple-home__rest">
        {facts.holds === 'no' && stocks.length + nfts.length === 0 && (
          <Empty {...nothing}>
            <BigButton onClick={() => openSheet({ k: 'add' })}>{t('empty.cta')}</BigButton>
          </Empty>
        )}
        {isSilent && <Silent networks={facts.silent} />}
        {!held && !isAsked && notes}
        <MoneySections
          groups={groups}
          unmoved={external.unmoved}
          isComing={isComing}
          hidden={amounts.hidden}
          onOpen={(line) => go(toAsset(line))}
        >
          {bridge.account.kind === 'hd' && (
            <PanelErrorBoundary label="Private coins" inline>
              <SpecialCoins bridge={bridge} hidden={amounts.hidden} />
            </PanelErrorBoundary>
          )}
          {stocks.length > 0 && (
            <PanelErrorBoundary label="Stocks" inline>
              <StockSection
                stocks={stocks}
                hidden={amounts.hidden}
                onOpen={(row) => go({ to: 'sheet', sheet: { k: 'stock', row } })}
              />
            </PanelErrorBoundary>
          )}
        </MoneySections>
        {nfts.length > 0 && (
          <PanelErrorBoundary label="Collectibles" inline>
            <Collectibles
              accountId={bridge.account.id}
              nfts={nfts}
              onOpen={() => go({ to: 'panel', view: 'nfts' })}
            />
          </PanelErrorBoundary>
        )}
        {bridge.cards('simpleHoldings', amounts.hidden)}
        <PanelErrorBoundary label="Activity" inline>
          <Activity bridge={bridge} hidden={amounts.hidden} />
        </PanelErrorBoundary>
      </div>
    </div>
  )
}

const toAsset = (line: HoldingGroup): Way => ({
  to: 'sheet',
  sheet: { k: 'asset', line },
})

function Silent({ networks }: { networks: readonly string[] }) {
  const t = useSimpleT()
  return <Empty title={useSilentTitle(networks)} text={t('silent.body')} />
}

/** What the total leaves out, and why. */
function NotCounted({ missing, unpriced }: HomeFacts) {
  const t = useSimpleT()
  const [network] = missing
  return (
    <>
      {network && (
        <Notice tone="wait">
          {missing.length === 1
            ? t('home.missing.one', { network })
            : t('home.missing.other', { count: missing.length })}
        </Notice>
      )}
      {unpriced.length > 0 && (
        <Notice tone="wait">{t('home.unpriced', { coins: unpriced.join(', ') })}</Notice>
      )}
    </>
  )
}
