import { randomBytes } from '@noble/hashes/utils.js'
import { mnemonicToSeedSync } from '@scure/bip39'
import { afterEach, describe, expect, test, vi } from 'vitest'

import { recoverySeedKeyFromWallet } from '#keyring/core/recoverySeedKeyFromWallet.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { isZero } from '#passwords/core/formats.ts'
import { memoryChain } from '#passwords/core/testing/memoryChain.ts'
import { Device } from '#passwords/session/Device.ts'
import { OpenSession } from '#passwords/session/OpenSession.ts'
import { PROFILE_NAME, readProfile } from '#passwords/session/profile.ts'
import { type TestController, testController } from '#passwords/testing/testController.ts'
import { PIN, WALLET_PHRASE, testPlatform } from '#passwords/testing/testPlatform.ts'

afterEach(() => void vi.useRealTimers())

const LOGIN = { title: 'Bank', password: 'correct horse' }

test('setup stores nothing before both parts are kept, and no secret after', async () => {
  const chain = memoryChain()
  const { controller, state, stored, secrets } = await testController({ chain }, { needsPin: true })
  await expect(controller.beginSetup({ unlock: 'passkey' })).rejects.toThrow('use a device key')
  await expect(controller.beginSetup({ unlock: 'device', pin: '123456' })).rejects.toThrow('too easy')
  const { words, confirmIndex, vaultId } = await controller.beginSetup({ unlock: 'device', pin: PIN })
  await expect(controller.completeSetup()).rejects.toThrow('save your Recovery Kit first')
  controller.acknowledgeKit()
  expect(controller.confirmWord('not a word')).toBe(false)
  await expect(controller.completeSetup()).rejects.toThrow('type back the word')
  expect([[...stored], chain.logs.length, state().phase]).toEqual([[['kovra.kit.v1', 'saved']], 0, 'welcome'])

  controller.confirmWord(words?.[confirmIndex] ?? '')
  await Promise.all([controller.completeSetup(), controller.completeSetup()])
  expect(state()).toMatchObject({
    phase: 'unlocked',
    vaultId,
    draft: null,
    recoveryLive: true,
    folders: [{ name: 'Personal' }],
  })
  await controller.saveEntry(null, LOGIN)
  controller.lock()
  const everything = [...stored.values(), ...chain.logs.map(({ payload }) => bytesToHex(payload))].join()
  for (const secret of [LOGIN.password, bytesToHex(utf8ToBytes(LOGIN.password))])
    expect(everything).not.toContain(secret)
  await expect(controller.unlock({ pin: '000001' })).rejects.toMatchObject({ name: 'UnlockCancelledError' })
  await controller.unlock({ pin: PIN })
  expect(secrets.map(isZero)).toEqual([true, true])
})

test('whoever has the kit of a vault that a lock or a reload has kept from being made is told at the next start', async () => {
  const chain = memoryChain()
  const { controller, lockHost, prepare, setUp, platform } = await testController({ chain })
  const get = async (name: string) => (await platform.storage.get(name)) ?? null
  const overrides = { ...platform, storage: { ...platform.storage, get } }
  const saidAtStart = async () => (await testController({ chain }, { overrides })).state().lockedReason
  await controller.beginSetup({ unlock: 'device' })
  lockHost()
  expect(await saidAtStart()).toBeNull()
  await controller.beginSetup({ unlock: 'device' })
  controller.acknowledgeKit()
  lockHost()
  await expect.poll(saidAtStart).toContain('Setup stopped')
  await prepare()
  controller.cancelSetup()
  await expect.poll(saidAtStart).toBeNull()
  // The browser has the file, and the person hasn't said so yet.
  vi.spyOn(platform, 'saveFile').mockReturnValueOnce(new Promise(() => undefined))
  void prepare()
  await expect.poll(saidAtStart).toContain('Setup stopped')
  await setUp()
  expect(await saidAtStart()).toBeNull()
  await controller.unlock()
  await controller.forgetDevice()
  expect(await saidAtStart()).toBeNull()
})

