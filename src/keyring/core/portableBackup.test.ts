import { gcm } from '@noble/ciphers/aes.js'
import { randomBytes } from '@noble/hashes/utils.js'
import { describe, expect, test } from 'vitest'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { UserError } from '#lib/UserError.ts'

import { openPortableBackup, portableDigestOf, sealPortableBackup } from './portableBackup.ts'
import type { VaultPayload } from './vaultRecord.ts'

const phrase = 'test test test test test test test test test test test junk'
const evmKey = 'ac0974bec39a17e36ba4a6b4d238ff944bacb478cbed5efcae784d7bf4f2ff80'
const payload: VaultPayload = {
  version: 1,
  seeds: [{ id: 'w1', name: 'Sav"ings \\ \u0007 \n 지갑', mnemonic: phrase, accountIndices: [0, 2] }],
  importedKeys: [{ id: 'k1', name: 'Imported 1', kind: 'evm', secret: evmKey }],
  createdAt: 5,
}

const key = Uint8Array.from({ length: 32 }, (_, index) => index)
const nonce = Uint8Array.from({ length: 12 }, (_, index) => 100 + index)
const bound = '0x00ff'
// Sealed and digested with another library.
const sealed =
  '0x016465666768696a6b6c6d6e6f481bdf7402cb20bc045373caa9000f9931e03c51f04e9d13cab48e72d9f0c43ec8cb' +
  '29ae2b61bb58a1d3244acd72faf83b07f6c7ccedc1c24a608efacdeccbef65e3b567b5690127ff0a9e3731fe54951058' +
  '6b51d4b1adb2ba8242e40f763d25ae05f70d1f6dcc1bc08efeb1c77eccc8564ef36be10ddc47c659e7d4a9c028ad47f1' +
  'f38a45102348aa26236bfdc932e6ffa498357271dda21da32330bd3d8791f548547eaa879ac20539cc92ce4e8187fb81' +
  'a2db43d636ef49233d6aa9e971aae815248fde78562d600c0e00375f862a7a6af761b7613b89907d61e7d58420dc2b14' +
  '9499c3b14a08789838e39b6de6b769e233c992a78ffff0c87909475acffe1110ebe54a11a0b28a6ab0b09e94787690bb' +
  '6f57f8427065d94346526f7a4473d3f4156b7865bde86098569cf3f7d6ab07115be949054ed81ad96e1ad6d06c29a051' +
  'edf11b0811ec82d803359a796725b7e80b3f8502edd8b4d6ab862fb6ce16da84d69e681738f8b191b4e55a05e97806c9' +
  'a4579fc6efb70617ffb838cae2eb7d1f4f4ab493c03293c270955bdcba95d63c060dd17a98ffa958386de91e3e317602' +
  '617cf225fc26814a90e89f00fe7e76881d97a76679e702fd908c736de853305d5c1fb10a40783ddff0015c271c16a802' +
  'cdee5c72bf5c5e492947cdbcfe92385aee14002fe8aba233b3958ad4cf7367bbd90eb3aa044b636dcadbab9d05891767' +
  '257198a8a38bf620cfc9c305c592'
const digest = '0x317a9c11ff516359dd0b9900d113870ae97ab53908365181aad602cce43d33eb'

let ids = 0
const fresh = { newId: () => `id ${++ids}`, now: 7 }
const open = (backup: string, withKey = bytesTo0x(key), withBound = bound) =>
  openPortableBackup(backup, withKey, withBound, fresh)

test('the bytes are those that every version has made', () => {
  expect(sealPortableBackup(payload, bytesTo0x(key), bound, () => nonce)).toBe(sealed)
  expect(portableDigestOf(payload, '00'.repeat(16))).toBe(digest)
})

test('a backup brings back wallets and keys under new ids', () => {
  ids = 0
  expect(open(sealed)).toEqual({
    version: 1,
    seeds: [{ ...payload.seeds[0], id: 'id 1' }],
    importedKeys: [{ ...payload.importedKeys[0], id: 'id 2' }],
    createdAt: 7,
  })
})

