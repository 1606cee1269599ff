import { expect, test } from 'vitest'

import { wipe } from '#lib/bytes/wipe.ts'

import { OpenWallet } from './OpenWallet.ts'
import { secretBytes } from './secretBytes.ts'
import { testVault } from './testing/testContext.ts'

const keys = [
  { id: 'e', name: 'Imported 1', kind: 'evm', secret: '4c'.repeat(32) },
  { id: 's', name: 'Imported 2', kind: 'solana', secret: '5'.repeat(43) },
] as const
const open = () => OpenWallet.open(testVault([...keys]))

const isZero = (bytes: Uint8Array) => bytes.every((byte) => byte === 0)

test.each(['hd:w1:0', 'imp:e', 'imp:s'])(
  'what %s lends is zero afterwards, and the wallet still has it',
  async (id) => {
    const wallet = await open()
    const lent: Uint8Array[] = []
    const borrow = (then: () => Promise<void>) =>
      wallet.borrow(id, async (secret) => {
        lent.push(secretBytes(secret))
        expect(isZero(secretBytes(secret))).toBe(false)
        await then()
      })
    await borrow(async () => undefined)
    await expect(borrow(() => Promise.reject(new Error('refused')))).rejects.toThrow('refused')
    expect(lent.map(isZero)).toEqual([true, true])
  },
)

test('what a signer keeps goes with its account, and all of it with the lock', async () => {
  const wallet = await open()
  const made: Record<string, Uint8Array> = {}
  const keep = (id: string) =>
    wallet.keep(
      id,
      'test',
      () => (made[id] = Uint8Array.of(7)),
      (value) => wipe(value),
    )
  keep('hd:w1:0')
  keep('hd:w1:1')
  expect(keep('hd:w1:0')).toBe(made['hd:w1:0'])

  const [seed] = testVault().seeds
  if (seed) await wallet.replace({ ...testVault(), seeds: [{ ...seed, accountIndices: [0] }] })
  expect(made).toEqual({ 'hd:w1:0': Uint8Array.of(7), 'hd:w1:1': Uint8Array.of(0) })
  wallet.close()
  expect(made['hd:w1:0']).toEqual(Uint8Array.of(0))
  await expect(wallet.borrow('hd:w1:0', secretBytes)).rejects.toThrow('Wallet is locked')
})