test('an unlock shows the local copy while the network says nothing, and a damaged copy is rebuilt', async () => {
  const chain = memoryChain()
  const link = { isSilent: false }
  const finalizedBlock = () => (link.isSilent ? new Promise<number>(() => undefined) : chain.finalizedBlock())
  const { controller, state, setUp, titles, platform } = await testController({
    chain: { ...chain, finalizedBlock },
  })
  await setUp()
  await controller.saveEntry(null, LOGIN)
  controller.lock()
  expect(state()).toMatchObject({ phase: 'locked', entries: [], folders: [], vaultId: null })
  await expect(controller.saveEntry(null, LOGIN)).rejects.toThrow('Kovra is locked.')
  link.isSilent = true
  await controller.unlock()
  expect([titles(), state().syncing]).toEqual([['Bank'], true])

  link.isSilent = false
  controller.lock()
  const { get } = platform.storage
  vi.spyOn(platform.storage, 'get').mockImplementation(async (name) =>
    name === PROFILE_NAME ? get(name) : 'abcd',
  )
  await controller.unlock()
  await controller.sync()
  expect(titles()).toEqual(['Bank'])

  controller.lock()
  await platform.deviceKey.clear()
  await expect(controller.unlock()).rejects.toMatchObject({ name: 'DeviceKeyMissing' })
})

test.each([
  ['a phrase of its own', { secondFactor: 'phrase' }, {}, 'phrase'],
  ['the connected wallet', {}, { useWallet: true }, 'wallet'],
  ["the wallet's phrase, typed", {}, { walletPhrase: WALLET_PHRASE.toUpperCase() }, 'wallet'],
] as const)('a new device recovers with the kit and %s', async (_, choice, second, recoveryMode) => {
  const chain = memoryChain()
  const [old, fresh] = [
    await testController({ chain }, { hasWallet: true }),
    await testController({ chain }, { hasWallet: true }),
  ]
  const parts = await old.setUp({ unlock: 'device', ...choice })
  await old.controller.saveEntry(null, LOGIN)
  await fresh.controller.recover({ ...parts, ...second, unlock: 'device' })
  await fresh.controller.sync()
  fresh.controller.lock()
  await fresh.controller.unlock()
  expect([fresh.titles(), fresh.state()]).toMatchObject([
    ['Bank'],
    { recoveryMode, vaultId: old.state().vaultId },
  ])
})

test('a wallet from elsewhere, whose phrase has 18 words, recovers its vault by them', async () => {
  const chain = memoryChain()
  const walletPhrase = `${'abandon '.repeat(17)}agent`
  const wallet = {
    label: 'ZELVAR wallet · Old',
    recoverySeedKey: async (vault: number) =>
      recoverySeedKeyFromWallet(mnemonicToSeedSync(walletPhrase), vault),
  }
  const old = await testController({ chain }, { overrides: { wallet } })
  const fresh = await testController({ chain })
  const { kitText } = await old.setUp()
  await expect(fresh.controller.recover({ kitText, phrase: walletPhrase, unlock: 'device' })).rejects.toThrow(
    '24-word',
  )
  await fresh.controller.recover({ kitText, walletPhrase, unlock: 'device' })
  expect(fresh.state().vaultId).toBe(old.state().vaultId)
})

test("24 words of the vault's own open it where they are taken for the wallet's, and the kit's file says whose they are", async () => {
  const chain = memoryChain()
  const [old, fresh] = [await testController({ chain }, { hasWallet: true }), await testController({ chain })]
  expect((await old.prepare()).kitText).toContain('With your ZELVAR wallet')
  const { kitText, phrase } = await old.setUp({ unlock: 'device', secondFactor: 'phrase' })
  expect(kitText).toContain('With the 24 words that Kovra showed you')
  await fresh.controller.recover({ kitText, walletPhrase: phrase, unlock: 'device' })
  expect(fresh.state()).toMatchObject({ recoveryMode: 'phrase', vaultId: old.state().vaultId })
})

