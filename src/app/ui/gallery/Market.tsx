/*
 * Draws a trading panel from sample data: a sortable market table in tabs, an order form and rows
 * of marks, with text to copy beside them. The table's rows live in state, and a timer set on
 * mount replaces some of them on each tick. Every render sorts a copy of those rows by volume, so
 * a tick can change the order as well as the numbers. The form's side and price are live, while
 * size and stop loss are fixed to show their error and disabled looks.
 */
import { useEffect, useState } from 'react'

import { Change } from '#app/ui/Change.tsx'
import { CoinMark } from '#app/ui/CoinMark.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { type Column, DataTable } from '#app/ui/DataTable.tsx'
import { IconButton } from '#app/ui/IconButton.tsx'
import { NumberField } from '#app/ui/NumberField.tsx'
import { PairMark } from '#app/ui/PairMark.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { TableName } from '#app/ui/TableName.tsx'
import { Tabs } from '#app/ui/Tabs.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { TickerMark } from '#app/ui/TickerMark.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { formatUsdPrice } from '#lib/format/usd.ts'

const nothing = () => undefined
/**
 * Both the starting state and the source of the row type. The volumes lie close together, so rows
 * soon trade places: ETH is 0.12 behind MON, and a single trade can add almost 0.2. Symbols must
 * stay distinct, because the table keys its rows by them.
 */
const first = [
  { symbol: 'MON', price: 0.03864, change: 4.1, volume: 18.42 },
  { symbol: 'ETH', price: 3373.4, change: -0.6, volume: 18.3 },
  { symbol: 'SOL', price: 187.8, change: 1.8, volume: 18.1 },
  { symbol: 'BTC', price: 96_418, change: 1.3, volume: 17.9 },
]
/**
 * The row type is taken from `first`, so a field added there reaches the cells without a second
 * declaration. The id `volume` is also the one `Market` names in the table's `sort` prop; rename
 * both together.
 */
const columns: Column<(typeof first)[number]>[] = [
  {
    id: 'market',
    title: 'Market',
    widthRem: 10,
    // The star is pressed for MON alone, worked out from the symbol and not from state, so a click
    // leaves it as it is.
    cell: ({ symbol }) => (
      <TableName
        before={
          <IconButton icon="star" label={`Watch ${symbol}`} pressed={symbol === 'MON'} onClick={nothing} />
        }
        mark={<TokenIcon symbol={symbol} />}
        name={symbol}
        note="uniswap-v4"
        onClick={nothing}
      />
    ),
  },
  { id: 'price', title: 'Price', widthRem: 6.5, cell: ({ price }) => formatUsdPrice(price) },
  { id: 'change', title: '24H', widthRem: 5, cell: ({ change }) => <Change percent={change} /> },
  {
    id: 'volume',
    title: 'Volume',
    widthRem: 6,
    sortable: true,
    // Two decimals keep the width steady while the figure grows: 18.3 shows as 18.30M.
    cell: ({ volume }) => `${volume.toFixed(2)}M`,
  },
  { id: 'risk', title: 'Risk', widthRem: 7, words: true, cell: () => 'No flags' },
]
/**
 * Each id serves as row key, chain id and note at once, so a duplicate here would clash as a key.
 */
const networks = ['ethereum', 'arbitrum', 'optimism', 'linea', 'blast']

/** A wide panel. The table changes ten times a second (not with &still), and holds still under the mouse. */
export function Market() {
  const [rows, setRows] = useState(first)
  // Holds only the direction. The column is fixed to volume, so `onSort` has nothing to do but
  // flip this.
  const [descending, setDescending] = useState(true)
  // Picks the open tab and is handed to the table as `view`. The rows are the same under every
  // tab.
  const [tab, setTab] = useState('Trending')
  const [side, setSide] = useState('buy')
  const [price, setPrice] = useState('0.0385')
  // The empty dependency list starts one timer per mount. Listing `rows` would tear the timer down
  // and start it again after each tick.
  useEffect(() => {
    // Looks for the word anywhere in the query string, and only when the effect runs. With it
    // there is no timer, so the rows stay as in `first`.
    if (location.search.includes('still')) return undefined
    // About three rows in ten get a new object with a volume raised by less than 0.2. The others
    // are returned as they are and keep their identity. Volumes never fall.
    const trade = (row: (typeof first)[number]) =>
      Math.random() < 0.3 ? { ...row, volume: row.volume + Math.random() / 5 } : row
    // The updater form is needed because this closure is made once: reading `rows` directly would
    // start from the first render's rows on every tick.
    const timer = setInterval(() => setRows((now) => now.map(trade)), 100)
    // Without this the timer would go on setting state after the panel is gone.
    return () => clearInterval(timer)
  }, [])
  // The rows are sorted with `toSorted`, since `sort` would reorder the array held in state.
  // Descending turns the sign round: for ETH at 18.3 against MON at 18.42 the difference of −0.12
  // becomes 0.12, which puts MON first.
  return (
    <Panel wide label="Markets">
      <PanelBar title="Markets" note="Kuru, on Monad" onClose={nothing} />
      <Tabs
        label="Lists"
        tabs={['Trending', 'Gainers', 'Losers', 'Volume', 'New pairs'].map((id) => ({ id, text: id }))}
        open={tab}
        onOpen={setTab}
      >
        <DataTable
          label="Markets"
          columns={columns}
          rows={rows.toSorted((a, b) => (a.volume - b.volume) * (descending ? -1 : 1))}
          keyOf={({ symbol }) => symbol}
          view={tab}
          sort={{ by: 'volume', descending }}
          onSort={() => setDescending(!descending)}
        />
      </Tabs>
      <Columns>
        <>
          <Segments
            label="Side"
            choices={[
              { id: 'buy', text: 'Buy MON', tone: 'good' },
              { id: 'sell', text: 'Sell MON', tone: 'bad' },
            ]}
            chosen={side}
            onChoose={setSide}
          />
          <NumberField label="Price" unit="USDC" value={price} onChange={setPrice} />
          <NumberField
            label="Size"
            unit="MON"
            value="12"
            onChange={nothing}
            error="The smallest order is 260 MON."
          />
          <NumberField label="Stop loss" unit="USD" value="" placeholder="none" onChange={nothing} disabled />
        </>
        <Rows>
          <Row
            mark={<PairMark base={{ symbol: 'MON' }} quote={{ symbol: 'USDC' }} />}
            name="MON / USDC"
            note="0.3% · #1284"
            value={<Tag tone="good">Earning</Tag>}
          />
          <Row mark={<TickerMark ticker="GOOGL" tint="#14f195" />} name="Alphabet" note="xStocks" />
          {networks.map((id) => (
            <Row key={id} mark={<CoinMark symbol="ETH" chainId={id} />} name="ETH" note={id} />
          ))}
        </Rows>
        <Rows>
          <CopyRow label="Deposit address" value="0x71C7656EC7ab88b098defB751B7401B5f6d8976F" code />
          <CopyRow label="Memo" value="4410 2291" />
        </Rows>
      </Columns>
    </Panel>
  )
}
