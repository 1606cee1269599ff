import { zeroAddress } from 'viem'

import { AmountField } from '#app/ui/AmountField.tsx'
import { formatUnitsText } from '#defi/core/unitsText.ts'
import { useLiquidityT } from '#defi/liquidity/texts.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'

import { type Amounts, bothSides } from './core/liquidityMath.ts'
import { rangeStatus, type TickRange } from './core/tickMath.ts'
import { useV4T } from './texts.ts'
import { afterTyping, type AmountTexts } from './typedAmounts.ts'
import type { V4Pool } from './v4Reads.ts'

/** "Max" leaves the rest of the coin for network fees. */
const COIN_PERCENT = 98n

/** The two amounts of a deposit. Outside the range only one token is asked for. */
export function DepositFields({
  pool,
  range,
  texts,
  onChange,
  balances,
  disabled,
}: {
  pool: V4Pool
  range: TickRange | undefined
  texts: AmountTexts
  onChange: (texts: AmountTexts) => void
  balances?: Amounts | undefined
  disabled: boolean
}) {
  const t = useV4T()
  const shared = useLiquidityT()
  const status = range && rangeStatus(pool.tick, range)
  return bothSides((side) => {
    const { currency, symbol, decimals } = pool.tokens[side]
    const type = (text: string) => onChange(afterTyping(pool, range, texts, side, text))
    const balance = balances?.[side]
    const most = balance !== undefined && currency === zeroAddress ? (balance * COIN_PERCENT) / 100n : balance
    return (
      <AmountField
        key={currency}
        label={t('v4.amountOf', { symbol })}
        coin={symbol}
        value={texts[side]}
        onChange={type}
        balance={
          balance === undefined
            ? undefined
            : shared('shared.balance', { amount: formatUnitsText(balance, decimals) })
        }
        onMax={most === undefined ? undefined : () => type(amountText(most, decimals))}
        disabled={disabled || status === (side === 0 ? 'above' : 'below')}
      />
    )
  })
}