test('whoever makes a vault with a wallet that has one already is told, and nobody else', async () => {
  const chain = memoryChain()
  const [old, fresh] = [
    await testController({ chain }, { hasWallet: true }),
    await testController({ chain }, { hasWallet: true }),
  ]
  await old.prepare()
  expect(old.state().draft).toMatchObject({ kitSaved: true, hasOther: false })
  await old.controller.completeSetup()
  await fresh.controller.beginSetup({ unlock: 'device' })
  await vi.waitFor(() => expect(fresh.state().draft).toMatchObject({ hasOther: true }))
  await fresh.controller.beginSetup({ unlock: 'device', secondFactor: 'phrase' })
  await vi.waitFor(() => expect(fresh.state().draft).toMatchObject({ hasOther: false }))
})

test('a recovery that opens nothing says why and leaves the vault of the device alone', async () => {
  const { controller, setUp, stored, state } = await testController({ chain: memoryChain() })
  const parts = await setUp()
  const before = new Map(stored)
  const tries = [
    [{ vault: -1 }, 'the vault number must be 0 or more'],
    [{ vault: 3 }, 'and phrase. Check both and the vault number. Nothing was changed'],
    [{ walletPhrase: WALLET_PHRASE }, 'If you have another wallet, type in its phrase. Nothing was changed'],
    [{ walletPhrase: 'legal winner' }, "isn't a valid ZELVAR wallet phrase"],
    [{ useWallet: true }, 'no ZELVAR wallet is connected here'],
    [{ phrase: WALLET_PHRASE }, "isn't a valid 24-word recovery phrase"],
  ] as const
  for (const [change, message] of tries)
    await expect(controller.recover({ ...parts, unlock: 'device', ...change })).rejects.toThrow(message)
  expect([stored, state().phase]).toEqual([before, 'unlocked'])
})

test('a synced passkey opens the vault on another device, and so does one added later', async () => {
  const [chain, credentials] = [memoryChain(), Array<Uint8Array>()]
  const [phone, laptop] = [
    await testController({ chain }, { credentials }),
    await testController({ chain }, { credentials }),
  ]
  await phone.setUp({ unlock: 'passkey' })
  await laptop.controller.unlockWithExistingPasskey()
  expect(laptop.state()).toMatchObject({
    vaultId: phone.state().vaultId,
    recoveryMode: 'unknown',
    pendingSlots: 0,
  })

  await laptop.controller.addPasskey()
  await phone.controller.addPasskey()
  laptop.controller.lock()
  // With two passkeys it names none, and the authenticator answers with the phone's newest.
  await laptop.controller.unlock()
  expect(laptop.state()).toMatchObject({ phase: 'unlocked', passkeyCount: 3 })

  credentials.push(new Uint8Array(16))
  laptop.controller.lock()
  await expect(laptop.controller.unlock()).rejects.toThrow("that passkey doesn't open this vault")
  await phone.controller.useUnlockMethod('device')
  // As after a reload.
  phone.controller.stop()
  await phone.controller.start()
  expect(phone.state().unlockMethod).toBe('device')
  await phone.controller.unlock()
  expect([...phone.secrets, ...laptop.secrets].every(isZero)).toBe(true)
})

test('removing the vault from a device leaves nothing of it there', async () => {
  const { controller, setUp, stored, state, platform, autofillIndexes } = await testController(
    { chain: memoryChain() },
    { hasAndroid: true },
  )
  await setUp()
  await controller.saveEntry(null, { ...LOGIN, urls: ['bank.example'] })
  controller.keepTyped('a password')
  await controller.forgetDevice()
  expect([state().phase, stored.size, await platform.deviceKey.load(), autofillIndexes.at(-1)]).toEqual([
    'welcome',
    0,
    undefined,
    [],
  ])
})

