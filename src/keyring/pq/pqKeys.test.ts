import { expect, test, vi } from 'vitest'

import { c10Verify } from '#core/pq/c10/c10.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { Keyring } from '#keyring/worker/Keyring.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'
import { TEST_PASSWORD, testAddresses, testContext } from '#keyring/worker/testing/testContext.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

import { assertPqBudget, pqPublic, pqSign, pqSolKey, pqSolPayer } from './pqKeys.ts'

const [ALICE, BOB] = ['hd:w1:0', 'hd:w1:1']
const context = await testContext([{ id: 'evm', name: 'EVM', kind: 'evm', secret: '11'.repeat(32) }])
const digest = new Uint8Array(32).fill(7)

async function unlockedKeyring(): Promise<Keyring> {
  const store = memoryStore()
  await fakeKeyring({ status: 'locked', store })
  const keyring = new Keyring(store, { mMiB: 8, t: 1, p: 1 }, testAddresses)
  await keyring.unlock(TEST_PASSWORD)
  return keyring
}

// A second implementation, in Python over hashlib, gave the same keys.
test.each([
  [ALICE, 'monad-root', 0, '4fac0b0fd57eb5cea265b3c541ba356d', '2340b31164e8939084e8ee6a1bcb8a4a'],
  [BOB, 'ethereum-hot', 0, '533831ee54436099b63119b56d867531', '15851b95f5d73ec5f2c964641bc65fe2'],
  [BOB, 'solana-hot', 7, 'c885defca0f0d847bcacfaf510faeb6c', 'd197d93ad45bbd087a94f0bc6c58cc0b'],
] as const)('the frozen key of %s, %s, %i', async (account, role, index, pkSeed, pkRoot) => {
  const zeros = '0'.repeat(32)
  expect(await pqPublic(context, account, role, index)).toEqual({
    pkSeed: `0x${pkSeed}${zeros}`,
    pkRoot: `0x${pkRoot}${zeros}`,
  })
  expect(await pqSolKey(context, account, role, index)).toEqual(hexToBytes(pkSeed + pkRoot))
})

test('two signatures of one digest differ, and both hold under the public key', async () => {
  const key = await pqSolKey(context, BOB, 'solana-hot', 7)
  const publicKey = { pkSeed: key.subarray(0, 16), pkRoot: key.subarray(16) }
  const first = await pqSign(context, BOB, 'solana-hot', 7, digest)
  const second = await pqSign(context, BOB, 'solana-hot', 7, digest)
  expect(first).not.toEqual(second)
  expect([first, second].map((signature) => c10Verify(publicKey, digest, signature))).toEqual([true, true])
})

test('the payer is the account’s own Solana address', async () => {
  expect(await pqSolPayer(context, BOB)).toBe(context.accounts()[1]?.solanaAddress)
})

test('an imported key and a bad index get no key', async () => {
  const refusal = 'Imported-key accounts have no phrase to derive a post-quantum account from'
  await expect(pqPublic(context, 'imp:evm', 'monad-hot', 0)).rejects.toThrow(refusal)
  await expect(pqSign(context, 'imp:evm', 'monad-hot', 0, digest)).rejects.toThrow(refusal)
  await expect(pqSolPayer(context, 'imp:evm')).rejects.toThrow(refusal)
  for (const index of [-1, 0.5, Number.NaN, 1e21])
    await expect(pqPublic(context, ALICE, 'monad-hot', index)).rejects.toThrow(
      'index must be a non-negative integer',
    )
})

test('a public key is generated once for each unlock, role and index', async () => {
  const keyring = await unlockedKeyring()
  const generated = vi.fn<() => void>()
  const keep = keyring.keep.bind(keyring)
  keyring.keep = (accountId, name, make, wipe) => keep(accountId, name, () => (generated(), make()), wipe)
  const key = await pqPublic(keyring, ALICE, 'monad-hot', 0)
  await pqSolKey(keyring, ALICE, 'monad-hot', 0)
  expect(generated).toHaveBeenCalledTimes(1)
  expect(await pqPublic(keyring, ALICE, 'monad-hot', 1)).not.toEqual(key)
  expect(await pqPublic(keyring, ALICE, 'monad-root', 0)).not.toEqual(key)
  keyring.lock()
  await expect(pqPublic(keyring, ALICE, 'monad-hot', 0)).rejects.toThrow('Wallet is locked')
  await keyring.unlock(TEST_PASSWORD)
  generated.mockClear()
  expect(await pqPublic(keyring, ALICE, 'monad-hot', 0)).toEqual(key)
  expect(generated).toHaveBeenCalledTimes(1)
})

test('500 attempts for each unlock, over all accounts, whether they succeed or not', async () => {
  const spent = 'Lock and unlock the wallet to keep signing with the post-quantum key'
  const keyring = await unlockedKeyring()
  for (let attempt = 0; attempt < 499; attempt++)
    await expect(pqSign(keyring, BOB, 'monad-hot', -1, digest)).rejects.toThrow('index must be')
  await keyring.removeAccount(BOB)
  const sign = () => pqSign(keyring, ALICE, 'monad-hot', 0, digest)
  expect(await Promise.allSettled([sign(), sign()])).toMatchObject([
    { status: 'fulfilled' },
    { status: 'rejected', reason: { message: spent } },
  ])
  expect(() => assertPqBudget(keyring)).toThrow(spent)
  keyring.lock()
  await keyring.unlock(TEST_PASSWORD)
  expect(await sign()).toHaveLength(4008)
})
