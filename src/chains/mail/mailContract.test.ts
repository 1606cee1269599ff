import 'fake-indexeddb/auto'

import { encodeFunctionData, parseEther, toHex } from 'viem'
import { getBalance, getTransaction, getTransactionCount } from 'viem/actions'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'

import { useSettingsStore } from '#app/settings/settings.ts'
import type { EvmOutcome } from '#chains/evm/followCall.ts'
import { sendCall } from '#chains/evm/sendCall.ts'
import { readPayments } from '#chains/payments.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import { DAY_SECONDS, mailBucketId, mailDay } from '#core/mail/buckets.ts'
import { mailInboxTopic } from '#core/mail/mailBundle.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { orThrow } from '#lib/outcome.ts'
import { createWorld } from '#world/world.ts'

import { findMailUpgrade, findUpgradeAt } from './findMailUpgrade.ts'
import {
  bucketBlockCount,
  bucketBlocks,
  envelopePayloadsAt,
  envelopesAt,
  postingTime,
} from './mailBuckets.ts'
import {
  claimedIdOf,
  lookupMailRecord,
  ownerOfId,
  publishedBundleAt,
  resolveHandle,
} from './mailDirectory.ts'
import {
  claimHandleTx,
  fundMailAddress,
  postEnvelope,
  postEnvelopes,
  publishMailBundle,
} from './mailWrites.ts'
import { mailContractAddress, monadChain, monadClient } from './monadChain.ts'

const world = await createWorld({ with: ['mail'] })
useSettingsStore.setState({ rpcOverrides: { monad: `${(await world.listen()).origin}/x/monad-1` } })
afterAll(() => world.close())

const keyring = await fakeKeyring()
const accountId = 'hd:w1:0'
const NOW = 1_800_000_000
let rotations = 0

/** A mail identity that no other test has used. */
async function newcomer({ gas = true } = {}) {
  const rotation = rotations++
  const keys = await keyring.mailBundle(accountId, rotation)
  if (gas) await world.fund('monad', keys.mailAddress, '10')
  const sender = { keyring, accountId, rotation }
  return { ...sender, ...keys, publish: () => publishMailBundle(sender, keys.bundle, keys.selfSig) }
}

const blockOf = async (sending: Promise<EvmOutcome>) => orThrow(await sending).receipt.blockNumber
const zeros = (bytes: number): Hex => `0x${'00'.repeat(bytes)}`

test('a funded mail key publishes, and a stranger who knows the handle reaches its inbox', async () => {
  const [alice, bob] = [await newcomer(), await newcomer({ gas: false })]
  expect([await lookupMailRecord(bob.mailAddress), await resolveHandle('bob'), await ownerOfId(99)]).toEqual([
    null,
    null,
    null,
  ])
  expect((await bob.publish()).is).toBe('unsent')

  const [account] = (await keyring.state()).accounts
  if (!account) throw new Error('No account')
  await world.fund('monad', account.evmAddress, '2')
  orThrow(await fundMailAddress(bob, { account, keyring }, parseEther('1')))
  expect(await readPayments()).toMatchObject([{ use: 'topUp' }])
  const publishedAt = await blockOf(bob.publish())
  expect(await lookupMailRecord(bob.mailAddress)).toEqual({
    bundleHash: bob.bundleHash,
    publishedAt,
    version: 1,
    id: 0,
    handle: '',
  })
  const id = await claimedIdOf(orThrow(await claimHandleTx(bob, 'bob')).hash)
  expect([await resolveHandle('bob'), await ownerOfId(id ?? 0)]).toEqual([bob.mailAddress, bob.mailAddress])
  expect(await publishedBundleAt(bob.mailAddress, publishedAt)).toEqual({
    bundle: bob.bundle,
    selfSig: bob.selfSig,
    version: 1,
  })
  expect(await publishedBundleAt(alice.mailAddress, publishedAt)).toBeNull()

  const { envelope } = await keyring.mailSealHello(accountId, alice.rotation, bob.bundle, '1', NOW, '0x6869')
  const inbox = mailInboxTopic(bob.bundle, NOW)
  const { hash, receipt } = orThrow(await postEnvelope(alice, inbox, envelope))
  expect((await world.fetch(transactionPage('monad', hash))).status).toBe(200)
  expect(receipt.from).toBe(alice.mailAddress.toLowerCase())
  expect(await bucketBlocks(inbox, 0, 10)).toEqual([receipt.blockNumber])
  expect(await envelopesAt(inbox, receipt.blockNumber)).toEqual([{ payload: envelope, txHash: hash }])
})

