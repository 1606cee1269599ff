/*
 * Runs the wallet store through its life against a real key ring and a fake IndexedDB: making,
 * locking, opening, adding and removing accounts, replacing and wiping. Tabs opened by openTestTab
 * share the database; they share a kept password only when given the same browser and memory,
 * which is how a reload is played. Failures are made by spying on Keyring or IndexedDB, which
 * works because the key ring lives in this process. Each test starts from an empty database and
 * stops its tabs, and spies are undone afterwards.
 */
import 'fake-indexeddb/auto'

import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

import { createAccountStores } from '#app/storage/accountStores.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { rememberPasskeyAccount } from '#keyring/client/passkeys/passkeyAccount.ts'
import { hasPasskeyAccount, readPasskeyAccount } from '#keyring/client/passkeys/passkeyRecords.ts'
import { Keyring } from '#keyring/worker/Keyring.ts'
import { createKvStore, deleteKvDatabase, kvStore } from '#lib/kvStore.ts'
import { pause } from '#lib/pause.ts'

import { parseKovraDeviceKey } from './platform/kovraDeviceKey.ts'
import { openTestTab, testBrowser, testTabMemory } from './testing/testTab.ts'

const PASSWORD = 'a long password'
/** The first account of the phrase that ends in "about", and a key of nobody. */
const PHRASE = 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about'
const KEY = '0x' + '4c'.repeat(32)

beforeEach(() => deleteKvDatabase())
afterEach(() => void vi.restoreAllMocks())

async function openWallet(...place: Parameters<typeof openTestTab>) {
  const tab = openTestTab(...place)
  await tab.wallet().boot()
  await tab.wallet().startCreate()
  await tab.wallet().finishCreate(PASSWORD)
  return tab
}

test('a wallet is made, locked, opened again and removed', async () => {
  const { wallet, stop } = openTestTab()
  await wallet().boot()
  expect(wallet()).toMatchObject({ booted: true, status: 'uninitialized', account: null })

  expect(await wallet().startCreate()).toHaveLength(12)
  await wallet().finishCreate(PASSWORD)
  expect(wallet().status).toBe('unlocked')
  const address = wallet().account?.evmAddress
  expect(address).toMatch(/^0x/)

  // Not awaited yet: the screen has to lose the accounts in the same turn as the lock is asked
  // for, without waiting for the worker.
  const locking = wallet().lock()
  expect(wallet()).toMatchObject({ status: 'locked', account: null, accounts: [] })
  await locking
  await wallet().unlock(PASSWORD)
  expect(wallet().account?.evmAddress).toBe(address)

  await wallet().wipe()
  expect(wallet()).toMatchObject({ status: 'uninitialized', account: null })
  expect(await kvStore.get(appKeys.vault)).toBeUndefined()
  stop()
})

test('a reload keeps the wallet open, but never one that was locked, at whatever moment', async () => {
  const browser = testBrowser()
  const memory = testTabMemory()
  const first = await openWallet(browser, memory)
  const second = openTestTab(browser, memory)
  // No password is given here. The boot finds the one that the first tab kept, because the key in
  // memory matches that of the browser.
  await second.wallet().boot()
  expect(second.wallet().status).toBe('unlocked')

  // Twenty rounds with the lock 0 to 38 ms after the unlock. Keeping the password takes at least 5
  // ms in testTab, so the lock can come before, during or after it; a save that ends late must not
  // leave a password behind for the next reload.
  for (let ms = 0; ms < 40; ms += 2) {
    const unlocking = first.wallet().unlock(PASSWORD)
    await pause(ms)
    await first.wallet().lock()
    await unlocking
    expect(memory.kept, `locked after ${ms} ms`).toBeUndefined()
  }
  first.stop()
  second.stop()
})

test('a lock forgets the password and the confirmed signature, even when the worker fails', async () => {
  const memory = testTabMemory()
  const { wallet, stop } = await openWallet(testBrowser(), memory)
  expect(memory.kept?.password).toBe(PASSWORD)
  memory.isSignedOff = true
  vi.spyOn(Keyring.prototype, 'lock').mockImplementation(() => {
    throw new Error('The signing worker stopped.')
  })
  await expect(wallet().lock()).rejects.toThrow('stopped')
  expect(memory).toEqual({ kept: undefined, isSignedOff: false })
  expect(wallet()).toMatchObject({ status: 'locked', accounts: [] })
  stop()
})

