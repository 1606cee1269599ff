import { useEffect, useState } from 'react'

import { Columns } from '#app/ui/Columns.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { Slider } from '#app/ui/Slider.tsx'
import { MarketChips } from '#app/ui/trade/MarketChips.tsx'
import { type BookLevel, OrderBook } from '#app/ui/trade/OrderBook.tsx'
import { OrderRow } from '#app/ui/trade/OrderRow.tsx'
import { SideButton } from '#app/ui/trade/SideButton.tsx'

const nothing = () => undefined
const sizes = [18_420.5, 42_000, 96_310.25, 61_500, 148_200, 87_045.8, 210_000, 164_380, 9000, 31_250]

function sideAt(beat: number, direction: 1 | -1): BookLevel[] {
  const mid = 3864 + (Math.floor(beat / 5) % 3)
  return sizes.map((_, level) => {
    const ticks = mid + direction * (level + 1)
    const size = sizes[ticks % sizes.length] ?? 0
    return [ticks / 100_000, ticks % sizes.length === beat % sizes.length ? size / 20 : size]
  })
}

export function Book() {
  const [beat, setBeat] = useState(0)
  const [state, setState] = useState('Live')
  const [price, setPrice] = useState('')
  const [leverage, setLeverage] = useState(3.2)
  useEffect(() => {
    if (state !== 'Live' || location.search.includes('still')) return undefined
    const timer = setInterval(() => setBeat((now) => now + 1), 100)
    return () => clearInterval(timer)
  }, [state])
  const empty = state === 'Empty'
  const book = { asks: empty ? [] : sideAt(beat, 1), bids: empty ? [] : sideAt(beat, -1) }
  const mid = ((book.asks[0]?.[0] ?? 0) + (book.bids[0]?.[0] ?? 0)) / 2
  return (
    <Panel wide label="Order book">
      <PanelBar title="Order book" note="Kuru, on Monad" onClose={nothing} />
      <MarketChips
        groups={[
          { label: 'Crypto', markets: [{ id: 'mon', name: 'MON / USDC', note: '0.03863' }] },
          { label: 'Gold', markets: [{ id: 'gold', name: 'XAUt0 / USDC', note: '—' }] },
        ]}
        chosen="mon"
        onChoose={nothing}
      />
      <Columns>
        <OrderBook
          label="MON order book"
          base="MON"
          quote="USDC"
          book={state === 'Wait' ? undefined : book}
          stale={state === 'Old'}
          middle={empty ? 'No quotes' : mid.toFixed(6)}
          spread={empty || state === 'Wait' ? undefined : 'Spread 0.052%'}
          empty="No orders yet"
          priceText={(one) => one.toFixed(6)}
          sizeText={(size) => size.toLocaleString('en', { minimumFractionDigits: 2 })}
          onPick={(one) => setPrice(one.toFixed(6))}
        />
        <>
          <Segments
            label="State"
            choices={['Live', 'Old', 'Wait', 'Empty'].map((id) => ({ id, text: id }))}
            chosen={state}
            onChoose={setState}
          />
          <NumberField label="Price" unit="USDC" value={price} onChange={setPrice} />
          <Slider
            label={`Leverage ${leverage.toFixed(2)}×`}
            value={leverage}
            least={1.05}
            most={9.95}
            step={0.01}
            marks={[
              { value: 1, text: '1×' },
              { value: 4.6, text: 'Suggested 4.60×' },
              { value: 9.95, text: 'Max 9.95×' },
            ]}
            onChange={setLeverage}
          />
          <SideButton isBuy about={[]}>
            Buy 12,000 MON at 0.0385
          </SideButton>
          <SideButton isBuy={false} about={[]}>
            Sell 12,000 MON at 0.0391
          </SideButton>
          <Rows>
            <OrderRow
              isBuy
              name={
                <>
                  <b>Buy</b> MON / USDC
                </>
              }
              price="0.0382"
              note="8,000 MON · Post only"
              cancel={{ onClick: nothing, disabled: false }}
            />
            <OrderRow
              isBuy={false}
              name={
                <>
                  <b>Sold</b> 0.1 WETH
                </>
              }
              price="3,402.5"
              note="taker"
              time="Dec 22, 10:07"
            />
          </Rows>
        </>
      </Columns>
    </Panel>
  )
}
