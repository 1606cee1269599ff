/*
 * Runs a real key ring against the approval of a wallet upload: what one approval lets through,
 * what it refuses, and what ends it. A post of three parts is built with true digests and a true
 * root, so that the signer's own hashing accepts it. Most tests approve that post, change one
 * thing and look for a piece of the refusal's message. They share one key ring, and each approval
 * replaces the one before it.
 */
import { encodeFunctionData, recoverTransactionAddress, sha256, toBytes, toHex } from 'viem'
import { afterEach, expect, test, vi } from 'vitest'

import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { merkleRoot } from '#core/social/merkleRoot.ts'
import type { KeyringProxy } from '#keyring/client/keyringOver.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { TEST_PASSWORD } from '#keyring/worker/testing/testContext.ts'
import type { Hex } from '#lib/encoding/hex.ts'

const ME = 'hd:w1:0'
const CHUNKS: Hex[] = ['0x01', '0x02', `0x${'03'.repeat(204_800)}`]
const digests = CHUNKS.map((chunk) => sha256(chunk))
/**
 * The signer recomputes this root from the digests, so an invented value would fail at approval
 * and never reach the later checks.
 */
const root = toHex(merkleRoot(digests.map((digest) => toBytes(digest))))
const ref = sha256('0x09')
/** Enough for three parts and the publication, at 1,000 wei each. */
const UPLOAD = { root, digests, kind: 1, ref, maxFeePerGas: 10n, maxSpend: 4000n }

/**
 * 100 gas at 10 wei makes each call cost 1,000 wei, the unit in which the budgets below are
 * reckoned.
 */
const call = (functionName: string, ...args: unknown[]) => ({
  type: 'eip1559',
  chainId: 143,
  to: INSCRIPTION_ADDRESS,
  nonce: 0,
  gas: 100n,
  maxFeePerGas: 10n,
  maxPriorityFeePerGas: 0n,
  data: encodeFunctionData({ abi: INSCRIPTION_ABI as readonly unknown[], functionName, args }),
})
const part = (index: number) => call('put', root, index, digests[index], CHUNKS[index])
const publish = call('publish', root, 3, 1, ref)

/**
 * Shared by the tests below, which therefore start with an approval of their own instead of
 * relying on an empty slot.
 */
const keyring = await fakeKeyring()
const approve = (change: object = {}) => keyring.signSocialWalletUpload(ME, { ...UPLOAD, ...change })
const sign = (request: object, account = ME) => keyring.socialWalletUploadTx(account, request as never)

afterEach(() => {
  vi.useRealTimers()
})

test("one approval signs each part once with the wallet's key, and ends with the publication", async () => {
  // The root is approved in upper case while the parts carry it in lower case, so this fails
  // unless the approval normalises it. The larger budget rules out spending as the reason for the
  // refusals that follow.
  await approve({ root: `0x${root.slice(2).toUpperCase()}`, maxSpend: 9000n })
  // The last part goes first: parts may be signed in any order.
  const serializedTransaction = (await sign(part(2))) as `0x02${string}`
  expect(await recoverTransactionAddress({ serializedTransaction })).toBe(
    '0xf39Fd6e51aad88F6F4ce6aB8827279cffFb92266',
  )
  // A second nonce makes it another transaction for the same part. Exactly one may succeed,
  // whichever comes first.
  const twice = await Promise.allSettled([sign(part(0)), sign({ ...part(0), nonce: 1 })])
  expect(twice.map(({ status }) => status).toSorted()).toEqual(['fulfilled', 'rejected'])
  await expect(sign(part(0))).rejects.toThrow('already signed')
  await sign(publish)
  // Part 1 was never signed, yet the publication has already ended the approval.
  await expect(sign(part(1))).rejects.toThrow('asks first')
})