test('the passkey of a wallet that was never finished doesn’t speak for the next one', async () => {
  const { wallet, stop } = openTestTab()
  await wallet().boot()
  // Its password differs from PASSWORD, so the record can't belong to the wallet that is finished
  // next and has to go.
  await rememberPasskeyAccount('of the first', 'its password')
  expect(await hasPasskeyAccount()).toBe(true)
  await wallet().startCreate()
  await wallet().finishCreate(PASSWORD)
  expect(await hasPasskeyAccount()).toBe(false)

  await wallet().wipe()
  await rememberPasskeyAccount('of this one', PASSWORD)
  // The passkey tried last isn't the one that counts. Of the two records the earlier one holds
  // PASSWORD, so that one must be kept.
  await rememberPasskeyAccount('tried since', 'its password')
  await wallet().startCreate()
  await wallet().finishCreate(PASSWORD)
  expect(await hasPasskeyAccount()).toBe(true)
  stop()
})

// Each row gives the password remembered with the first passkey and the credential that must be
// left. Neither record fits in the first row, so none stays; in the second, 'of this one' fits
// PASSWORD.
test.each([
  ['the password that was typed', 'another one', undefined],
  ['the passkey that it was made from', PASSWORD, 'of this one'],
])('a wallet whose page ends as soon as it is stored opens with %s', async (_, known, credentialId) => {
  const { wallet, stop } = openTestTab()
  await wallet().boot()
  await rememberPasskeyAccount('of this one', known)
  await rememberPasskeyAccount('tried since', 'its password')
  await wallet().startCreate()
  // oxlint-disable-next-line typescript/unbound-method -- it is called with its key ring below
  const { finishCreate } = Keyring.prototype
  // The real finishCreate stores the vault, then the call never answers, as if the page had ended
  // at that moment. So the passkey record must be right by then; nothing that the page does after
  // the answer can mend it.
  const stored = new Promise<void>((resolve) => {
    vi.spyOn(Keyring.prototype, 'finishCreate').mockImplementation(async function (this: Keyring, ...told) {
      await finishCreate.apply(this, told)
      resolve()
      return new Promise(() => undefined)
    })
  })
  void wallet().finishCreate(PASSWORD)
  await stored
  expect((await readPasskeyAccount())?.credentialId).toBe(credentialId)
  stop()
})

describe('the selected account', () => {
  test('stays selected when others come, go and move', async () => {
    const { wallet, settings, stop } = await openWallet()
    const first = wallet().account
    await wallet().importPrivateKey(KEY)
    const imported = wallet().account
    expect(imported?.kind).toBe('imported-evm')

    // The new account of the first wallet stands before the imported one.
    await wallet().addAccount()
    // addAccount selects what it made. The list is now first, new, imported, so the imported
    // account has moved from place 1 to place 2.
    expect(wallet().account).toMatchObject({ kind: 'hd', index: 1, walletId: first?.walletId })

    await wallet().setActiveAccount(imported?.id ?? '')
    // Taking away the first of three moves the imported account from place 2 to place 1. The
    // selection follows its id, and the settings must be told the new place too.
    await wallet().removeAccount(first?.id ?? '')
    expect(wallet()).toMatchObject({ account: { id: imported?.id }, activeIndex: 1 })
    expect(settings.getState()).toMatchObject({ activeAccountId: imported?.id, activeAccountIndex: 1 })

    await wallet().lock()
    await wallet().unlock(PASSWORD)
    expect(wallet().account?.id).toBe(imported?.id)
    stop()
  })

  test('is the nearest one when it was removed itself', async () => {
    const { wallet, hooks, stop } = await openWallet()
    const gone: string[] = []
    hooks.accountRemoved.add(({ id }) => gone.push(id))
    const [first] = wallet().accounts
    await wallet().addWallet(PHRASE)
    const added = wallet().account
    expect(added?.evmAddress).toBe('0x9858EfFD232B4033E47d90003D41EC34EcaEda94')
    // The selected account stood at place 1 of two. With its id gone and one account left, the
    // selection falls back to place 0.
    await wallet().removeAccount(added?.id ?? '')
    expect(wallet().account?.id).toBe(first?.id)
    expect(gone).toEqual([added?.id])
    await expect(wallet().removeAccount(first?.id ?? '')).rejects.toThrow("Can't remove your only account")
    expect(wallet().accounts).toHaveLength(1)
    stop()
  })
})

