import { hkdfSync } from 'node:crypto'

import { HDKey } from '@scure/bip32'
import { mnemonicToSeedSync } from '@scure/bip39'
import { numberToHex, sha256 } from 'viem'
import { expect, test } from 'vitest'

import { deriveConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import { GRUMPKIN_ORDER, grumpkinPublicKey } from '#core/privacy/confidential/grumpkin.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { TEST_PHRASE } from '#keyring/worker/testing/testContext.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { bytesTo0x, bytesToHex } from '#lib/encoding/hex.ts'

const importedKey = new Uint8Array(32).fill(0x11)
const keyring = await fakeKeyring({
  importedKeys: [
    { id: 'evm', name: 'EVM', kind: 'evm', secret: bytesToHex(importedKey) },
    { id: 'sol', name: 'Solana', kind: 'solana', secret: '4vJ9JU1bJJE96FWSJKvHsmmFADCg4gpZQff4P3bkLKi' },
  ],
})
const child = (level: number) =>
  HDKey.fromMasterSeed(mnemonicToSeedSync(TEST_PHRASE)).derive(`m/44'/60'/9003'/1'/${level}'`)
    .privateKey as Uint8Array
const word = (value: bigint) => numberToHex(value, { size: 32 })

test.each([
  ['hd:w1:1', child(0)],
  [
    'imp:evm',
    new Uint8Array(hkdfSync('sha256', importedKey, 'ZELVAR-HUSHPOCKETRY-q3/outsider', 'view/v1', 48)),
  ],
])('the view key of %s', async (account, source) => {
  const viewSecret = fromBigEndian(source) % GRUMPKIN_ORDER
  const { x, y } = grumpkinPublicKey(viewSecret)
  expect(await keyring.getConfidentialViewCredentials(account)).toEqual({
    viewSecret: word(viewSecret),
    x: word(x),
    y: word(y),
  })
})

test.each([
  ['hd:w1:1', child(1), 'ZELVAR-HUSHPOCKETRY-q3'],
  ['imp:evm', importedKey, 'ZELVAR-HUSHPOCKETRY-q3/outsider'],
])('the version-2 keys of %s', async (account, source, label) => {
  const { secret, tag, kemPublicKey, kemSecret } = deriveConfidentialKeys(source, label)
  expect(await keyring.getConfidentialV2Credentials(account)).toEqual({
    secret: word(secret),
    tag: word(tag),
    kemPublicKey: bytesTo0x(kemPublicKey),
    kemX25519: bytesTo0x(kemSecret.x25519),
    kemMlkem: bytesTo0x(kemSecret.mlkem),
  })
})

test('the frozen registrations', async () => {
  const registered = async (account: string) => {
    const { x } = await keyring.getConfidentialViewCredentials(account)
    const { tag, kemPublicKey } = await keyring.getConfidentialV2Credentials(account)
    return { x, tag, kemKeyHash: sha256(kemPublicKey) }
  }
  expect([await registered('hd:w1:1'), await registered('imp:evm')]).toMatchInlineSnapshot(`
    [
      {
        "kemKeyHash": "0xe4cccf544b35a792c4ea09882b519ef4dc3229bf1d344bb632044ad937310668",
        "tag": "0x1c2d99d5ed4490266cc0eb647ac6ad147e5cc1045ad8a8fb11a763342093b4c0",
        "x": "0x1c40c0baaa79413426547ccecbf6335cdf241c76c318b379817a0d4523b0c389",
      },
      {
        "kemKeyHash": "0xb12a0b1a0565e65e82bb1c21c1b15e9f21d9ce643a245b04020041b34a9b563c",
        "tag": "0x27c44b7af8f85849d806f57d398b825e98f7a840ccf5114f0fca8741fc8c543b",
        "x": "0x055cd9ded237ccbf3156a77aa1b5b79aa7727b6c9ff1d647532bcc4502dcdba7",
      },
    ]
  `)
})

test.each(['getConfidentialViewCredentials', 'getConfidentialV2Credentials'] as const)(
  '%s refuses a Solana key',
  async (method) => {
    await expect(keyring[method]('imp:sol')).rejects.toThrow(
      'This is a Solana-only account — it has no confidential balances',
    )
  },
)
