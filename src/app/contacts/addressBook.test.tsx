import { beforeEach, expect, test, vi } from 'vitest'

import { appKeys } from '#config/storageKeys/app.ts'

import { findContact } from './findContact.ts'
import { followAddressBook, useAddressBookStore } from './useAddressBookStore.ts'

const mira = { label: 'Mira', address: '0x71c7656ec7ab88b098defb751b7401b5f6d8976f', kind: 'evm' } as const
const book = () => useAddressBookStore.getState()
const ids = () => book().contacts.map(({ id }) => id)

beforeEach(() => {
  localStorage.clear()
  useAddressBookStore.setState({ contacts: [] })
})

test('the newest contact comes first, and each has an id of its own', () => {
  for (let count = 0; count < 3; count++) book().add(mira)
  book().remove('c2')
  book().add(mira)
  expect(ids()).toEqual(['c4', 'c3', 'c1'])
  book().remove('c1')
  book().remove('c4')
  book().add(mira)
  expect(ids()).toEqual(['c2', 'c3'])
})

test('a contact is found however its address is written, but not on another network', () => {
  book().add(mira)
  expect(findContact(book().contacts, ` ${mira.address.toUpperCase()} `, 'evm')?.label).toBe('Mira')
  expect(findContact(book().contacts, mira.address, 'solana')).toBeUndefined()
})

test('what another tab saved stays, and is seen here', () => {
  const stop = followAddressBook()
  const { addressBook } = appKeys
  localStorage.setItem(addressBook, JSON.stringify([{ ...mira, id: 'c7', createdAt: 1 }]))
  window.dispatchEvent(new StorageEvent('storage', { key: addressBook }))
  expect(ids()).toEqual(['c7'])
  localStorage.setItem(addressBook, JSON.stringify([{ ...mira, id: 'c8', createdAt: 1 }]))
  book().add(mira)
  expect(ids()).toEqual(['c2', 'c8'])
  stop()
})

test('a contact that the browser refuses to keep is not shown as kept', () => {
  const full = () => {
    throw new Error('QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: full })
  expect(() => book().add(mira)).toThrow('QuotaExceededError')
  vi.unstubAllGlobals()
  expect(ids()).toEqual([])
})
