import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'

import type { Contact } from './contact.ts'
import { ContactList } from './ContactList.tsx'

const people = (count: number): Contact[] =>
  Array.from({ length: count }, (_, at) => ({
    id: `c${at}`,
    label: `Friend ${at}`,
    address: `0x${String(at).padStart(40, '0')}`,
    kind: 'evm',
    createdAt: 0,
    ...(at === 1999 && { note: 'Dentist' }),
  }))

const draw = (contacts: readonly Contact[]) =>
  render(<ContactList contacts={contacts}>{({ id, label }) => <p key={id}>{label}</p>}</ContactList>)
const names = () => screen.queryAllByText(/^Friend/).map((one) => one.textContent)
const search = (value: string) => fireEvent.change(screen.getByRole('textbox'), { target: { value } })

test('of thousands of contacts a page is drawn, and a search finds the others', () => {
  draw(people(2000))
  expect(names()).toHaveLength(25)
  fireEvent.click(screen.getByRole('button', { name: 'Show 1975 more' }))
  expect(names()).toHaveLength(50)
  search(' dentist')
  expect(names()).toEqual(['Friend 1999'])
  search('friend')
  expect(names()).toHaveLength(25)
  search('nobody')
  screen.getByText('No contact is called “nobody”.')
})

test('a few contacts stand there without a search', () => {
  draw(people(5))
  expect(names()).toHaveLength(5)
  expect(screen.queryByRole('textbox')).toBeNull()
  expect(screen.queryByRole('button')).toBeNull()
})
