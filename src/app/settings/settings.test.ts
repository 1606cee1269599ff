/*
 * Runs the settings store on an in-memory IndexedDB to check what survives old records, several
 * tabs, sealing and a lost device key. Each store made here plays one tab: it has its own state
 * and shares the database with the others, so what one learns of another has passed through the
 * stored record.
 */
import 'fake-indexeddb/auto'

import { beforeEach, expect, test } from 'vitest'

import { CHAINS, type ChainDescriptor } from '#core/chains/chains.ts'
import { coinNodes } from '#config/deployment/coinNodes.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { deleteKvDatabase, kvStore } from '#lib/kvStore.ts'

import { DEFAULT_SETTINGS } from './defaultSettings.ts'
import { DEFAULT_SERVICE_URLS } from './defaultSettings.ts'
import { createSettingsStore } from './settings.ts'

const RECORD = appKeys.settings

// Returning the promise makes the next test wait until the database is gone.
beforeEach(() => deleteKvDatabase())

/** The settings of a tab that finds this record, or what earlier tabs left. */
async function open(record?: object) {
  // Written past the store, so the record may have an old shape or hold unsealed keys.
  if (record) await kvStore.set(RECORD, record)
  // This is the getter and not a snapshot: call it again after a change to see the new state.
  const settings = createSettingsStore().getState
  await settings().load()
  return settings
}

// Each pair is a stored record and the fields it must read as. A settlement chain outside the list
// becomes `monad`, the former Monero address counts with its trailing slash too, and values of the
// wrong kind, such as 'yes' for a boolean, give way to the default.
test.each([
  [{ settlementChain: 'stable' }, { settlementChain: 'monad' }],
  [{ settlementChain: 'polygon' }, { settlementChain: 'monad' }],
  [{ settlementChain: 'bnb' }, { settlementChain: 'bnb' }],
  [{ moneroLws: '  ' }, { moneroLws: DEFAULT_SERVICE_URLS.moneroLws }],
  [{ moneroLws: `${coinNodes.formerMoneroLws}/` }, { moneroLws: DEFAULT_SERVICE_URLS.moneroLws }],
  [{ moneroLws: ' https://mine.example ' }, { moneroLws: 'https://mine.example' }],
  [{ uiMode: 'power' }, { uiMode: 'power', layout: { id: 'classic' } }],
  [{ agent: { webResearch: true } }, { agent: { ...DEFAULT_SETTINGS.agent, webResearch: true } }],
  [
    { mail: null, hideSpam: 'yes' },
    { mail: DEFAULT_SETTINGS.mail, hideSpam: true },
  ],
])('a record of an earlier version, %j, still says what it said', async (record, expected) => {
  expect((await open(record))()).toMatchObject({ loaded: true, ...expected })
})

test('changes of two tabs at the same moment all stay, and privacy mode holds until it is turned off by name', async () => {
  // Both tabs load before any change, so neither starts out knowing what the other will do.
  const [one, other] = [await open(), await open()]
  // If an update were built on its own tab's state, a later write would undo an earlier one. Each
  // reads the stored record again under the lock.
  await Promise.all([
    one().update({ privacyMode: true }),
    other().update({ hideSpam: false }),
    one().update({ autoLockMinutes: 5 }),
  ])
  const all = { privacyMode: true, hideSpam: false, autoLockMinutes: 5 }
  expect((await open())()).toMatchObject(all)
  await other().update({ balanceUnit: 'native' })
  expect(other().privacyMode).toBe(true)
  // Only a patch that leaves the field out takes over the stored `true`; an explicit `false` goes
  // through.
  await other().update({ privacyMode: false })
  expect((await open())()).toMatchObject({ ...all, privacyMode: false, balanceUnit: 'native' })
})

test('service keys are read as they were typed, and lie sealed', async () => {
  const settings = await open({ alchemyKey: 'from before', agent: { cloudKey: 'cloud' } })
  expect(settings()).toMatchObject({ alchemyKey: 'from before', agent: { cloudKey: 'cloud' } })
  // Saving one key rewrites the whole record, so the keys that lay there as plain text get sealed
  // along with it.
  await settings().update({ heliusKey: 'new' })
  const stored = await kvStore.get(RECORD)
  // The quotes in the pattern keep the field name `cloudKey` from matching.
  expect(JSON.stringify(stored)).not.toMatch(/from before|cloud"|"new"/)
  expect((await open())()).toMatchObject({
    alchemyKey: 'from before',
    heliusKey: 'new',
    agent: { cloudKey: 'cloud' },
  })

  // Another browser can't open them, and doesn't destroy them either.
  await kvStore.del(appKeys.settingsKey)
  const elsewhere = await open()
  expect(elsewhere().heliusKey).toBe('')
  await elsewhere().update({ hideSpam: false })
  // The key reads as "" before and after the update, so it counts as unchanged and its old sealed
  // form is written back.
  expect(await kvStore.get(RECORD)).toMatchObject({ heliusKey: (stored as { heliusKey: unknown }).heliusKey })
})

test('the mode and the layout say the same, whichever is chosen', async () => {
  const settings = await open()
  await settings().update({ uiMode: 'power' })
  expect(settings().layout.id).toBe('classic')
  await settings().update({ layout: { ...settings().layout, id: 'simple' } })
  expect(settings().uiMode).toBe('simple')
})

test('a network of one’s own takes the place of one with its number, and a blank address is none', async () => {
  const settings = await open()
  const mine = { ...(CHAINS[0] as ChainDescriptor), id: 'mine', chainId: 777 }
  await settings().addNetwork(mine)
  // A different id but the same chain id, 777, which is enough to replace the first.
  await settings().addNetwork({ ...mine, id: 'again' })
  expect(settings().userNetworks).toEqual([{ ...mine, id: 'again', userAdded: true, defaultEnabled: true }])
  // A node that gives no answer isn't refused, so the address is stored, trimmed.
  await settings().setRpcOverride('again', ' https://node.example ')
  expect(settings().rpcOverrides).toEqual({ again: 'https://node.example' })
  await settings().setRpcOverride('again', '  ')
  await settings().removeNetwork('again')
  expect(settings()).toMatchObject({ rpcOverrides: {}, userNetworks: [] })
})
