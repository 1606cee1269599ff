import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { CoinMark } from '#app/ui/CoinMark.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { ComingPanel } from '#app/ui/ComingPanel.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { Money } from '#app/ui/Money.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Total } from '#app/ui/Total.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { uiToBaseUnits } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatClock } from '#lib/format/time.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { NEAR_ID } from '#near/swap/core/nearSwapTokens.ts'
import { NATIVE_SWAP_PAIRS } from '#otherchains/nativeSwap/core/nativePairs.ts'
import { whyNoSend } from '#otherchains/parts/whyNoSend.ts'
import type { ExternalHolding } from '#portfolio/core/externalHolding.ts'
import { holdingPicture, isVettedHolding } from '#portfolio/core/holdingPicture.ts'
import { canSendHolding } from '#portfolio/core/holdingSendTarget.ts'
import { coinGeckoIdForSymbol } from '#portfolio/market/charts/coinGeckoIdForSymbol.ts'
import { PriceChart } from '#portfolio/market/charts/PriceChart.tsx'

import { holdingAddress } from './core/holdingAddress.ts'
import { holdingOffers } from './core/holdingOffers.ts'
import { IntentsHeldList } from './IntentsHeldList.tsx'
import { NearTokenNotes } from './NearTokenNotes.tsx'
import { useDetailT } from './texts.ts'

const coming = ({ onClose }: { onClose: () => void }) => <ComingPanel onClose={onClose} />
const NativeSwapSheet = lazyScreen(
  () => import('#otherchains/nativeSwap/NativeSwapSheet.tsx').then((file) => file.NativeSwapSheet),
  coming,
)
const NearSwapPanel = lazyScreen(
  () => import('#near/swap/NearSwapPanel.tsx').then((file) => file.NearSwapPanel),
  coming,
)
const NearStakePanel = lazyScreen(
  () => import('#near/stake/NearStakePanel.tsx').then((file) => file.NearStakePanel),
  coming,
)
const NearTokenBuyPanel = lazyScreen(
  () => import('#near/buy/NearTokenBuyPanel.tsx').then((file) => file.NearTokenBuyPanel),
  coming,
)

interface DetailProps {
  row: ExternalHolding
  account: WalletAccount
  onClose: () => void
  onSend: () => void
}

type Task = 'swap' | 'stake' | 'buy'

export function ExternalTokenDetail(props: DetailProps) {
  const [task, setTask] = useState<Task>()
  if (!task) return <Overview {...props} onTask={setTask} />
  return <TaskScreen {...props} task={task} onClose={() => setTask(undefined)} />
}

function TaskScreen({ task, row, account, onClose }: DetailProps & { task: Task }) {
  const { swapChain = 'near' } = holdingOffers(row)
  const tokenId = row.nearToken?.contractId ?? NEAR_ID
  if (task === 'stake') return <NearStakePanel account={account} onClose={onClose} />
  if (task === 'buy') return <NearTokenBuyPanel account={account} tokenId={tokenId} onClose={onClose} />
  if (swapChain === 'near') return <NearSwapPanel account={account} initialFrom={tokenId} onClose={onClose} />
  const raw = row.raw ?? uiToBaseUnits(row.amount ?? 0, NATIVE_SWAP_PAIRS[swapChain].native.decimals)
  return (
    <NativeSwapSheet account={account} chainId={swapChain} maxRaw={row.stale ? 0n : raw} onClose={onClose} />
  )
}

function Overview({ row, account, onClose, onSend, onTask }: DetailProps & { onTask: (task: Task) => void }) {
  const t = useDetailT()
  const common = useCommonT()
  const { open, has } = usePanels()
  const [showsAddress, showAddress] = useState(false)
  const { symbol, name, nearToken } = row
  const { isNear, canSwap, canBuy, canStake } = holdingOffers(row)
  const canSend = canSendHolding(row)
  // Nobody should bring money to a place that it can't leave.
  const isNoPlace = !row.stale && row.amount !== null && !canSendHolding({ ...row, amount: 1 })
  const coinId = isVettedHolding(row) ? coinGeckoIdForSymbol(symbol) : undefined
  const action = (text: string, onClick: () => void, disabled = false) => (
    <BigButton variant="ghost" disabled={disabled} onClick={onClick}>
      {text}
    </BigButton>
  )
  return (
    <Panel label={symbol} onClose={onClose}>
      <Head row={row} onClose={onClose} />
      <Columns>
        <>
          <Balance row={row} />
          {coinId && <PriceChart coinId={coinId} />}
          {nearToken && (
            <NearTokenNotes row={row} tokenId={nearToken.contractId} account={account} onAdded={onClose} />
          )}
        </>
        <>
          <div className="z-pair">
            <BigButton disabled={!canSend} onClick={onSend}>
              {common('act.send')}
            </BigButton>
            {action(showsAddress ? t('detail.hideAddress') : common('act.receive'), () =>
              showAddress(!showsAddress),
            )}
          </div>
          {showsAddress && (
            <AddressBlock
              oneOfMany
              label={t('detail.addressLabel', { name })}
              address={holdingAddress(row, account)}
              note={t('detail.receiveNote', { symbol, name })}
            />
          )}
          {!canSend && (
            <p className="z-note">
              {isNoPlace ? t('detail.noSend', { symbol }) : whyNoSend(symbol, row.stale ? null : row.amount)}
            </p>
          )}
          {canSwap && action(t(nearToken ? 'detail.sellSwap' : 'detail.swap'), () => onTask('swap'))}
          {canBuy && action(t('detail.buyMore'), () => onTask('buy'))}
          {isNear && action(t('detail.stakeNear'), () => onTask('stake'), !canStake)}
          {isNear && has('nearkeys') && action(t('detail.keys'), () => open('nearkeys'))}
          {isNear && <IntentsHeldList account={account} />}
        </>
      </Columns>
    </Panel>
  )
}

function Head({ row, onClose }: Pick<DetailProps, 'row' | 'onClose'>) {
  const t = useDetailT()
  const { pinnedTokens, update } = useSettingsStore()
  const { pinKey } = holdingOffers(row)
  const others = pinnedTokens.filter((one) => one.toUpperCase() !== pinKey)
  const pinned = others.length < pinnedTokens.length
  return (
    <PanelBar
      mark={<CoinMark {...holdingPicture(row)} size={44} />}
      title={row.symbol}
      note={row.name}
      onClose={onClose}
    >
      <IconButton
        icon="star"
        label={t(pinned ? 'detail.unpin' : 'detail.pin')}
        pressed={pinned}
        onClick={() => void update({ pinnedTokens: pinned ? others : [...others, pinKey] })}
      />
    </PanelBar>
  )
}

function Balance({ row: { symbol, amount, usd, stale, priceStale, staleSince } }: Pick<DetailProps, 'row'>) {
  const t = useDetailT()
  const old = stale ? 'detail.staleBalance' : priceStale && 'detail.stalePrice'
  return (
    <section aria-label={t('detail.yourBalance')}>
      <Total>{`${formatAmount(amount, (amount ?? 0) < 1 ? 8 : 4)} ${symbol}`}</Total>
      <p className="z-total-line">
        <Money>{formatUsd(usd)}</Money>
      </p>
      {old && (
        <Notice tone="wait">
          {staleSince === undefined
            ? t(old, { symbol })
            : t(`${old}At`, { symbol, time: formatClock(staleSince) })}
        </Notice>
      )}
    </section>
  )
}