test('a removed account takes its messages along; one that stays keeps them', async () => {
  const { wallet, keyring, stop } = await openWallet()
  await wallet().addWallet(PHRASE)
  const ids = wallet().accounts.map(({ id }) => id)
  const stores = createAccountStores(keyring)
  for (const id of ids) {
    await stores.saveMailThread(id, { sessionId: '0xab', lastMessageAt: 1 })
    await stores.mergeMailMessages(id, '0xab', [{ id: 'a', timestamp: 1 }])
  }
  // Records may go only after the key ring has removed the account; deleted earlier, they would be
  // lost for an account that stays.
  const noRemoval = vi
    .spyOn(Keyring.prototype, 'removeAccount')
    .mockRejectedValue(new Error('The device is full'))
  await expect(wallet().removeAccount(ids[0] ?? '')).rejects.toThrow('full')
  expect(await stores.loadMailThreads(ids[0] ?? '')).toHaveLength(1)
  noRemoval.mockRestore()

  // Both removals are asked for at once. The first succeeds and the second is refused, since it
  // would take the only account left, so just the first account's messages may vanish.
  await Promise.allSettled(ids.map((id) => wallet().removeAccount(id)))
  const kept = await Promise.all(ids.map((id) => kvStore.get(`${appKeys.accountStore}${id}:m-ab`)))
  expect(kept).toEqual([undefined, expect.any(String)])
  stop()
})

test('the passwords stay within reach when the wallet that held their key is removed', async () => {
  const { wallet, keyring, stop } = await openWallet()
  const [first] = wallet().accounts
  const salt = new Uint8Array(32).fill(7)
  const anchor = await keyring.kovraWalletRef(first?.id ?? '')
  const blob = await keyring.kovraSealDevice(anchor, Uint8Array.of(1, 2, 3), salt)
  await kvStore.set(appKeys.kovraDeviceKey, { v: 2, anchor, salt, blob })
  await wallet().importPrivateKey(KEY)
  await wallet().addWallet(PHRASE)
  const heir = wallet().account

  await wallet().removeAccount(first?.id ?? '')
  const record = parseKovraDeviceKey(await kvStore.get(appKeys.kovraDeviceKey))
  // Changing the anchor alone isn't enough: the blob must be sealed anew for the heir, which the
  // opening below proves by giving the same three bytes.
  expect(record?.anchor).toBe(await keyring.kovraWalletRef(heir?.id ?? ''))
  const opened = await keyring.kovraOpenDevice(
    record?.anchor ?? '',
    record?.blob ?? salt,
    record?.salt ?? salt,
  )
  expect(opened).toEqual(Uint8Array.of(1, 2, 3))
  stop()
})

