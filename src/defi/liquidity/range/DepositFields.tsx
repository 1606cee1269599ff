import { AmountField } from '#app/ui/AmountField.tsx'
import { gasReserveNote } from '#chains/gasReserveNote.ts'
import { formatUnitsText } from '#defi/core/unitsText.ts'
import type { HeldPoolToken } from '#defi/liquidity/poolTokens.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'

import { bothSides } from './core/liquidityMath.ts'
import { rangeStatus, type TickRange } from './core/tickMath.ts'
import { maxDeposit } from './positionActions.ts'
import { useV4T } from './texts.ts'
import { afterTyping, type AmountTexts } from './typedAmounts.ts'
import type { V4Pool } from './v4Reads.ts'

/** Outside the range only one token is asked for. */
export function DepositFields({
  pool,
  range,
  texts,
  onChange,
  held,
  disabled,
}: {
  pool: V4Pool
  range: TickRange | undefined
  texts: AmountTexts
  onChange: (texts: AmountTexts) => void
  held?: readonly [HeldPoolToken, HeldPoolToken] | undefined
  disabled: boolean
}) {
  const t = useV4T()
  const status = range && rangeStatus(pool.tick, range)
  return bothSides((side) => {
    const { currency, symbol, decimals } = pool.tokens[side]
    const type = (text: string) => onChange(afterTyping(pool, range, texts, side, text))
    const coin = held?.[side]
    return (
      <AmountField
        key={currency}
        label={t('v4.amountOf', { symbol })}
        coin={symbol}
        value={texts[side]}
        onChange={type}
        balance={coin && formatUnitsText(coin.raw, decimals)}
        onMax={coin && (() => type(amountText(maxDeposit(coin), decimals)))}
        note={coin && gasReserveNote(coin)}
        disabled={disabled || status === (side === 0 ? 'above' : 'below')}
      />
    )
  })
}