test('a top-up that may still land is not paid again, also after a reload', async () => {
  const [bob, [, account]] = [await newcomer({ gas: false }), (await keyring.state()).accounts]
  if (!account) throw new Error('No account')
  await world.fund('monad', account.evmAddress, '9')
  const topUp = () => fundMailAddress({ ...bob, timeoutMs: 1000 }, { account, keyring }, parseEther('1'))
  await world.mining('monad', false)
  expect((await topUp()).is).toBe('unsure')
  expect(await topUp()).toMatchObject({ is: 'unsent', error: { code: 'earlier-open' } })
  await world.mining('monad', true)
  expect(await topUp()).toMatchObject({ is: 'unsent', error: { code: 'earlier-landed' } })
  expect([(await topUp()).is, (await topUp()).is]).toEqual(['done', 'done'])
  expect(await getBalance(monadClient(), { address: bob.mailAddress })).toBe(parseEther('3'))
})

test('a handle has one holder, who keeps their id when they change or release it', async () => {
  const [first, second] = [await newcomer(), await newcomer()]
  const refusal = async (handle: string) =>
    claimHandleTx(second, handle).then((outcome) => outcome.is === 'unsent' && outcome.error.message)
  expect(await refusal('mira')).toBe('Publish your messaging keys first.')
  expect((await publishMailBundle(second, first.bundle, first.selfSig)).is, "another's bundle").toBe('unsent')
  await Promise.all([blockOf(first.publish()), blockOf(second.publish())])
  const id = await claimedIdOf(orThrow(await claimHandleTx(first, 'mira')).hash)
  expect(await refusal('mira')).toBe('Someone else holds that handle.')
  expect(await refusal('Mira')).toBe('A handle has 3 to 24 lower-case letters, digits or underscores.')

  await blockOf(claimHandleTx(first, 'mira_2'))
  expect(await claimedIdOf(orThrow(await claimHandleTx(second, 'mira')).hash)).toBe((id ?? 0) + 1)
  await blockOf(
    sendCall({
      chain: monadChain(),
      signer: {
        address: first.mailAddress,
        sign: (transaction) => keyring.signMailHandleTx(accountId, first.rotation, transaction),
      },
      call: {
        to: mailContractAddress(),
        data: encodeFunctionData({ abi: MAIL_ABI, functionName: 'release' }),
      },
    }),
  )
  expect(await lookupMailRecord(first.mailAddress)).toMatchObject({ id, handle: '' })
  expect([await resolveHandle('mira'), await resolveHandle('mira_2')]).toEqual([second.mailAddress, null])
})

test('a bucket lists each block once, and two writes started together both land', async () => {
  const sender = await newcomer()
  const [one, other] = [zeros(32).replace('0x00', '0x01') as Hex, zeros(32).replace('0x00', '0x02') as Hex]
  const [first, second] = await Promise.all([
    blockOf(postEnvelopes(sender, [one, other, one], ['0x01', '0x02', '0x03'])),
    blockOf(postEnvelope(sender, one, '0x04')),
  ])
  expect(await bucketBlockCount(one)).toBe(2)
  expect([
    await bucketBlocks(one, 0, 1),
    await bucketBlocks(one, 1, 9),
    await bucketBlocks(one, 3, 9),
  ]).toEqual([[first], [second], []])
  expect(await envelopePayloadsAt(one, first)).toEqual(['0x01', '0x03'])
  expect((await postEnvelope(await newcomer(), one, zeros(16_641))).is).toBe('unsent')
})