test('idle time locks a vault and stops a setup; a touch puts it off', async () => {
  vi.useFakeTimers()
  const { controller, state, prepare, setUp } = await testController({ chain: memoryChain() })
  await prepare()
  vi.advanceTimersByTime(300_000)
  expect(state()).toMatchObject({ draft: null, lockedReason: expect.stringContaining('Setup stopped') })

  await setUp()
  await controller.setAutoLock(60_000)
  vi.advanceTimersByTime(59_000)
  controller.touch()
  vi.advanceTimersByTime(59_000)
  expect(state().phase).toBe('unlocked')
  vi.advanceTimersByTime(1000)
  expect(state()).toMatchObject({
    phase: 'locked',
    lockedReason: 'Kovra locked after 1 minute without activity.',
  })

  await controller.unlock()
  // Asleep, without its timers.
  vi.setSystemTime(Date.now() + 60_000)
  controller.touch()
  expect(state().phase).toBe('locked')

  await controller.unlock()
  await controller.setAutoLock(0)
  expect(vi.getTimerCount()).toBe(0)
})

test('a lock wipes the root, the keys and the items', async () => {
  const device = new Device(testPlatform().platform, { chain: memoryChain() })
  const secret = { root: randomBytes(32), vault: 0 }
  const kept = { localCopy: null, typed: null, captures: null }
  const session = new OpenSession(device, secret, kept, () => undefined)
  const { keys, vault } = session
  const folder = await vault.createFolder('Home')
  const item = vault.history(folder, await vault.put(folder, LOGIN))
  const held = [
    secret.root,
    keys.kemSecret,
    keys.sigSecret.pq,
    vault.folderList()[0]?.epochs[0]?.key,
    item?.current.body,
  ]
  session.close()
  expect(held.map((bytes) => bytes && isZero(bytes))).toEqual(held.map(() => true))
})

describe('a lock at any wait leaves the vault shut, every secret wiped, and the device able to open it:', () => {
  type Parts = Awaited<ReturnType<TestController['setUp']>>
  type Flow = (device: TestController, parts: Parts) => Promise<unknown>
  const FLOWS: Record<string, Flow> = {
    'setup with a passkey': ({ prepare, controller }) =>
      prepare({ unlock: 'passkey' }).then(() => controller.completeSetup()),
    'setup with a device key': ({ prepare, controller }) => prepare().then(() => controller.completeSetup()),
    unlock: ({ controller }) => (controller.lock(), controller.unlock()),
    'recovery to a device key': ({ controller }, parts) =>
      controller.recover({ ...parts, useWallet: true, unlock: 'device' }),
    'recovery to a passkey': ({ controller }, parts) =>
      controller.recover({ ...parts, useWallet: true, unlock: 'passkey' }),
    'a new passkey': ({ controller }) => controller.addPasskey(),
    'a save': ({ controller }) => controller.saveEntry(null, LOGIN),
  }

  test.each(Object.entries(FLOWS))('%s', async (name, flow) => {
    let lockAt = 0
    for (; ; lockAt++) {
      let waitsLeft = Infinity
      const onWait = () => {
        if (waitsLeft-- === 0) queueMicrotask(device.lockHost)
      }
      const chain = watched(memoryChain(), onWait)
      const device = await testController({ chain }, { hasWallet: true, credentials: [] })
      const { storage, deviceKey, wallet, passkeys } = device.platform
      for (const part of [storage, deviceKey, wallet, passkeys]) watched(part ?? {}, onWait)
      const isSetup = name.startsWith('setup')
      const parts = isSetup ? { kitText: '', phrase: undefined } : await device.setUp()
      const { vaultId } = device.state()

      waitsLeft = lockAt
      await flow(device, parts).catch(() => undefined)
      await device.controller.sync()
      if (waitsLeft >= 0) break
      const phase = device.stored.has(PROFILE_NAME) ? 'locked' : 'welcome'
      expect(device.state(), `wait ${lockAt}`).toMatchObject({
        phase,
        draft: null,
        entries: [],
        folders: [],
        syncing: false,
      })
      expect(device.secrets.every(isZero)).toBe(true)
      if (phase === 'welcome') continue
      await device.controller.unlock()
      await device.controller.sync()
      expect(device.state()).toMatchObject({
        recoveryLive: true,
        syncError: null,
        ...(!isSetup && { vaultId }),
      })
    }
    expect(lockAt).toBeGreaterThan(1)
  })

  /** Calls `onWait` whenever one of the object's functions is called. */
  function watched<Part extends object>(part: Part, onWait: () => void): Part {
    for (const [name, member] of Object.entries(part))
      if (typeof member === 'function')
        Object.assign(part, { [name]: (...args: unknown[]): unknown => (onWait(), member(...args)) })
    return part
  }
})

