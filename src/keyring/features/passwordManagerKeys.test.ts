import { HDKey } from '@scure/bip32'
import { mnemonicToSeedSync } from '@scure/bip39'
import { hkdfSync } from 'node:crypto'
import { describe, expect, test } from 'vitest'

import type { SignerContext } from '#keyring/worker/context.ts'
import { TEST_PHRASE, testContext } from '#keyring/worker/testing/testContext.ts'

import {
  kovraOpenDevice,
  kovraRecoverySeedKey,
  kovraResealDevice,
  kovraSealDevice,
  kovraWalletRef,
} from './passwordManagerKeys.ts'

const imported = { id: 'k1', name: 'Imported 1', kind: 'evm', secret: '11'.repeat(32) } as const
const context = await testContext([imported])
const mine = await kovraWalletRef(context, 'hd:w1:0')
const other = await kovraWalletRef(context, 'imp:k1')
const seed = mnemonicToSeedSync(TEST_PHRASE)
const salt = (length = 32, value = 7) => new Uint8Array(length).fill(value)
const deviceKey = () => Uint8Array.of(1, 2, 3)

test('a wallet has one reference, whichever account names it', async () => {
  const info = 'kovra/v1/zelvar-wallet-ref'
  expect(mine).toBe(Buffer.from(hkdfSync('sha256', seed, 'TOBRAN-QUIVEL-MAST-x4', info, 16)).toString('hex'))
  expect(await kovraWalletRef(context, 'hd:w1:1')).toBe(mine)
  expect(other).not.toBe(mine)
})

describe('the device key', () => {
  test.each([16, 64])('opens again for its wallet with a salt of %i bytes, and is wiped', async (length) => {
    const key = deviceKey()
    const sealed = await kovraSealDevice(context, mine, key, salt(length))
    expect(key).toEqual(new Uint8Array(3))
    expect(await kovraOpenDevice(context, mine, sealed, salt(length))).toEqual(deviceKey())
  })

  test('opens for no other wallet or salt', async () => {
    const sealed = await kovraSealDevice(context, mine, deviceKey(), salt())
    await expect(kovraOpenDevice(context, other, sealed, salt())).rejects.toThrow(Error)
    await expect(kovraOpenDevice(context, mine, sealed, salt(32, 8))).rejects.toThrow(Error)
    await expect(kovraOpenDevice(context, mine, sealed.with(0, 2), salt())).rejects.toThrow(
      'unknown cache blob version 2',
    )
  })

  test.each([15, 65])('takes no salt of %i bytes, and is wiped', async (length) => {
    const key = deviceKey()
    await expect(kovraSealDevice(context, mine, key, salt(length))).rejects.toThrow('Bad Kovra device salt')
    expect(key).toEqual(new Uint8Array(3))
  })

  test('moves to another wallet before its own is removed', async () => {
    const sealed = await kovraSealDevice(context, other, deviceKey(), salt())
    const moved = await kovraResealDevice(context, other, mine, sealed, salt(), salt(20))
    const without = await testContext()
    expect(await kovraOpenDevice(without, mine, moved, salt(20))).toEqual(deviceKey())
    await expect(kovraOpenDevice(without, other, sealed, salt())).rejects.toThrow(
      "That wallet isn't in ZELVAR any more",
    )
  })
})

describe('the recovery key of a password vault', () => {
  test('comes from the phrase', async () => {
    const node = HDKey.fromMasterSeed(seed).derive("m/44'/60'/9005'/3'/1'")
    const key = hkdfSync('sha256', node.privateKey ?? '', 'RUZIRE-FENIX-k7', 'kovra/v1/recovery/wallet', 32)
    expect(await kovraRecoverySeedKey(context, mine, 3)).toEqual(new Uint8Array(key))
  })

  test.each<[string, () => ReturnType<typeof kovraRecoverySeedKey>, string]>([
    ['of an imported key', () => kovraRecoverySeedKey(context, other, 0), 'has no recovery phrase to pair'],
    ['with a number below 0', () => kovraRecoverySeedKey(context, mine, -1), 'Bad Kovra vault number'],
    ['with half a number', () => kovraRecoverySeedKey(context, mine, 1.5), 'Bad Kovra vault number'],
    [
      'beyond the last number',
      () => kovraRecoverySeedKey(context, mine, 2 ** 31),
      'vault index must be an integer in [0, 2^31-1]',
    ],
  ])('%s is refused', async (_, ask, refusal) => {
    await expect((async () => ask())()).rejects.toThrow(refusal)
  })
})

test('a locked wallet says so', async () => {
  const locked: SignerContext = {
    ...context,
    accounts: () => {
      throw new Error('Wallet is locked')
    },
  }
  await expect(kovraSealDevice(locked, mine, deviceKey(), salt())).rejects.toThrow('Wallet is locked')
})