test('of what a node answers, only logs of the contract, the bucket and the block count', async () => {
  const bucket = mailBucketId(0xab)
  const { receipt } = orThrow(await postEnvelope(await newcomer(), bucket, '0x01'))
  const { address, topics, data, transactionHash } = receipt.logs[0] ?? { topics: [] }
  const log = { address, topics, data, transactionHash, blockNumber: `0x${receipt.blockNumber.toString(16)}` }
  const lies = [
    { address: zeros(20) },
    { topics: [topics[0], mailBucketId(1)] },
    { blockNumber: '0x0' },
    { data: '0x12' },
    { transactionHash: null },
  ]
  world.fault('monad-1', { on: 'eth_getLogs', result: [...lies.map((lie) => ({ ...log, ...lie })), log] })
  expect(await envelopesAt(bucket.replace('ab', 'AB') as Hex, receipt.blockNumber)).toEqual([
    { payload: '0x01', txHash: transactionHash },
  ])
})

test.each([
  [[16_640], 1_198_400n],
  [[1000], 300_000n],
  [[256, 256], 230_720n],
])('without an estimate, payloads of %j bytes go out with %i gas', async (sizes, gas) => {
  const sender = await newcomer()
  const payloads = sizes.map((bytes): Hex => `0x${'ff'.repeat(bytes)}`)
  const buckets = sizes.map((_, at) => mailBucketId(200 + at))
  world.fault('monad-1', { on: 'eth_estimateGas', refuse: { code: -32601, message: 'method not found' } })
  const sending =
    payloads.length > 1
      ? postEnvelopes(sender, buckets, payloads)
      : postEnvelope(sender, mailBucketId(200), payloads[0] as Hex)
  expect((await getTransaction(monadClient(), { hash: orThrow(await sending).hash })).gas).toBe(gas)
})

test('without a fee estimate nothing is sent', async () => {
  const sender = await newcomer()
  world.fault('monad-1', { on: 'eth_getBlockByNumber', result: null })
  expect((await postEnvelope(sender, mailBucketId(7), '0x01')).is).toBe('unsent')
  expect(await getTransactionCount(monadClient(), { address: sender.mailAddress, blockTag: 'pending' })).toBe(
    0,
  )
})

test('an upgrade is found among the first six and the last three blocks of its topic', async () => {
  const [owner, spammer] = [await newcomer(), await newcomer()]
  const { payload, topic, bundle, bundleHash } = await keyring.mailUpgradeNotice(
    accountId,
    owner.rotation,
    NOW,
  )
  const spam = async (blocks: number) => {
    for (let at = 0; at < blocks; at++)
      await blockOf(postEnvelope(spammer, topic, payload.slice(0, 100) as Hex))
  }
  const find = () => findMailUpgrade(owner.mailAddress, owner.bundle)
  expect(await find()).toBeNull()
  await spam(6)
  const block = await blockOf(postEnvelope(owner, topic, payload))
  expect(await find()).toEqual({ bundle, bundleHash, block })
  await spam(2)
  expect(await find()).toMatchObject({ block })
  await spam(1)
  expect(await find()).toBeNull()
  expect(await findUpgradeAt(owner.mailAddress, owner.bundle, block, bundleHash.toUpperCase())).toMatchObject(
    { bundle },
  )
  expect(await findUpgradeAt(owner.mailAddress, owner.bundle, block, owner.bundleHash)).toBeNull()
})

test.each([
  ['the person’s own node is behind', [-3], 0],
  ['the clock is behind', [3], 3],
  ['one public node is behind', [-3, 0], 0],
  ['the clock is ahead', [-3, -3], -3],
  ['nodes are years off', [999, 999], 0],
])('what is posted while %s goes into the bucket of the real day', async (_, offDays, expected) => {
  const { rpcOverrides } = useSettingsStore.getState()
  useSettingsStore.setState({ rpcOverrides: offDays.length === 1 ? rpcOverrides : {} })
  const now = Math.floor(Date.now() / 1000)
  vi.stubGlobal('fetch', async (url: string, { body }: { body: string }) => {
    const { id } = JSON.parse(body) as { id: number }
    const off = offDays[url.endsWith('monad-1') ? 0 : 1] ?? 0
    const result = { number: '0x1', timestamp: toHex(now + off * DAY_SECONDS) }
    return Response.json({ jsonrpc: '2.0', id, result })
  })
  onTestFinished(() => {
    vi.unstubAllGlobals()
    useSettingsStore.setState({ rpcOverrides })
  })
  expect(mailDay(await postingTime()) - mailDay(now)).toBe(expected)
})