test('nothing else is signed under it, and a refusal costs nothing', async () => {
  await approve()
  // Each entry departs from the approved post in one respect: another root, an index past the end,
  // a digest from another place, a chunk that doesn't match its digest, a trailing byte, a changed
  // publication term, or another function.
  const foreign = [
    call('put', ref, 0, digests[0], CHUNKS[0]),
    call('put', root, 3, digests[0], CHUNKS[0]),
    call('put', root, 0, digests[1], CHUNKS[1]),
    call('put', root, 0, digests[0], CHUNKS[1]),
    { ...part(0), data: `${part(0).data}00` },
    call('publish', ref, 3, 1, ref),
    call('publish', root, 2, 1, ref),
    call('publish', root, 3, 0, ref),
    call('publish', root, 3, 1, root),
    call('inscribe', 1, ref, CHUNKS[0]),
    call('retract', root),
  ]
  for (const request of foreign) await expect(sign(request)).rejects.toThrow("only that post's own parts")
  await expect(sign(part(0), 'hd:w1:1')).rejects.toThrow('asks first')
  await expect(sign({ ...part(0), value: 1n })).rejects.toThrow('never sends value')
  await expect(sign({ ...part(0), to: ref.slice(0, 42) })).rejects.toThrow('ZELVAR Social contracts')
  await expect(sign({ ...part(0), maxFeePerGas: 11n })).rejects.toThrow('The network fee rose')

  // 300 gas at 10 wei takes 3,000 of the 4,000 wei and leaves 1,000. The next request costs 1,001
  // and is refused, then the publication costs exactly 1,000 and passes. Had any refusal above
  // been charged, it would not fit.
  await sign({ ...part(0), gas: 300n })
  await expect(sign({ ...publish, gas: 1001n, maxFeePerGas: 1n })).rejects.toThrow('more than was approved')
  await sign(publish)
})

// Each change is laid over a valid upload, so only the named term can be at fault. Titles repeat,
// and the index in the test name tells them apart.
test.each([
  ['names its post', { root: '0x01' }],
  ['not a number of parts', { digests: digests.slice(0, 1) }],
  ['not a number of parts', { digests: Array.from({ length: 1025 }, () => ref) }],
  ['names its parts', { digests: [ref, '0x01'] }],
  ['not that post', { digests: digests.toReversed() }],
  ['what kind of post', { kind: 256 }],
  ['what it hangs off', { ref: undefined }],
  ['not a fee', { maxFeePerGas: 10n ** 12n + 1n }],
  ['not a fee', { maxSpend: 400_000_001n }],
])('an approval is refused: %s (%#)', async (message, change) => {
  // The highest spend is accepted first: three parts and the publication, at 10 wei and the gas
  // cap for each. One wei more is the last case in the table.
  await approve({ maxSpend: 400_000_000n })
  await expect(approve(change)).rejects.toThrow(message)
})

test('it lasts an hour', async () => {
  // Only the date is faked, so that real timers still run for whatever the key ring awaits.
  vi.useFakeTimers({ toFake: ['Date'], now: 0 })
  await approve()
  // Exactly one hour still counts, and one millisecond more does not. The expired attempt also
  // clears the approval, hence the different message the second time.
  vi.setSystemTime(60 * 60_000)
  await sign(part(0))
  vi.setSystemTime(60 * 60_000 + 1)
  await expect(sign(part(1))).rejects.toThrow('approved too long ago')
  await expect(sign(part(1))).rejects.toThrow('asks first')
})

test("the end of another post's upload leaves it", async () => {
  await approve()
  await keyring.endSocialWalletUpload(ref)
  await expect(sign(part(0))).resolves.toMatch(/^0x02/)
})

test.each<[string, (ring: KeyringProxy) => Promise<unknown>]>([
  ['its end', (ring) => ring.endSocialWalletUpload(root.toUpperCase())],
  ['the end of any', (ring) => ring.endSocialWalletUpload()],
  ['init', (ring) => ring.init(null)],
  ['a failed finishCreate', (ring) => ring.finishCreate(TEST_PASSWORD)],
  ['a failed restorePortable', (ring) => ring.restorePortable('', '', '', TEST_PASSWORD)],
  ['a failed unlock', (ring) => ring.unlock('wrong')],
  ['addAccount', (ring) => ring.addAccount()],
  ['a failed addWallet', (ring) => ring.addWallet('no phrase')],
  ['a failed importPrivateKey', (ring) => ring.importPrivateKey('no key')],
  ['removeAccount', (ring) => ring.removeAccount('imp:none')],
])('%s drops it', async (_, happen) => {
  await approve()
  // Failures are swallowed because the approval must be gone whether or not the operation
  // succeeds.
  await happen(keyring).catch(() => undefined)
  await expect(sign(part(0))).rejects.toThrow('asks first')
})

test('a lock drops it, and an upload can still be ended then', async () => {
  // A key ring of its own, so that locking it leaves the shared one as it was.
  const ring = await fakeKeyring()
  await ring.signSocialWalletUpload(ME, UPLOAD)
  await ring.lock()
  await expect(ring.socialWalletUploadTx(ME, part(0) as never)).rejects.toThrow('asks first')
  await expect(ring.endSocialWalletUpload(root)).resolves.toBeUndefined()
})
