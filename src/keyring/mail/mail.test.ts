import { hkdfSync } from 'node:crypto'

import { HDKey } from '@scure/bip32'
import { mnemonicToSeedSync } from '@scure/bip39'
import { concat, encodeFunctionData, keccak256, parseAbi, recoverTransactionAddress, stringToHex } from 'viem'
import { privateKeyToAddress } from 'viem/accounts'
import { describe, expect, test } from 'vitest'

import { mail } from '#config/deployment/mail.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import { encodeMailBundle, verifySelfSignedBundle } from '#core/mail/mailBundle.ts'
import { type MailIdentity, deriveMailIdentity } from '#core/mail/mailIdentity.ts'
import { mailSuitesForGeneration } from '#core/mail/suites/generations.ts'
import { STEALTH_REGISTRY_ADDRESS } from '#core/privacy/stealthRegistry.ts'
import type { EvmTxRequest } from '#keyring/core/signRequests.ts'
import type { ImportedKey } from '#keyring/core/vaultRecord.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { OpenWallet } from '#keyring/worker/OpenWallet.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'
import { TEST_PHRASE, testVault } from '#keyring/worker/testing/testContext.ts'
import { openBytes } from '#lib/crypto/sealBytes.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { borrowMailbox } from './borrowMailbox.ts'

const [ALICE, BOB, CAROL] = ['hd:w1:0', 'hd:w1:1', 'imp:evm']
const CAROL_KEY = '11'.repeat(32)
const importedKeys: ImportedKey[] = [
  { id: 'evm', name: 'EVM', kind: 'evm', secret: CAROL_KEY },
  { id: 'sol', name: 'Solana', kind: 'solana', secret: '4vJ9JU1bJJE96FWSJKvHsmmFADCg4gpZQff4P3bkLKi' },
]
const keyring = await fakeKeyring({ importedKeys })
const NOW = 1_800_000_000

describe('derivation', () => {
  const hd = (levels: string) =>
    HDKey.fromMasterSeed(mnemonicToSeedSync(TEST_PHRASE)).derive(`m/44'/60'/9006'/1'/${levels}`)
      .privateKey as Uint8Array
  const imported = (info: string) =>
    new Uint8Array(hkdfSync('sha256', hexToBytes(CAROL_KEY), 'zelvar-mail/v1/imported', info, 32))
  // The hash is below the group order, so only the 1 is added.
  const importedMailKey =
    BigInt(keccak256(concat([`0x${CAROL_KEY}`, stringToHex('zelvar-mail-key-v1/3')]))) + 1n

  test.each([
    [BOB, hd("0'/3'"), hd("1'/3'"), hd("2'")],
    [
      CAROL,
      hexToBytes(importedMailKey.toString(16).padStart(64, '0')),
      imported('seed/3'),
      imported('store'),
    ],
  ])(
    'the mail key, mail seed and store key of %s are where they always were',
    async (account, key, seed, storeKey) => {
      const address = privateKeyToAddress(bytesTo0x(key))
      const { kem, sig } = mailSuitesForGeneration(1)
      const { bundle, selfSig, mailAddress } = await keyring.mailBundle(account, 3)
      expect([mailAddress, await keyring.mailAddress(account, 3)]).toEqual([address, address])
      expect(bundle).toBe(
        bytesTo0x(encodeMailBundle(deriveMailIdentity(seed, hexToBytes(address), kem, sig))),
      )
      expect(verifySelfSignedBundle(hexToBytes(bundle), hexToBytes(selfSig))).not.toBeNull()
      const sealed = hexToBytes(await keyring.mailSealStore(account, 'threads', '07'))
      expect([
        sealed[0],
        ...openBytes(storeKey, sealed.slice(1), utf8ToBytes('zelvar-mail/v1/store/threads')),
      ]).toEqual([1, 7])
    },
  )

  test('a Solana key has no mail, and a rotation is a whole number', async () => {
    const refusal = 'This is a Solana-only account — it has no mail'
    await expect(keyring.mailBundle('imp:sol', 0)).rejects.toThrow(`${refusal} identity`)
    await expect(keyring.mailAddress('imp:sol', 0)).rejects.toThrow(`${refusal} key`)
    await expect(keyring.mailSealStore('imp:sol', 'a', '')).rejects.toThrow(`${refusal} store`)
    for (const rotation of [-1, 0.5, 2 ** 31, "0'/1" as unknown as number])
      await expect(keyring.mailAddress(ALICE, rotation)).rejects.toThrow('Bad mail rotation')
  })

  test('an identity is derived once, and zeroed when the wallet locks', async () => {
    const wallet = await OpenWallet.open(testVault())
    const context = Object.assign(wallet, {
      confirmPassword: async () => true,
      walletUpload: () => ({}),
      store: memoryStore(),
    })
    const identity = (): Promise<MailIdentity> =>
      borrowMailbox(context, ALICE, (mailbox) => mailbox.identity(0, 1))
    const first = await identity()
    expect(await identity()).toBe(first)
    wallet.close()
    expect(
      new Set([...first.x25519Priv, ...first.kemSecret, ...first.sigSecret.pq, ...first.sigSecret.ed]),
    ).toEqual(new Set([0]))
  })
})