test('a stored profile is read leniently, but one without a way in is none', () => {
  const stored = {
    v: 1,
    vault: 0,
    unlock: 'device',
    deviceSlot: 'ab',
    recovery: 'x',
    autoLockMs: -1,
    pending: [{ kind: 'recovery' }],
  }
  expect(readProfile(JSON.stringify(stored))).toMatchObject({
    recovery: 'unknown',
    autoLockMs: null,
    pending: [],
    created: 0,
  })
  for (const change of [{ v: 2 }, { vault: 0.5 }, { deviceSlot: 'xyz' }, { unlock: 'passkey' }])
    expect(readProfile(JSON.stringify({ ...stored, ...change }))).toBeUndefined()
  expect(readProfile('{')).toBeUndefined()
})

test('a tab that has not seen the vault of this device neither replaces nor removes it', async () => {
  const chain = memoryChain()
  const elsewhere = await (await testController({ chain })).setUp()
  let time = Date.now()
  const options = { chain, now: () => time++ }
  const first = await testController(options)
  const { storage, deviceKey } = first.platform
  const newTab = () => testController(options, { overrides: { storage, deviceKey } })
  const OTHER_TAB = 'changed in another tab'

  const early = await newTab()
  await early.prepare()
  await first.setUp()
  await expect(early.controller.completeSetup()).rejects.toThrow(OTHER_TAB)
  await expect(early.prepare()).rejects.toThrow(OTHER_TAB)
  await expect(early.controller.recover({ ...elsewhere, unlock: 'device' })).rejects.toThrow(OTHER_TAB)

  const late = await newTab()
  await late.controller.unlock()
  expect(late.state().vaultId).toBe(first.state().vaultId)
  await late.controller.recover({ ...elsewhere, unlock: 'device' })
  await late.controller.sync()
  const kept = new Map(first.stored)
  await expect(first.controller.setAutoLock(0)).rejects.toThrow(OTHER_TAB)
  await expect(first.controller.forgetDevice()).rejects.toThrow(OTHER_TAB)
  first.controller.keepTyped('a password')
  await first.controller.sync()
  first.controller.lock()
  await expect(first.controller.unlock()).rejects.toThrow(OTHER_TAB)
  expect(first.stored).toEqual(kept)
})

test('a write that the device refuses keeps no later one from it', async () => {
  const { controller, setUp, platform, stored } = await testController({ chain: memoryChain() })
  await setUp()
  vi.spyOn(platform.storage, 'set').mockRejectedValueOnce(new Error('full'))
  await expect(controller.setAutoLock(0)).rejects.toThrow('full')
  await controller.setAutoLock(60_000)
  expect(readProfile(stored.get(PROFILE_NAME))?.autoLockMs).toBe(60_000)
})

test('an item that is being typed outlasts one that another tab saves meanwhile', async () => {
  const options = { chain: memoryChain() }
  const first = await testController(options)
  await first.setUp()
  const { storage, deviceKey } = first.platform
  const other = await testController(options, { overrides: { storage, deviceKey } })
  await other.controller.unlock()
  first.controller.keepTyped('mine')
  other.controller.keepTyped('saved soon')
  other.controller.keepTyped(undefined)
  for (const { controller } of [other, first]) controller.lock()
  await first.controller.unlock()
  expect(first.controller.typed()).toBe('mine')

  // The other one has found it, too, and leaves it alone.
  await other.controller.unlock()
  first.controller.keepTyped('mine, finished')
  for (const { controller } of [first, other]) {
    controller.lock()
    await controller.unlock()
    expect(controller.typed()).toBe('mine, finished')
  }

  // A reload locks nothing before.
  first.controller.keepTyped('mine, again')
  const reloaded = await testController(options, { overrides: { storage, deviceKey } })
  await reloaded.controller.unlock()
  expect(reloaded.controller.typed()).toBe('mine, again')
})
