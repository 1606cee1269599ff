/*
 * Checks how the two number inputs turn written text into a plain amount, and how they treat
 * figures that the app fills in. `Form` holds the value as a real screen would, so a test can
 * compare what stands in the field with what reached the caller. The last tests leave `Form` out
 * and look at selection, single keystrokes and shares directly.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { useState, type ComponentType } from 'react'
import { describe, expect, test, vi } from 'vitest'

import { AmountField } from './AmountField.tsx'
import { NumberField } from './NumberField.tsx'

type Input = ComponentType<{ label: string; value: string; onChange: (plain: string) => void }>

function Form({ Field }: { Field: Input }) {
  const [value, setValue] = useState('')
  return (
    <>
      <Field label="Amount" value={value} onChange={setValue} />
      <button onClick={() => setValue('7.125')}>Fill</button>
      <p data-testid="meant">{value}</p>
    </>
  )
}

const field = () => screen.getByRole<HTMLInputElement>('textbox')
const paste = (value: string) => fireEvent.change(field(), { target: { value } })
/**
 * The plain amount that went up through `onChange`, which may differ from the text in the field.
 */
const meant = () => screen.getByTestId('meant').textContent

describe.each<[string, Input]>([
  ['AmountField', AmountField],
  ['NumberField', NumberField],
])('%s', (_name, Field) => {
  test.each([
    ['1,000', '1000'],
    ['1,5', '1.5'],
    ['0,125', '0.125'],
    ['12,345,678.9', '12345678.9'],
    ['1.234,56', '1234.56'],
    ['$ ２，５００', '2500'],
    ['１２。５', '12.5'],
    ['1.234.567', '1.234.567'],
  ])('“%s” is %s, key by key as pasted', (text, amount) => {
    render(<Form Field={Field} />)
    // Each key is added to what the field shows by then, so a rewrite after “1,” or “1,0” must not
    // spoil the reading of “1,000”.
    for (const key of text) paste(field().value + key)
    expect(meant()).toBe(amount)
    paste('')
    paste(text)
    expect(meant()).toBe(amount)
  })

  test('a Japanese keyboard finds its text as it left it, until it has finished', () => {
    render(<Form Field={Field} />)
    for (const value of ['２', '２０']) {
      // While a composition runs, the field must keep the full-width digits, yet the caller
      // already gets 20. Only the end of the composition turns the shown text into plain digits.
      fireEvent.input(field(), { target: { value }, isComposing: true })
      expect(field().value).toBe(value)
    }
    expect(meant()).toBe('20')
    fireEvent.compositionEnd(field())
    expect([field().value, meant()]).toEqual(['20', '20'])
  })

  test('it says how it read a doubtful comma, refuses what is no number, and shows what is put into it', () => {
    render(<Form Field={Field} />)
    paste('1,000')
    screen.getByText('Read as 1000')
    for (const written of ['1.500', '1.500,-']) {
      paste(written)
      screen.getByText('Read as 1.5')
    }
    // The fourth decimal makes it plain that the dot was read as a decimal point: 1.2340 can't be
    // taken for 1234.
    paste('1.234')
    screen.getByText('Read as 1.2340')
    paste('1.2.3')
    expect(screen.getByRole('alert').textContent).toBe('That isn’t a number.')
    paste('1e3')
    // The text stays as written, while the caller gets “..”, which can't pass for an amount. So
    // 1e3 is never taken for 1000 or 13.
    expect([field().value, meant()]).toEqual(['1e3', '..'])
    expect(screen.getByRole('alert').textContent).toBe('That isn’t a number.')
    fireEvent.click(screen.getByText('Fill'))
    expect(field().value).toBe('7.125')
    expect(screen.queryByText(/^Read as/)).toBeNull()
  })
})

test.each([AmountField, NumberField])(
  'the first key replaces a figure that the app has filled in, and no other',
  (Field) => {
    const chosen = () => field().value.slice(field().selectionStart ?? 0, field().selectionEnd ?? 0)
    const form = (value: string, proposed: boolean) => (
      <Field label="Amount" value={value} proposed={proposed} onChange={() => undefined} />
    )
    const { rerender } = render(form('', true))
    field().focus()
    // The figure arrives while the field already has the focus, so it must be selected without a
    // new focus event.
    rerender(form('250', true))
    expect(chosen()).toBe('250')
    field().blur()
    field().setSelectionRange(3, 3)
    field().focus()
    expect(chosen()).toBe('250')
    field().setSelectionRange(3, 3)
    rerender(form('2500', false))
    expect(chosen()).toBe('')
  },
)

test.each([
  ['in front of a proposed 250', true, '7250', '7'],
  ['between its digits', true, '2750', '2750'],
  ['in front of a typed 250', false, '7250', '7250'],
])('after a second click a 7 goes %s', (_, proposed, written, amount) => {
  const onChange = vi.fn<(plain: string) => void>()
  render(<NumberField label="Amount" value="250" proposed={proposed} onChange={onChange} />)
  // The event carries the whole new text and the typed key. With 250 proposed, “7250” means a 7
  // typed in front and leaves 7; “2750” is an edit and stays.
  fireEvent.input(field(), { target: { value: written }, inputType: 'insertText', data: '7' })
  expect(onChange.mock.calls).toEqual([[amount]])
})

test('shares are cut from the base units, and all of it is Max', () => {
  const [onChange, onMax] = [vi.fn<(plain: string) => void>(), vi.fn<() => void>()]
  render(
    <AmountField
      label="Amount"
      value=""
      onChange={onChange}
      onMax={onMax}
      shares={{ of: 10n ** 18n + 3n, decimals: 18 }}
    />,
  )
  fireEvent.click(screen.getByText('50%'))
  fireEvent.click(screen.getByText('100%'))
  // Half of 10^18 + 3 is 500000000000000001 after rounding down; a floating-point number would
  // lose that last 1. “100%” goes to `onMax` alone, so `onChange` has one call.
  expect(onChange.mock.calls).toEqual([['0.500000000000000001']])
  expect(onMax).toHaveBeenCalledOnce()
})
