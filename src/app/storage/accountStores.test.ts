import 'fake-indexeddb/auto'

import { beforeEach, expect, test } from 'vitest'

import { appKeys } from '#config/storageKeys/app.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { deleteKvDatabase, kvStore } from '#lib/kvStore.ts'

import { type AccountRecords, createAccountStores } from './accountStores.ts'

interface Records extends AccountRecords {
  message: { id: string; timestamp: number; body?: string }
  request: { sessionId: string; block: bigint }
}
const stores = createAccountStores<Records>(await fakeKeyring())
const SESSION = `0x${'aB'.repeat(32)}`

beforeEach(() => deleteKvDatabase())

test('a thread finds its messages however its id is written, each once and in order', async () => {
  await stores.mergeMailMessages('hd:w1:0', SESSION, [
    { id: 'b', timestamp: 2, body: 'first seen' },
    { id: 'c', timestamp: 3 },
  ])
  await stores.mergeMailMessages('hd:w1:0', SESSION.toLowerCase(), [
    { id: 'b', timestamp: 2, body: 'seen again' },
    { id: 'a', timestamp: 1 },
  ])
  expect(await stores.loadMailMessages('hd:w1:0', SESSION)).toEqual([
    { id: 'a', timestamp: 1 },
    { id: 'b', timestamp: 2, body: 'first seen' },
    { id: 'c', timestamp: 3 },
  ])
})

test('messages of the same second stay in the order in which they came', async () => {
  for (const id of ['question', 'answer'])
    await stores.mergeMailMessages('hd:w1:0', SESSION, [{ id, timestamp: 5 }])
  const messages = await stores.loadMailMessages('hd:w1:0', SESSION)
  expect(messages.map(({ id }) => id)).toEqual(['question', 'answer'])
})

test('what comes again moves to the front, and requests stay as they came', async () => {
  const account = 'hd:w1:0'
  for (const key of ['0xa', '0xb', '0xa']) await stores.saveMailContact(account, { key })
  expect(await stores.loadMailContacts(account)).toEqual([{ key: '0xa' }, { key: '0xb' }])
  expect(await stores.findMailContact(account, '0xB')).toEqual({ key: '0xb' })

  await stores.addMailRequest(account, { sessionId: '0xAA', block: 2n ** 70n })
  await stores.addMailRequest(account, { sessionId: '0xaa', block: 1n })
  expect(await stores.loadMailRequests(account)).toEqual([{ sessionId: '0xAA', block: 2n ** 70n }])
  await stores.removeMailRequest(account, '0xaa')
  expect(await stores.loadMailRequests(account)).toEqual([])
})

test('two writers at once lose nothing', async () => {
  const senders = ['a', 'b', 'c', 'd']
  await Promise.all(senders.map((sender) => stores.ignoreMailSender('hd:w1:0', sender)))
  expect(await stores.loadIgnoredMailSenders('hd:w1:0')).toEqual(senders)
})

test('a record that does not open is not empty, and nothing is written over it', async () => {
  await stores.saveMailContact('hd:w1:0', { key: '0xa' })
  const record = await kvStore.get(`${appKeys.accountStore}hd:w1:0:contacts`)
  const moved = `${appKeys.accountStore}hd:w1:1:contacts`
  await kvStore.set(moved, record)
  await expect(stores.loadMailContacts('hd:w1:1')).rejects.toThrow(Error)
  await expect(stores.saveMailContact('hd:w1:1', { key: '0xb' })).rejects.toThrow(Error)
  expect(await kvStore.get(moved)).toBe(record)
  await kvStore.set(`${appKeys.accountStore}hd:w1:0:cursors`, record)
  await expect(stores.saveMailCursors('hd:w1:0', {})).rejects.toThrow(Error)
})

test('a removed account leaves nothing behind, and the others keep theirs', async () => {
  for (const account of ['hd:w1:0', 'hd:w1:1']) {
    await stores.saveMailThread(account, { sessionId: SESSION, lastMessageAt: 1 })
    await stores.mergeMailMessages(account, SESSION, [{ id: 'a', timestamp: 1 }])
    await stores.saveStealthScanState(account, (state) => ({ ...state, cursor: 5 }))
  }
  await stores.deleteAccountStores('hd:w1:0', await stores.loadMailThreads('hd:w1:0'))
  const left = async (account: string) => [
    await stores.loadMailThreads(account),
    await stores.loadMailMessages(account, SESSION),
    (await stores.loadStealthScanState(account)).cursor,
  ]
  expect(await left('hd:w1:0')).toEqual([[], [], 0])
  expect(await left('hd:w1:1')).toEqual([
    [{ sessionId: SESSION, lastMessageAt: 1 }],
    [{ id: 'a', timestamp: 1 }],
    5,
  ])
})
