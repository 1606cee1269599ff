import { hkdfSync } from 'node:crypto'

import { secp256k1 } from '@noble/curves/secp256k1.js'
import { ml_kem1024 } from '@noble/post-quantum/ml-kem.js'
import { ERC5564_CONTRACT, computeStealthKey, generateStealthAddress } from '@scopelift/stealth-address-sdk'
import { HDKey } from '@scure/bip32'
import { mnemonicToSeedSync } from '@scure/bip39'
import {
  concat,
  encodeFunctionData,
  keccak256,
  numberToHex,
  parseAbi,
  recoverTransactionAddress,
  stringToBytes,
  stringToHex,
} from 'viem'
import { privateKeyToAccount, privateKeyToAddress } from 'viem/accounts'
import { describe, expect, test } from 'vitest'

import { mail } from '#config/deployment/mail.ts'
import { MAIL_ABI } from '#core/mail/mailContract.ts'
import { matchAnnouncement } from '#core/privacy/stealth/matchAnnouncement.ts'
import { STEALTH_ANNOUNCER_ADDRESS } from '#core/privacy/stealth/stealthContracts.ts'
import {
  type StealthAnnouncement,
  encodeAnnouncement,
  encodeMetaPost,
  stealthMetaTopic,
} from '#core/privacy/stealth/stealthRecords.ts'
import { STEALTH_REGISTRY_ADDRESS } from '#core/privacy/stealthRegistry.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { TEST_PHRASE } from '#keyring/worker/testing/testContext.ts'
import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { type Hex, bytesTo0x, bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'

const HYBRID = BigInt(stringToHex('ZELVARPQ'))
const { ORDER } = secp256k1.Point.Fn
const IMPORTED_KEY = '11'.repeat(32)
const keyring = await fakeKeyring({
  importedKeys: [
    { id: 'evm', name: 'EVM', kind: 'evm', secret: IMPORTED_KEY },
    { id: 'sol', name: 'Solana', kind: 'solana', secret: '4vJ9JU1bJJE96FWSJKvHsmmFADCg4gpZQff4P3bkLKi' },
  ],
})
const transaction = { type: 'eip1559', chainId: 143, nonce: 0, gas: 21_000n, value: 5n } as const

// Both accounts' keys, rebuilt from the libraries alone.
const hkdf = (key: Uint8Array, salt: string, info: string, length: number) =>
  new Uint8Array(hkdfSync('sha256', key, salt, info, length))
const child = (level: number) =>
  HDKey.fromMasterSeed(mnemonicToSeedSync(TEST_PHRASE)).derive(`m/44'/60'/9004'/1'/${level}'`)
    .privateKey as Uint8Array
const outsider = (info: string) => hkdf(hexToBytes(IMPORTED_KEY), 'ZELVAR-MOBRISK-d6/outsider', info, 48)
const outsiderKey = (info: string) => toBigEndian((fromBigEndian(outsider(info)) % (ORDER - 1n)) + 1n, 32)

function payee(id: string, spendingKey: Uint8Array, viewingKey: Uint8Array, kemSource: Uint8Array) {
  const mlkem = ml_kem1024.keygen(hkdf(kemSource, 'ZELVAR-MOBRISK-d6', 'ml-kem-1024', 64))
  const spendingPublicKey = secp256k1.getPublicKey(spendingKey)
  const viewingPublicKey = secp256k1.getPublicKey(viewingKey)
  const meta = concat([spendingPublicKey, viewingPublicKey])
  const view = { viewingKey, spendingPublicKey, mlkemSecretKey: mlkem.secretKey }
  return { id, spendingKey, viewingPublicKey, mlkem, view, meta, hybridMeta: concat([meta, mlkem.publicKey]) }
}
type Payee = ReturnType<typeof payee>
const hd = payee('hd:w1:1', child(0), child(1), child(2))
const imported = payee('imp:evm', outsiderKey('spending'), outsiderKey('viewing'), outsider('ml-kem'))

const oneTimeKey = (payment: number) => hexToBytes(keccak256(numberToHex(payment)))

function paidByLibrary(to: Payee, payment = 0): StealthAnnouncement {
  const { stealthAddress, ephemeralPublicKey, viewTag } = generateStealthAddress({
    stealthMetaAddressURI: `st:eth:${bytesTo0x(to.meta)}`,
    ephemeralPrivateKey: oneTimeKey(payment),
  })
  return {
    schemeId: 1n,
    stealthAddress,
    ephemeralPubKey: hexToBytes(ephemeralPublicKey),
    metadata: hexToBytes(viewTag),
  }
}

function paidHybrid(to: Payee): StealthAnnouncement {
  const shared = secp256k1.getSharedSecret(oneTimeKey(0), to.viewingPublicKey)
  const { cipherText, sharedSecret } = ml_kem1024.encapsulate(to.mlkem.publicKey, new Uint8Array(32))
  const hash = (label: string) => keccak256(concat([stringToBytes(label), shared, sharedSecret]), 'bytes')
  const key = (fromBigEndian(to.spendingKey) + fromBigEndian(hash('ZELVAR-STEALTH-PQ-v1/key'))) % ORDER
  return {
    schemeId: HYBRID,
    stealthAddress: privateKeyToAddress(numberToHex(key, { size: 32 })),
    ephemeralPubKey: concat([secp256k1.getPublicKey(oneTimeKey(0)), cipherText]),
    metadata: hash('ZELVAR-STEALTH-PQ-v1/tag').subarray(0, 1),
  }
}

const spend = (from: Payee, announcement: StealthAnnouncement) =>
  keyring.signStealthTransaction(from.id, bytesToHex(encodeAnnouncement(announcement)), transaction)
const flipped = (bytes: Uint8Array, at: number) => bytes.with(at, (bytes.at(at) as number) ^ 1)

describe.each([hd, imported])('$id', (own) => {
  test('the page gets the viewing keys and no spending key', async () => {
    expect(await keyring.getStealthViewCredentials(own.id)).toEqual({
      viewingKey: bytesTo0x(own.view.viewingKey),
      spendingPublicKey: bytesTo0x(own.view.spendingPublicKey),
      viewingPublicKey: bytesTo0x(own.viewingPublicKey),
      mlkemSecretKey: bytesTo0x(own.mlkem.secretKey),
      mlkemPublicKey: bytesTo0x(own.mlkem.publicKey),
      seedDerived: own === hd,
    })
  })

  test.each([0, 1, 2, 3])(
    'payment %i of an ERC-5564 library is found, and spent with its key',
    async (payment) => {
      const announcement = paidByLibrary(own, payment)
      const { stealthAddress } = announcement
      const lowered = { ...announcement, stealthAddress: stealthAddress.toLowerCase() as Hex }
      expect(matchAnnouncement(own.view, lowered)).toEqual({ stealthAddress })
      const key = computeStealthKey({
        schemeId: 1,
        ephemeralPublicKey: bytesTo0x(announcement.ephemeralPubKey),
        spendingPrivateKey: bytesTo0x(own.spendingKey),
        viewingPrivateKey: bytesTo0x(own.view.viewingKey),
      })
      expect(await spend(own, announcement)).toBe(await privateKeyToAccount(key).signTransaction(transaction))
    },
  )

  test('a hybrid payment is found and spent', async () => {
    const announcement = paidHybrid(own)
    const { stealthAddress } = announcement
    expect(matchAnnouncement(own.view, announcement)).toEqual({ stealthAddress })
    const serializedTransaction = (await spend(own, announcement)) as `0x02${string}`
    expect(await recoverTransactionAddress({ serializedTransaction })).toBe(stealthAddress)
  })
})

test('the frozen addresses and sizes', () => {
  expect(
    [hd, imported].flatMap((own) => [paidByLibrary(own), paidHybrid(own)].map((paid) => paid.stealthAddress)),
  ).toMatchInlineSnapshot(`
    [
      "0xE4c5EC638a576190C9c0AB52D35935Ff6FE3F4aD",
      "0x394F7f7b36aD7976564d7071Cf9696766c691215",
      "0xe1dB400ab608313696a63b7F6bcC826E2e581F9a",
      "0x07Cd60BD08211b299961fD550E7B3524638D84da",
    ]
  `)
  const sizes = [hd.meta, hd.hybridMeta, hd.mlkem.secretKey, paidHybrid(hd).ephemeralPubKey]
  expect(sizes.map(({ length }) => length)).toEqual([66, 1634, 3168, 1601])
  expect(STEALTH_ANNOUNCER_ADDRESS).toBe(ERC5564_CONTRACT.SEPOLIA)
})

describe('refusals', () => {
  const [classic, hybrid] = [paidByLibrary(hd), paidHybrid(hd)]

  test.each<[string, StealthAnnouncement]>([
    ['to somebody else', paidByLibrary(imported)],
    ['with another view tag', { ...classic, metadata: flipped(classic.metadata, 0) }],
    ['hybrid, with another view tag', { ...hybrid, metadata: flipped(hybrid.metadata, 0) }],
    ['with another address', { ...classic, stealthAddress: hybrid.stealthAddress }],
    ['whose one-time key is no point', { ...classic, ephemeralPubKey: classic.ephemeralPubKey.with(0, 5) }],
    ['of an unknown scheme', { ...classic, schemeId: 2n }],
    ['of scheme 1 with a ciphertext', { ...classic, ephemeralPubKey: hybrid.ephemeralPubKey }],
    ['hybrid, without its ciphertext', { ...hybrid, ephemeralPubKey: classic.ephemeralPubKey }],
    [
      'hybrid, with a changed ciphertext',
      { ...hybrid, ephemeralPubKey: flipped(hybrid.ephemeralPubKey, -1) },
    ],
  ])('an announcement %s is neither found nor spent', async (_, announcement) => {
    expect(matchAnnouncement(hd.view, announcement)).toBeNull()
    await expect(spend(hd, announcement)).rejects.toThrow('This stealth payment is not for this account.')
  })

  const post = bytesTo0x(encodeAnnouncement(classic))
  test.each([
    ['Stealth payments live on Monad (chain 143).', hd.id, 'junk', 1],
    ['Not a stealth payment announcement.', hd.id, 'junk', 143],
    ['Not a stealth payment announcement.', hd.id, `${post}00`, 143],
    ['This is a Solana-only account — it has no stealth addresses', 'imp:sol', post, 143],
    ['Unknown account', 'hd:w1:9', post, 1],
  ])('%s (%#)', async (refusal, account, announcement, chainId) => {
    await expect(
      keyring.signStealthTransaction(account, announcement, { ...transaction, chainId }),
    ).rejects.toThrow(refusal)
  })
})

describe('what the mail key publishes', async () => {
  const topicOf = async ({ id }: Payee) => stealthMetaTopic(await keyring.mailAddress(id, 1))
  const [topic, importedTopic] = [await topicOf(hd), await topicOf(imported)]
  const other: Hex = `0x${'07'.repeat(32)}`
  const classicPost = ({ meta }: Payee) => bytesTo0x(encodeMetaPost([{ schemeId: 1n, meta }]))
  const fullPost = ({ meta, hybridMeta }: Payee) =>
    bytesTo0x(
      encodeMetaPost([
        { schemeId: 1n, meta },
        { schemeId: HYBRID, meta: hybridMeta },
      ]),
    )
  const register = (schemeId: bigint, meta: Uint8Array) => ({
    to: STEALTH_REGISTRY_ADDRESS as Hex,
    data: encodeFunctionData({
      abi: parseAbi(['function registerKeys(uint256, bytes)']),
      args: [schemeId, bytesTo0x(meta)],
    }),
  })
  const post = (bucket: Hex, payload: Hex) => ({
    to: mail.contract as Hex,
    data: encodeFunctionData({ abi: MAIL_ABI, functionName: 'post', args: [bucket, payload] }),
  })
  const postMany = (buckets: Hex[], payloads: Hex[]) => ({
    to: mail.contract as Hex,
    data: encodeFunctionData({ abi: MAIL_ABI, functionName: 'postMany', args: [buckets, payloads] }),
  })
  const own = register(HYBRID, hd.hybridMeta)
  const sign = ({ id }: Payee, call: { to: Hex; data: Hex }) =>
    keyring.mailSignTx(id, 1, { type: 'eip1559', chainId: 143, ...call })

  test.each([
    ['its hybrid registration', hd, own],
    ['the same in capitals', hd, { ...own, data: `0x${own.data.slice(2).toUpperCase()}` as Hex }],
    ['its meta post', hd, post(topic, fullPost(hd))],
    ['its meta post beside other mail', hd, postMany([other, topic], ['0x01', fullPost(hd)])],
    ['scheme 1 alone for an imported key', imported, post(importedTopic, classicPost(imported))],
  ])('it signs %s', async (_, account, call) => {
    const serializedTransaction = (await sign(account, call)) as `0x02${string}`
    expect(await recoverTransactionAddress({ serializedTransaction })).toBe(
      await keyring.mailAddress(account.id, 1),
    )
  })

  test.each([
    ['a registration of scheme 1', hd, register(1n, hd.meta)],
    ['its hybrid meta-address under scheme 1', hd, register(1n, hd.hybridMeta)],
    ['a registration with one byte changed', hd, register(HYBRID, flipped(hd.hybridMeta, -1))],
    ['a registration with one byte more', hd, { ...own, data: `${own.data}00` as Hex }],
    ['any registration for an imported key', imported, register(HYBRID, imported.hybridMeta)],
    ['a meta post without the hybrid scheme', hd, post(topic, classicPost(hd))],
    ['a foreign meta post after its own', hd, postMany([topic, topic], [fullPost(hd), fullPost(imported)])],
    ['the hybrid scheme for an imported key', imported, post(importedTopic, fullPost(imported))],
  ])('it refuses %s', async (_, account, call) => {
    await expect(sign(account, call)).rejects.toThrow(
      "The mail key only publishes this account's own private-receiving address.",
    )
  })
})