describe('sessions', () => {
  async function writeToBob(from: string) {
    const hello = await keyring.mailSealHello(
      from,
      0,
      (await keyring.mailPublicBundle(BOB, 0)).bundle,
      '12',
      NOW,
      '0x6869',
    )
    const opened = await keyring.mailOpenHello(BOB, 0, hello.envelope)
    const verified = await keyring.mailVerifySession(
      BOB,
      opened?.session ?? '',
      (await keyring.mailPublicBundle(from, 0)).bundle,
    )
    return { hello, opened, pending: opened?.session ?? '', session: verified?.session ?? '' }
  }

  test('two accounts talk, and the page holds only sealed sessions', async () => {
    const { hello, opened, session } = await writeToBob(ALICE)
    const sender = await keyring.mailBundle(ALICE, 0)
    const peer = sender.mailAddress.toLowerCase()
    expect(opened).toMatchObject({
      generation: 1,
      sessionId: hello.sessionId,
      body: '0x6869',
      senderMailAddress: peer,
      senderBundleHash: sender.bundleHash,
      senderBundleBlock: '12',
      timestamp: NOW,
    })
    const answer = await keyring.mailSealMessage(BOB, session, NOW + 5, '01')
    const read = await keyring.mailOpenMessage(ALICE, 0, hello.session, answer.envelope)
    expect(read).toMatchObject({ body: '0x01', counter: 0, timestamp: NOW + 5, ratcheted: true })
    const next = await keyring.mailSealMessage(ALICE, read?.session ?? '', NOW + 6, '02')
    const last = await keyring.mailOpenMessage(BOB, 0, answer.session, next.envelope)
    expect(await keyring.mailSessionInfo(BOB, last?.session ?? '')).toEqual({
      sessionId: hello.sessionId,
      role: 'b',
      peerMailAddress: peer,
      peerBundleHash: sender.bundleHash,
      verified: true,
      turn: 'peer',
      epoch: 1,
      lastRatchetAt: NOW + 5,
      sent: 0,
      received: 1,
      createdAt: NOW,
      generation: 1,
    })
    await expect(keyring.mailSessionInfo(ALICE, session)).rejects.toThrow(Error)
    await expect(keyring.mailOpenStore(BOB, 'session', session)).rejects.toThrow('Bad store label')
    for (const foreign of ['0x010102', 'not hex', `0x010104${hello.envelope.slice(8)}`])
      expect(await keyring.mailOpenHello(BOB, 0, foreign)).toBeNull()
    expect(await keyring.mailOpenHello(BOB, 1, hello.envelope)).toBeNull()
  })

  test('a hello to an upgraded bundle comes from the upgraded identity, with a companion', async () => {
    const { bundle } = await keyring.mailUpgradeNotice(BOB, 0, NOW)
    const { envelope, companion } = await keyring.mailSealHello(ALICE, 0, bundle, '1', NOW, '')
    expect(await keyring.mailMatchTags(BOB, 0, [companion ?? '', envelope], [])).toEqual([
      { index: 1, kind: 'hello', session: -1 },
    ])
    expect(await keyring.mailOpenHello(BOB, 0, envelope)).toBeNull()
    expect(await keyring.mailOpenHello(BOB, 0, envelope, ['junk', companion ?? ''])).toMatchObject({
      generation: 2,
      senderBundleHash: (await keyring.mailPublicBundle(ALICE, 0, 2)).bundleHash,
    })
  })

  test('matching skips damaged and unverified sessions, keeps positions, and names every candidate', async () => {
    const { hello, pending, session } = await writeToBob(CAROL)
    const { envelope } = await keyring.mailSealMessage(CAROL, hello.session, NOW, '')
    const payloads = ['0x', 'junk', envelope, hello.envelope, `0x02${envelope.slice(4)}`]
    // The same session twice stands for two whose short tags collide.
    expect(
      await keyring.mailMatchTags(BOB, 0, payloads, [session.slice(0, -2), pending, session, session]),
    ).toEqual([
      { index: 2, kind: 'session', session: 2 },
      { index: 2, kind: 'session', session: 3 },
      { index: 3, kind: 'hello', session: -1 },
    ])
    expect(await keyring.mailMatchTags(ALICE, 0, payloads, [])).toEqual([])
  })
})