describe('failed unlocks', () => {
  test('are counted across reloads, and the last allowed one removes the wallet', async () => {
    const { wallet, settings, stop } = await openWallet()
    await settings.getState().update({ panicAfterFails: 3 })
    await wallet().lock()
    await expect(wallet().unlock('wrong password')).rejects.toThrow('Invalid password')
    stop()

    // A tab with its own memory has no kept password and no count of its own, so the 2 below must
    // come from storage.
    const later = openTestTab()
    await later.wallet().boot()
    await expect(later.wallet().unlock('wrong password')).rejects.toThrow('Invalid password')
    expect(later.wallet()).toMatchObject({ status: 'locked', failedUnlocks: 2 })
    // The third failure reaches the limit of 3. This call resolves instead of rejecting, since the
    // wallet is gone and the error text says why.
    await later.wallet().unlock('wrong password')
    expect(later.wallet()).toMatchObject({ status: 'uninitialized', failedUnlocks: 0 })
    expect(later.wallet().error).toMatch('Too many wrong passwords')
    expect(await kvStore.get(appKeys.vault)).toBeUndefined()
    later.stop()
  })

  test('don’t include a password that a passkey gave, nor a worker that failed', async () => {
    const { wallet, settings, keyring, stop } = await openWallet()
    // With a limit of 1 a single counted failure would wipe the wallet, so its survival shows that
    // neither case is counted.
    await settings.getState().update({ panicAfterFails: 1 })
    await wallet().lock()
    await expect(wallet().unlock('of another passkey', false)).rejects.toThrow('Invalid password')
    const vault = await kvStore.get(appKeys.vault)
    await kvStore.set(appKeys.vault, { ...(vault as object), v: 2 })
    await expect(wallet().unlock(PASSWORD)).rejects.toThrow('Unsupported vault version')
    expect(wallet()).toMatchObject({ status: 'locked', failedUnlocks: 0 })
    expect((await keyring.state()).status).toBe('locked')
    stop()
  })
})

describe('two tabs', () => {
  test('that both make a wallet end with one, which the slower one asks to open', async () => {
    const [one, other] = [openTestTab(), openTestTab()]
    for (const { wallet } of [one, other]) {
      await wallet().boot()
      await wallet().startCreate()
    }
    // Both have passed startCreate, so neither knew of a wallet. Storing decides: one finishCreate
    // wins and the other must reject without overwriting the vault.
    const made = await Promise.allSettled([one, other].map(({ wallet }) => wallet().finishCreate(PASSWORD)))
    expect(made.map(({ status }) => status).toSorted()).toEqual(['fulfilled', 'rejected'])
    const [slower, faster] = made[0]?.status === 'rejected' ? [one, other] : [other, one]
    expect(slower.wallet()).toMatchObject({
      status: 'locked',
      error: 'There’s already a wallet on this device.',
    })
    await slower.wallet().unlock(PASSWORD)
    expect(slower.wallet().account?.id).toBe(faster.wallet().account?.id)
    one.stop()
    other.stop()
  })

  test('keep what each of them added', async () => {
    const one = await openWallet()
    const other = openTestTab()
    await other.wallet().boot()
    await other.wallet().unlock(PASSWORD)
    // Each tab must build on the stored vault and not on its own older list, or the other tab's
    // account would be lost. Three accounts of the phrase and the imported key add up to four.
    await Promise.all([one.wallet().importPrivateKey(KEY), other.wallet().addAccount()])
    await one.wallet().addAccount()
    expect(one.wallet().accounts.map(({ kind }) => kind)).toEqual(['hd', 'hd', 'hd', 'imported-evm'])
    one.stop()
    other.stop()
  })

  test('forget old service keys together when one removes the wallet', async () => {
    const one = await openWallet()
    const other = openTestTab()
    await other.wallet().boot()
    await one.settings.getState().update({ alchemyKey: 'old key' })
    await other.settings.getState().load()
    await one.wallet().wipe()
    await expect.poll(() => other.wallet().status).toBe('uninitialized')
    // The second tab loaded the old key before the wipe, so this save could write it back. It must
    // not ride along, which the first tab checks by loading again.
    await other.settings.getState().update({ hideSpam: false })
    expect(other.settings.getState().alchemyKey).toBe('')
    await one.settings.getState().load()
    expect(one.settings.getState()).toMatchObject({ alchemyKey: '', hideSpam: false })
    one.stop()
    other.stop()
  })
})

test('a wipe clears the database of a feature that is not loaded', async () => {
  const { wallet, stop } = await openWallet()
  const pool = createKvStore('pool-of-some-library', 'notes')
  await pool.set('note', 'secret')
  await wallet().wipe()
  expect(await pool.get('note')).toBeUndefined()
  stop()
})

