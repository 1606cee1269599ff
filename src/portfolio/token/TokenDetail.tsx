import { useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { SETTLEMENT_CHAINS } from '#app/settings/settlementChains.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { Change } from '#app/ui/Change.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import type { IconName } from '#app/ui/icons.ts'
import { Money } from '#app/ui/Money.tsx'
import { playFlip } from '#app/ui/motion/flip.ts'
import { useCountedFigure } from '#app/ui/motion/useCountedFigure.ts'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { Tiles } from '#app/ui/Tiles.tsx'
import { Total } from '#app/ui/Total.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { chainById } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { formatCoinAmount } from '#lib/format/amount.ts'
import { formatClock } from '#lib/format/time.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { copiesVerifiedTicker } from '#portfolio/core/tokenTrust.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { priceText } from '#portfolio/market/priceText.ts'
import { PriceChart } from '#portfolio/market/charts/PriceChart.tsx'
import { usePickerT } from '#portfolio/picker/texts.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'

import { useDetailT } from './detailTexts.ts'
import { useTokenT } from './texts.ts'
import { ContractFacts, LaunchFacts, MarketFacts, PositionFacts } from './TokenFacts.tsx'
import { isTestnetRow } from './tokenItems.ts'
import { HERO, heroId } from './tokenHero.ts'

export type TokenAction = 'buy' | 'swap' | 'send' | 'sell' | 'private' | 'protect'

export interface TokenDetailProps {
  row: PortfolioRow
  account: WalletAccount
  /** Whether somebody answers to an action; one that leads nowhere is not shown. */
  can: (action: TokenAction) => boolean
  onAction: (action: TokenAction) => void
  onClose: () => void
}

export function TokenDetail({ row, account, can, onAction, onClose }: TokenDetailProps) {
  const t = useDetailT()
  const pickerT = usePickerT()
  const { token, chainId } = row
  const [receiving, setReceiving] = useState(false)
  const hero = heroId(row)
  useEffect(() => playFlip(HERO, `.panel [data-flip-id="${CSS.escape(hero)}"]`), [hero])
  const test = isTestnetRow(row)
  const receive = () => setReceiving(true)
  return (
    <Panel wide label={token.symbol} onClose={onClose}>
      <Head row={row} test={test} onClose={onClose} />
      <div className="z-sides">
        <div className="z-group">
          <Balance row={row} test={test} />
          {!test && copiesVerifiedTicker(token) && (
            <WarningBox title={pickerT('trust.unverified')}>
              {pickerT('trust.lookalike', { symbol: token.symbol })}
            </WarningBox>
          )}
          {row.trap?.is === 'yes' && <WarningBox tone="bad">{t('token.trap', token)}</WarningBox>}
          {test ? (
            <Notice tone="wait">
              {renderRichText(t('token.testnetWarn'), { b: (words) => <b>{words}</b> })}
            </Notice>
          ) : (
            <PriceChart chainId={chainId} address={token.address} saysToday={row.change24h !== null} />
          )}
        </div>
        <div className="z-group">
          {!test && (
            <>
              <PositionFacts row={row} />
              <LaunchFacts row={row} />
              <MarketFacts row={row} />
              <MoreActions row={row} can={can} onAction={onAction} />
              <ContractFacts row={row} />
            </>
          )}
        </div>
      </div>
      {test ? (
        <Footer>
          <BigButton onClick={receive}>{t('token.receiveTestnet')}</BigButton>
        </Footer>
      ) : (
        <MainActions can={can} onAction={onAction} onReceive={receive} />
      )}
      {receiving && <ReceiveSheet row={row} account={account} onClose={() => setReceiving(false)} />}
    </Panel>
  )
}

function Head({ row, test, onClose }: { row: PortfolioRow; test: boolean; onClose: () => void }) {
  const t = useDetailT()
  const listT = useTokenT()
  const { pinnedTokens, update } = useSettingsStore()
  const { token, chainName, usd, ui, uncheckedPrice } = row
  const symbol = token.symbol.toUpperCase()
  const pinned = pinnedTokens.includes(symbol)
  const others = pinnedTokens.filter((one) => one !== symbol)
  const price = usd && ui ? usd / ui : null
  const isPriced = !test && Boolean(price || uncheckedPrice)
  return (
    <PanelBar
      mark={
        <span className="z-mark-room">
          <span data-flip-id={heroId(row)}>
            <TokenMark {...token} size={44} />
          </span>
        </span>
      }
      title={token.symbol}
      note={
        <>
          {[isPriced && priceText({ priceUsd: price, uncheckedPrice }), chainName]
            .filter(Boolean)
            .join(' · ')}{' '}
          {test && <Tag>{listT('list.testnet')}</Tag>}
        </>
      }
      onClose={onClose}
    >
      <IconButton
        icon="star"
        label={pinned ? t('token.unpin') : t('token.pin')}
        pressed={pinned}
        onClick={() => void update({ pinnedTokens: pinned ? others : [...others, symbol] })}
      />
    </PanelBar>
  )
}

function Balance({ row, test }: { row: PortfolioRow; test: boolean }) {
  const t = useDetailT()
  const listT = useTokenT()
  const { token, ui, usd, change24h, staleSince, priceStaleSince } = row
  const since = staleSince ?? priceStaleSince
  const amount = `${formatCoinAmount(ui)} ${token.symbol}`
  const figure = useCountedFigure<HTMLSpanElement>(heroId(row), usd ?? undefined, formatUsd)
  return (
    <section aria-label={t('token.yourBalance')}>
      {test || usd === null ? <Total>{amount}</Total> : <Total figure={figure}>{formatUsd(usd)}</Total>}
      <p className="z-total-line">
        {since !== undefined ? (
          <Money tone="wait">{formatClock(since)}</Money>
        ) : (
          <span>
            {!test && <Change percent={change24h} />} {!test && change24h !== null && t('token.today')}
          </span>
        )}
        <Money>{test ? listT('list.testFunds') : usd === null ? formatUsd(null) : amount}</Money>
      </p>
    </section>
  )
}

function MainActions({
  can,
  onAction,
  onReceive,
}: Pick<TokenDetailProps, 'can' | 'onAction'> & { onReceive: () => void }) {
  const common = useCommonT()
  const send = can('send') && <BigButton onClick={() => onAction('send')}>{common('act.send')}</BigButton>
  const receive = (
    <BigButton variant="ghost" onClick={onReceive}>
      {common('act.receive')}
    </BigButton>
  )
  return (
    <Footer stays>
      {can('swap') ? (
        <>
          {send}
          <div className="z-pair">
            <BigButton variant="ghost" onClick={() => onAction('swap')}>
              {common('act.swap')}
            </BigButton>
            {receive}
          </div>
        </>
      ) : (
        <div className="z-pair">
          {send}
          {receive}
        </div>
      )}
    </Footer>
  )
}

/** The actions that are seldom needed. */
function MoreActions({ row, can, onAction }: Pick<TokenDetailProps, 'row' | 'can' | 'onAction'>) {
  const t = useDetailT()
  const common = useCommonT()
  const home = SETTLEMENT_CHAINS[useSettingsStore((settings) => settings.settlementChain)]
  const isHomeCoin = row.chainId === home.chainId && row.token.address === 'native'
  const actions: { id: TokenAction; icon: IconName; name: string }[] = [
    { id: 'buy', icon: 'plus', name: common('act.buy') },
    {
      id: 'sell',
      icon: 'withdraw',
      name: t('token.act.sellTo', home),
    },
    { id: 'private', icon: 'eyeOff', name: t('token.act.private') },
    { id: 'protect', icon: 'shield', name: t('token.act.protect') },
  ]
  const open = actions.filter(
    // A sale ends in the home's own coin, so that one can't be sold.
    ({ id }) => can(id) && (id !== 'protect' || row.ui > 0) && (id !== 'sell' || !isHomeCoin),
  )
  if (open.length === 0) return null
  return (
    <Tiles
      label={t('token.actions')}
      tiles={open.map((action) => ({
        ...action,
        lit: action.id === 'buy',
        onClick: () => onAction(action.id),
      }))}
    />
  )
}

function ReceiveSheet({
  row: { chainId, chainName, token },
  account,
  onClose,
}: Pick<TokenDetailProps, 'row' | 'account' | 'onClose'>) {
  const t = useDetailT()
  const common = useCommonT()
  const solana = chainById(chainId)?.kind === 'solana'
  const { symbol } = token
  return (
    <BottomSheet
      title={common('act.receive')}
      label={solana ? t('token.recv.solanaLabel') : t('token.recv.evmLabel')}
      onClose={onClose}
    >
      {solana ? (
        <AddressBlock
          address={account.solanaAddress}
          label={t('token.recv.solanaLabel')}
          note={t('token.recv.solanaNote', { symbol })}
        />
      ) : (
        <AddressBlock
          address={account.evmAddress}
          label={t('token.recv.evmLabel')}
          note={t('token.recv.evmNote', { symbol, chain: chainName })}
        />
      )}
    </BottomSheet>
  )
}
