import type { ReactNode } from 'react'

import { usePanels } from '#app/navigation/usePanels.ts'
import { MoneroIcon } from '#app/ui/MoneroIcon.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { ZcashIcon } from '#app/ui/ZcashIcon.tsx'
import { formatCoinAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'
import { canSendHolding } from '#portfolio/core/holdingSendTarget.ts'
import type { PrivateCoinSummary, PrivateSplit } from '#portfolio/core/splitPrivateHoldings.ts'
import { useHoldingSend } from '#portfolio/useHoldingSend.ts'

import { HiddenBalanceRows, MASK_TEXT } from './HiddenBalanceRows.tsx'
import { usePrivateT } from './texts.ts'

type Texts = ReturnType<typeof usePrivateT>
type AmountText = (amount: number | null) => string

/** A row opens its coin's own panel or, without one, its send screen. */
export function PrivateCoins({
  split,
  paused,
  hidden,
}: {
  split: PrivateSplit
  paused: boolean
  hidden: boolean
}) {
  const t = usePrivateT()
  const { open, has } = usePanels()
  const { openSend } = useHoldingSend()
  const amountText: AmountText = (amount) => (hidden ? MASK_TEXT : formatCoinAmount(amount))
  const opener = (panel: 'monero' | 'zcash', coin: string) => {
    if (has(panel)) return () => open(panel)
    const holding = split.privateRows.find(({ symbol }) => symbol === coin)
    return holding && canSendHolding(holding) ? () => openSend(holding) : undefined
  }
  return (
    <Rows>
      <PrivateCoinRow
        mark={<MoneroIcon size={40} />}
        name="Monero"
        symbol="XMR"
        coin={split.xmr}
        detail={moneroDetail(split.xmr, t, amountText)}
        hidden={hidden}
        paused={paused}
        onOpen={opener('monero', 'XMR')}
      />
      <PrivateCoinRow
        mark={<ZcashIcon size={40} />}
        name="Zcash"
        symbol="ZEC"
        coin={split.zec}
        detail={zcashDetail(split.zec, t, amountText)}
        hidden={hidden}
        paused={paused}
        onOpen={opener('zcash', 'ZEC')}
      />
      {!paused && <HiddenBalanceRows balances={split.monad} hidden={hidden} />}
    </Rows>
  )
}

interface PrivateCoinRowProps {
  mark: ReactNode
  name: string
  symbol: string
  coin: PrivateCoinSummary
  detail: string
  hidden: boolean
  paused: boolean
  onOpen: (() => void) | undefined
}

function PrivateCoinRow({ mark, name, symbol, coin, detail, hidden, paused, onOpen }: PrivateCoinRowProps) {
  const t = usePrivateT()
  if (paused)
    return (
      <Row mark={mark} name={name} note={t('private.pausedMode')} value={formatUsd(null)} onClick={onOpen} />
    )
  return (
    <Row
      mark={mark}
      name={name}
      note={
        <>
          {detail} {coin.stale && <Money tone="wait">{t('pbc.lastKnown')}</Money>}
        </>
      }
      wholeNote
      value={hidden ? MASK_TEXT : formatUsd(coin.usd)}
      under={`${hidden ? MASK_TEXT : formatCoinAmount(coin.total)} ${symbol}`}
      stale={coin.stale}
      onClick={onOpen}
    />
  )
}

function moneroDetail({ note, locked }: PrivateCoinSummary, t: Texts, amountText: AmountText): string {
  if (note === 'receive-ready') return t('pbc.receiveReady')
  const pct = /^scanning (\d{1,3})%$/.exec(note ?? '')?.[1]
  if (pct) return t('private.scanning', { pct })
  return note ?? (locked ? t('pbc.xmr.locking', { amount: amountText(locked) }) : t('pbc.xmr.default'))
}

function zcashDetail({ amount, shielded }: PrivateCoinSummary, t: Texts, amountText: AmountText): string {
  const transparent = amountText(amount)
  if (shielded !== null) return t('pbc.zec.both', { shielded: amountText(shielded), transparent })
  return amount === null ? t('pbc.zec.openToScan') : t('pbc.zec.notScanned', { amount: transparent })
}

/** What stands beside the heading. */
export function PrivateTotal({ split, paused, hidden }: Parameters<typeof PrivateCoins>[0]) {
  const t = usePrivateT()
  const isKnown = [split.xmr, split.zec, ...split.monad].some(({ usd }) => usd !== null)
  const usd = formatUsd(isKnown ? split.privateUsd : null)
  return <Money>{paused ? t('pbc.paused') : hidden ? MASK_TEXT : usd}</Money>
}