test('a wipe that can’t remove everything says what stayed, and can be tried again', async () => {
  const { wallet, stop } = await openWallet()
  const refuse = () => {
    throw new DOMException('', 'UnknownError')
  }
  vi.spyOn(indexedDB, 'deleteDatabase').mockImplementation(refuse)
  vi.spyOn(IDBObjectStore.prototype, 'clear').mockImplementation(refuse)
  const noDeletion = vi.spyOn(IDBObjectStore.prototype, 'delete').mockImplementation(refuse)

  await expect(wallet().wipe()).rejects.toThrow('The wallet is still on this device')
  expect(wallet()).toMatchObject({ status: 'locked', error: expect.stringContaining('still on this device') })
  // Single entries can be deleted again, while databases and stores still refuse. The vault goes
  // but other records remain, hence the other message and the status of a device without a wallet.
  noDeletion.mockRestore()
  await expect(wallet().wipe()).rejects.toThrow('The keys are gone from this device')
  expect(wallet().status).toBe('uninitialized')
  expect(await kvStore.get(appKeys.vault)).toBeUndefined()
  vi.restoreAllMocks()
  await wallet().wipe()
  expect(wallet().error).toBeNull()
  stop()
})

test('a vault file opens with its own password, and never replaces a wallet', async () => {
  const maker = await openWallet()
  const vault = await maker.wallet().exportVaultBlob()
  const address = maker.wallet().account?.evmAddress
  await expect(maker.wallet().restoreVault(vault)).rejects.toThrow('already exists')
  await maker.wallet().wipe()

  await expect(maker.wallet().restoreVault({ ...vault, nonce: undefined })).rejects.toThrow(
    'Not a ZELVAR vault backup',
  )
  await maker.wallet().restoreVault(vault)
  expect(maker.wallet().status).toBe('locked')
  await maker.wallet().unlock(PASSWORD)
  expect(maker.wallet().account?.evmAddress).toBe(address)
  maker.stop()
})

test('no passkey of an unfinished wallet speaks for a vault file, from the moment that it is stored', async () => {
  const { wallet, stop } = await openWallet()
  const vault = await wallet().exportVaultBlob()
  await wallet().wipe()
  await rememberPasskeyAccount('never finished', 'its password')
  const { add } = kvStore
  let known: unknown
  // Looks at the passkey record as soon as something is added to the store, before the restore
  // goes on. It starts undefined, so null also proves that the add took place.
  vi.spyOn(kvStore, 'add').mockImplementation(async (...stored) => {
    const key = await add(...stored)
    known = await readPasskeyAccount()
    return key
  })
  await wallet().restoreVault(vault)
  expect(known).toBeNull()
  stop()
})

test('a vault file takes the place of the wallet and its records, or nothing changes', async () => {
  const { wallet, useWalletStore, settings, stop } = await openWallet()
  const vault = await wallet().exportVaultBlob()
  const first = wallet().account?.evmAddress
  await wallet().wipe()
  await wallet().startCreate()
  await wallet().finishCreate('another long password')
  const second = wallet().account?.evmAddress
  await settings.getState().update({ autoLockMinutes: 7 })
  // Counts how often the store says that there is no wallet. Subscribed after the wipe above, so
  // only the replacements count.
  const forget = vi.fn<() => void>()
  useWalletStore.subscribe(({ status }) => status === 'uninitialized' && forget())

  // Writing fails as on a full device. The old vault, its password and its settings must all
  // survive, and no moment without a wallet may show, since listeners would forget what belongs to
  // it.
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  await expect(wallet().replaceVault(vault, PASSWORD)).rejects.toThrow('nothing was replaced')
  full.mockRestore()
  expect(wallet()).toMatchObject({ status: 'locked', error: expect.stringContaining('nothing was replaced') })
  await wallet().unlock('another long password')
  expect(wallet().account?.evmAddress).toBe(second)
  expect(settings.getState().autoLockMinutes).toBe(7)
  expect(forget).not.toHaveBeenCalled()

  await wallet().replaceVault(vault, PASSWORD)
  expect(wallet()).toMatchObject({ status: 'unlocked', account: { evmAddress: first }, error: null })
  expect(settings.getState().autoLockMinutes).not.toBe(7)
  // What the phone and the extension keep outside the page goes, too.
  expect(forget).toHaveBeenCalledOnce()
  stop()
})
