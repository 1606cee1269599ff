import { type ChangeEvent, type CompositionEvent, type FocusEvent, useEffect, useRef, useState } from 'react'

import { digitsAndDots, sanitizeAmountInput } from '#lib/amounts/amountInput.ts'

import { usePartsT } from './partTexts.ts'

/**
 * The input keeps its commas and only the reported value loses them: whether a comma groups thousands or is the point
 * depends on the digits that follow it. The first key replaces a `proposed` figure.
 */
export function useTypedAmount(
  value: string,
  onChange: ((plain: string) => void) | undefined,
  proposed = false,
) {
  const t = usePartsT()
  const [typed, setTyped] = useState('')
  const isTyped = typed !== '' && digitsAndDots(typed) === value
  const text = isTyped ? typed : value
  const input = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (proposed && document.activeElement === input.current) input.current?.select()
  }, [proposed, value])
  const unreadable = /\..*\./.test(value)
  return {
    input: {
      ref: input,
      'data-proposed': proposed || undefined,
      onFocus: ({ target }: FocusEvent<HTMLInputElement>) => proposed && target.select(),
      value: text,
      readOnly: !onChange,
      inputMode: 'decimal' as const,
      autoComplete: 'off',
      onChange: (event: ChangeEvent<HTMLInputElement>) => {
        const { value: written } = event.target
        // A Japanese keyboard that is still composing would write its digits beside a text that was changed.
        const { isComposing, inputType, data } = event.nativeEvent as InputEvent
        // A second click puts the caret beside the figure.
        const isInFront = proposed && inputType === 'insertText' && data !== null && written === data + text
        const kept = isComposing ? written : sanitizeAmountInput(isInFront ? data : written)
        setTyped(kept)
        onChange?.(digitsAndDots(kept))
      },
      onCompositionEnd: ({ currentTarget }: CompositionEvent<HTMLInputElement>) =>
        setTyped(sanitizeAmountInput(currentTarget.value)),
    },
    error: unreadable ? t('amount.noNumber') : undefined,
    /** "1,000" and "1.500" are one to some people and a thousand to others: the field says which it took. */
    reading:
      onChange && isTyped && !unreadable && /,\d{3}|^[1-9]\d{0,2}\.\d{3},?$/.test(text)
        ? t('amount.readAs', { amount: plainly(value) })
        : undefined,
  }
}

/** Three digits after the point could be read as thousands again. */
const plainly = (value: string) =>
  value.includes('.') ? value.replace(/\.?0+$/, '').replace(/(\.\d{3})$/, '$10') : value