test('a record opens only for its account and under its label', async () => {
  const label = `m-${'a0'.repeat(15)}`
  const sealed = await keyring.mailSealStore(ALICE, label, '0x0102')
  expect(await keyring.mailOpenStore(ALICE, label, sealed)).toBe('0x0102')
  await expect(keyring.mailOpenStore(BOB, label, sealed)).rejects.toThrow(Error)
  await expect(keyring.mailOpenStore(ALICE, 'threads', sealed)).rejects.toThrow(Error)
  for (const bad of ['', '1a', '-a', 'aB', `${label}0`, 'session'])
    await expect(keyring.mailSealStore(ALICE, bad, '')).rejects.toThrow('Bad store label')
})

describe('the mail key', async () => {
  const address = await keyring.mailAddress(ALICE, 2)
  const bucket: Hex = `0x${'07'.repeat(32)}`
  const metaTopic = keccak256(concat([stringToHex('zelvar-stealth/v1/meta'), address]))
  const post = (into: Hex) =>
    encodeFunctionData({ abi: MAIL_ABI, functionName: 'post', args: [into, '0x01'] })
  const postMany = (into: Hex) =>
    encodeFunctionData({
      abi: MAIL_ABI,
      functionName: 'postMany',
      args: [
        [bucket, into],
        ['0x01', '0x02'],
      ],
    })
  const claim = encodeFunctionData({ abi: MAIL_ABI, functionName: 'claim', args: ['alice'] })
  const release = encodeFunctionData({ abi: MAIL_ABI, functionName: 'release' })
  const register = encodeFunctionData({
    abi: parseAbi(['function registerKeys(uint256, bytes)']),
    args: [1n, '0x01'],
  })
  const upper = (data: Hex): Hex => `0x${data.slice(2).toUpperCase()}`
  const sign = (method: 'mailSignTx' | 'signMailHandleTx', change: object) =>
    keyring[method](ALICE, 2, {
      type: 'eip1559',
      chainId: 143,
      to: mail.contract,
      data: post(bucket),
      value: 0n,
      ...change,
    } as EvmTxRequest)
  const NOT_OWN = "The mail key only publishes this account's own private-receiving address."

  test.each([
    ['mailSignTx', post(bucket)],
    ['mailSignTx', postMany(bucket)],
    ['signMailHandleTx', claim],
    ['signMailHandleTx', upper(release)],
  ] as const)('%s signs call %#', async (method, data) => {
    const serializedTransaction = (await sign(method, { data })) as `0x02${string}`
    expect(await recoverTransactionAddress({ serializedTransaction })).toBe(address)
  })

  test.each([
    ['mailSignTx', 'The mail key never sends value.', { value: 1n }],
    ['mailSignTx', 'The mail key signs on Monad only.', { chainId: 1 }],
    ['mailSignTx', 'The mail key only signs contract calls.', { data: '0x' }],
    ['mailSignTx', 'The mail key only signs contract calls.', { data: `${claim}0` }],
    ['mailSignTx', 'The mail key only signs transactions to ZelvarMail.', { to: address }],
    ['mailSignTx', 'The mail key only signs transactions to ZelvarMail.', { to: undefined }],
    ['mailSignTx', 'Claiming or releasing a handle needs your approval.', { data: upper(claim) }],
    ['mailSignTx', 'Claiming or releasing a handle needs your approval.', { data: `${release}00` }],
    ['mailSignTx', NOT_OWN, { to: STEALTH_REGISTRY_ADDRESS, data: register }],
    ['mailSignTx', NOT_OWN, { data: upper(post(metaTopic)) }],
    ['mailSignTx', NOT_OWN, { data: postMany(metaTopic) }],
    ['mailSignTx', NOT_OWN, { data: `${post(bucket)}00` }],
    ['signMailHandleTx', 'Only a handle claim or release.', {}],
    ['signMailHandleTx', 'Only a handle claim or release.', { data: `${claim}00` }],
    ['signMailHandleTx', 'The mail key never sends value.', { data: claim, value: 1n }],
    [
      'signMailHandleTx',
      'The mail key only signs transactions to ZelvarMail.',
      { data: claim, to: STEALTH_REGISTRY_ADDRESS },
    ],
  ] as const)('%s: %s (%#)', async (method, refusal, change) => {
    await expect(sign(method, change)).rejects.toThrow(refusal)
  })
})
