import { useState } from 'react'

import { Choices } from '#app/ui/Choices.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { formatCapUsd } from '#guard/core/formatCapUsd.ts'
import { MAX_DAILY_CAP_USD } from '#guard/permissions/core/siteGrant.ts'
import { digitsAndDots } from '#lib/amounts/amountInput.ts'

import { useDappT } from './texts.ts'

const CAP_PRESETS = [50, 200, 1000, 5000]

export function CapPicker({
  value,
  onChange,
  disabled = false,
}: {
  value: number
  onChange: (usd: number) => void
  disabled?: boolean
}) {
  const t = useDappT()
  const [typed, setTyped] = useState<{ text: string; value: number }>()
  const type = (text: string) => {
    // 50.00 is fifty, and a text that is no number changes nothing.
    const usd = Math.floor(Number(digitsAndDots(text) || NaN))
    const next = usd >= 0 ? Math.min(usd, MAX_DAILY_CAP_USD) : value
    setTyped({ text, value: next })
    if (usd >= 0) onChange(next)
  }
  return (
    <div className="z-group">
      <Choices
        look="fill"
        label={t('guard.capAria')}
        choices={CAP_PRESETS.map((usd) => ({ id: usd, text: formatCapUsd(usd), disabled }))}
        chosen={value}
        onChoose={onChange}
      />
      <TextField
        label={t('guard.capAria')}
        hideLabel
        inputMode="decimal"
        value={typed?.value === value ? typed.text : String(value)}
        onChange={type}
        onLeave={() => setTyped(undefined)}
        after={<span className="z-sub">$ {t('guard.perDay')}</span>}
        disabled={disabled}
      />
    </div>
  )
}
