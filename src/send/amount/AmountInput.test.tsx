import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test } from 'vitest'

import { AmountInput } from './AmountInput.tsx'
import { useAmountUnits } from './useAmountUnits.ts'

afterEach(cleanup)

function Form({ price }: { price: number | null }) {
  const [amount, setAmount] = useState('')
  const units = useAmountUnits({ amount, setAmount, price, decimals: 6 })
  return (
    <>
      <AmountInput label="Amount" symbol="MON" value={amount} onChange={setAmount} units={units} />
      <output>{units.amountText}</output>
    </>
  )
}

const field = () => screen.getByRole<HTMLInputElement>('textbox')
const type = (value: string) => fireEvent.change(field(), { target: { value } })
const inDollars = () => fireEvent.click(screen.getByRole('button', { name: 'Type the amount in dollars' }))
const inMon = () => fireEvent.click(screen.getByRole('button', { name: 'Type the amount in MON' }))
const amount = () => screen.getByRole('status').textContent

test('an amount can be typed in dollars, and stays the same when the unit changes', () => {
  render(<Form price={3} />)
  type('0.5')
  inDollars()
  expect([field().value, amount()]).toEqual(['1.50', '0.5'])
  type('10')
  expect(amount()).toBe('3.333333')
  inMon()
  expect([field().value, amount()]).toEqual(['3.333333', '3.333333'])
})

test('a pasted sum with several points is not taken for a small one', () => {
  render(<Form price={3} />)
  type('1.234.567')
  expect(amount()).toBe('1.234.567')
})

test('cents that were rounded up don’t make more of it', () => {
  render(<Form price={0.0432} />)
  type('5')
  inDollars()
  expect([field().value, amount()]).toEqual(['0.22', '5'])
  inMon()
  expect(amount()).toBe('5')
  inDollars()
  type('0.2')
  expect(amount()).toBe('4.629629')
})

test('dollars that buy nothing are no amount', () => {
  render(<Form price={5e6} />)
  inDollars()
  type('1')
  expect(amount()).toBe('')
  screen.getByText(/less than the smallest part/)
})

test('without a price there are no dollars to type', () => {
  render(<Form price={null} />)
  expect(screen.getByRole<HTMLButtonElement>('button').disabled).toBe(true)
  screen.getByText(/There’s no price for MON/)
})