test.each([
  ['0x01', 'This passkey backup is in a format this app does not know.'],
  ['zz', 'This passkey backup is in a format this app does not know.'],
  [sealed.replace('0x01', '0x02'), 'This passkey backup is in a format this app does not know.'],
  [`${sealed.slice(0, -2)}00`, 'This passkey could not open the backup.'],
  [sealed, 'This passkey could not open the backup.', bytesTo0x(nonce) + '00'.repeat(20)],
  [sealed, 'This passkey could not open the backup.', undefined, '00'],
  [sealed, 'Backup key must be 32 bytes', '00ff'],
  [sealed, 'Backup key must be 32 bytes', 'no key'],
])('%.6s… is refused: %s', (backup, refusal, withKey?: string, withBound?: string) => {
  expect(() => openPortableBackup(backup, withKey ?? bytesTo0x(key), withBound ?? bound, fresh)).toThrow(
    refusal,
  )
})

describe('what a backup holds is checked', () => {
  const backupOf = (content: unknown, length?: number) => {
    const json = utf8ToBytes(typeof content === 'string' ? content : JSON.stringify(content))
    const framed = concatBytes(toBigEndian(length ?? json.length, 4), json)
    return bytesTo0x(
      concatBytes(Uint8Array.of(1), nonce, gcm(key, nonce, Uint8Array.of(0, 255)).encrypt(framed)),
    )
  }
  const wallet = (fields: object) => ({ v: 1, seeds: [{ mnemonic: phrase, ...fields }], keys: [] })
  const imported = (fields: object) => ({
    v: 1,
    seeds: [],
    keys: [{ kind: 'evm', secret: evmKey, ...fields }],
  })

  test.each([
    ['{', 'Backup is damaged'],
    [{ v: 2, seeds: [], keys: [] }, 'Backup is damaged'],
    [{ v: 1, seeds: [] }, 'Backup is damaged'],
    [{ v: 1, seeds: [], keys: [] }, 'Backup is empty'],
    [wallet({ mnemonic: 'test test test' }), 'Backup is damaged (a recovery phrase does not check out)'],
    [imported({ kind: 'sui' }), 'Backup is damaged (unknown key type)'],
    [imported({ secret: `0x${evmKey}` }), 'Backup is damaged (an imported key does not check out)'],
    [imported({ secret: '00'.repeat(32) }), 'Backup is damaged (an imported key does not check out)'],
    [imported({ kind: 'solana' }), 'Backup is damaged (an imported key does not check out)'],
  ])('%j: %s', (content, refusal) => {
    expect(() => open(backupOf(content))).toThrow(new UserError(refusal))
  })

  test('a length beyond the end is refused', () => {
    expect(() => open(backupOf('{}', 3))).toThrow('Backup is damaged')
  })

  test.each([
    [
      [3, 3, -1, 2.5, 7, 2 ** 31],
      [3, 7],
    ],
    [[-1, 'x'], [0]],
    [undefined, [0]],
  ])('accounts %j are restored as %j', (accountIndices, restored) => {
    expect(open(backupOf(wallet({ accountIndices }))).seeds[0]?.accountIndices).toEqual(restored)
  })

  test.each([
    [undefined, 'Wallet 1'],
    ['', 'Wallet 1'],
    ['n'.repeat(70), 'n'.repeat(64)],
  ])('the name %j becomes %j', (name, restored) => {
    expect(open(backupOf(wallet({ name }))).seeds[0]?.name).toBe(restored)
  })
})

describe('the length tells little', () => {
  const empty = { version: 1, seeds: [], importedKeys: [], createdAt: 0 } satisfies VaultPayload
  /** A payload whose JSON is so many bytes long. */
  const long = (bytes: number): VaultPayload => {
    const seed = { id: '', name: '', mnemonic: '', accountIndices: [] }
    const least = '{"v":1,"seeds":[{"name":"","mnemonic":"","accountIndices":[]}],"keys":[]}'.length
    return { ...empty, seeds: [{ ...seed, name: 'n'.repeat(bytes - least) }] }
  }
  const seal = (of: VaultPayload) => sealPortableBackup(of, bytesTo0x(key), bound, randomBytes)

  test.each([
    [508, 512],
    [509, 1024],
    [24_060, 24_064],
  ])('%i bytes fill a frame of %i', (json, frame) => {
    expect(seal(long(json)).length).toBe(2 + 2 * (1 + 12 + frame + 16))
  })

  test('one byte more than the place takes is refused', () => {
    expect(() => seal(long(24_061))).toThrow('This wallet is too large to back up to a passkey')
  })
})

test('a digest needs a real salt', () => {
  expect(() => portableDigestOf(payload, '00'.repeat(15))).toThrow('Digest salt too short')
})
