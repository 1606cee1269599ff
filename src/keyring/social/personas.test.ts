import {
  concat,
  encodeFunctionData,
  keccak256,
  parseEther,
  parseTransaction,
  recoverTransactionAddress,
  stringToHex,
  toHex,
  zeroAddress,
} from 'viem'
import { mnemonicToAccount, privateKeyToAddress } from 'viem/accounts'
import { describe, expect, test } from 'vitest'

import { EDITIONS_ADDRESS, GLISK_MARKET_ADDRESS, INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'
import { EDITIONS_ABI } from '#core/social/contracts/editionsAbi.ts'
import { GLISK_ABI } from '#core/social/contracts/gliskAbi.ts'
import { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import { WALLET_PERSONA } from '#core/social/limits.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import { mutations } from '#keyring/worker/testing/mutations.ts'
import { TEST_PHRASE } from '#keyring/worker/testing/testContext.ts'
import { bytesToBase58 } from '#lib/encoding/base58.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

const KEY = keccak256('0x02')
const keyring = await fakeKeyring({
  importedKeys: [
    { id: 'e', name: 'Imported 1', kind: 'evm', secret: KEY.slice(2) },
    { id: 's', name: 'Imported 2', kind: 'solana', secret: bytesToBase58(new Uint8Array(32).fill(7)) },
  ],
})
const ME = 'hd:w1:1'
const at = (path: string) => mnemonicToAccount(TEST_PHRASE, { path: `m/44'/60'/${path}` }).address
const [WALLET, PERSONA] = [at("0'/0/1"), at("9002'/1'/3'")]
const ID = keccak256('0x01')
const OTHER = `0x${'ab'.repeat(20)}`
const MON = parseEther('1')

const FIELDS = {
  type: 'eip1559',
  chainId: 143,
  nonce: 4,
  gas: 50_000n,
  maxFeePerGas: 9n,
  maxPriorityFeePerGas: 2n,
}
const callOf =
  (to: string, abi: readonly unknown[]) => (functionName: string, args: unknown[], value?: bigint) => ({
    ...FIELDS,
    to,
    data: encodeFunctionData({ abi, functionName, args }),
    ...(value !== undefined && { value }),
  })
const inscription = callOf(INSCRIPTION_ADDRESS, INSCRIPTION_ABI)
const edition = callOf(EDITIONS_ADDRESS, EDITIONS_ABI)
const glisk = callOf(GLISK_MARKET_ADDRESS, GLISK_ABI)
const ignite = (cap: number, preset: number, value: bigint) =>
  glisk('ignite', [ID, cap, preset, ID, 0], value)

const post = inscription('inscribe', [0, ID, '0x01'])
const withdrawal = { ...FIELDS, to: OTHER, value: 5n }
const mint = edition('mint', [ID, 1, OTHER], MON)
const buy = glisk('buy', [ID, 1, 5n], MON)

const METHODS = [
  ['socialSignTx', post, 10_000_000n],
  ['signSocialWithdraw', withdrawal, 100_000n],
  ['signSocialEditionTx', mint, 600_000n],
  ['signSocialGliskTx', buy, 3_000_000n],
] as const
type Method = (typeof METHODS)[number][0]

const sign = (method: Method, request: object, persona = 3) => keyring[method](ME, persona, request as never)
const senderOf = (signed: Hex) =>
  recoverTransactionAddress({ serializedTransaction: signed as `0x02${string}` })
/** A parsed transaction leaves out what is zero. */
const withZeros = (fields: object) => ({ nonce: 0, value: 0n, maxPriorityFeePerGas: 0n, ...fields })
const fieldsOf = (signed: Hex) => {
  const { r: _r, s: _s, v: _v, yParity: _yParity, ...fields } = parseTransaction(signed)
  return withZeros(fields)
}

describe('keys', () => {
  test('a persona hangs at its path, or comes from the hash of an imported key', async () => {
    expect(await keyring.socialAddress(ME, 15)).toBe(at("9002'/1'/15'"))
    expect(await keyring.socialAddress(ME, WALLET_PERSONA)).toBe(WALLET)
    const hash = BigInt(keccak256(concat([KEY, stringToHex('zelvar-social-persona-v1/2')])))
    const order = 0xfffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141n
    expect(await keyring.socialAddress('imp:e', 2)).toBe(
      privateKeyToAddress(toHex((hash % (order - 1n)) + 1n, { size: 32 })),
    )
    await expect(keyring.socialAddress('imp:s', 0)).rejects.toThrow('it has no social persona')
  })

  test.each([-1, 16, 0.5, '100', "0'/1"])('there is no persona %j', async (persona) => {
    await expect(keyring.socialAddress(ME, persona as number)).rejects.toThrow('no such persona')
  })

  test("the wallet's own key neither posts unasked nor withdraws", async () => {
    await expect(sign('socialSignTx', post, WALLET_PERSONA)).rejects.toThrow('asks first')
    await expect(sign('signSocialWithdraw', withdrawal, WALLET_PERSONA)).rejects.toThrow(
      'That is your wallet',
    )
    expect(await senderOf(await keyring.signSocialWalletPost(ME, post as never))).toBe(WALLET)
    await expect(keyring.signSocialWalletPost(ME, mint as never)).rejects.toThrow('never sends value')
  })
})

describe.each(METHODS)('%s', (method, request, gasCap) => {
  test('signs at its limits, as the persona', async () => {
    const utmost = { ...request, gas: gasCap, maxFeePerGas: 10n ** 12n, maxPriorityFeePerGas: 10n ** 12n }
    const signed = await sign(method, utmost)
    expect(fieldsOf(signed)).toEqual(withZeros(utmost))
    expect(await senderOf(signed)).toBe(PERSONA)
  })

  test('refuses beyond them', async () => {
    const refused: [object, string][] = [
      [{ type: 'legacy' }, 'only signs plain calls'],
      [{ authorizationList: [] }, 'only signs plain calls'],
      [{ gasPrice: 0n }, 'only signs plain calls'],
      [{ chainId: 1 }, 'Monad only'],
      [{ to: undefined }, 'needs a destination'],
      [{ nonce: -1 }, 'needs a nonce'],
      [{ gas: gasCap + 1n }, 'gas limit is outside'],
      [{ gas: 21_000 }, 'gas limit is outside'],
      [{ maxFeePerGas: 10n ** 12n + 1n }, 'network fee is outside'],
      [{ maxPriorityFeePerGas: 10n }, 'network fee is outside'],
    ]
    for (const [change, message] of refused)
      await expect(sign(method, { ...request, ...change })).rejects.toThrow(message)
  })

  test('a changed request is refused with a sentence, or signed as it stands', async () => {
    for (const changed of mutations(request, 50)) {
      const answer = await sign(method, changed).catch((error: unknown) => error)
      if (answer instanceof UserError) continue
      expect(fieldsOf(answer as Hex)).toEqual(withZeros(changed))
    }
  })
})

test.each<[Method, object]>([
  ['socialSignTx', inscription('put', [ID, 0, ID, '0x01'])],
  ['socialSignTx', inscription('publish', [ID, 2, 0, ID])],
  ['socialSignTx', inscription('retract', [ID], 0n)],
  ['signSocialEditionTx', edition('open', [ID, 10, 5n, 0n, 0])],
  ['signSocialEditionTx', edition('close', [ID])],
  ['signSocialEditionTx', edition('withdraw', [])],
  ['signSocialEditionTx', edition('safeTransferFrom', [PERSONA, OTHER, 1n, 1n, '0x'])],
  ['signSocialGliskTx', ignite(25, 0, MON)],
  ['signSocialGliskTx', ignite(1000, 2, 250n * MON)],
  ['signSocialGliskTx', glisk('sell', [ID, 1, 1n, 1n])],
  ['signSocialGliskTx', glisk('sellForZelvar', [ID, 1, 1n, WALLET])],
  ['signSocialGliskTx', glisk('claim', [WALLET])],
])('%s signs its call %#', async (method, request) => {
  expect(fieldsOf(await sign(method, request))).toEqual(withZeros(request))
})

test.each<[Method, string, object]>([
  ['socialSignTx', 'never sends value', { ...post, value: 1n }],
  ['socialSignTx', 'ZELVAR Social contracts', { ...post, to: EDITIONS_ADDRESS }],
  ['socialSignTx', 'only signs posts', inscription('total', [])],
  ['socialSignTx', 'only signs posts', { ...post, data: `${post.data}0` }],
  ['signSocialWithdraw', 'needs a recipient', { ...withdrawal, to: zeroAddress }],
  ['signSocialWithdraw', 'a plain transfer', { ...withdrawal, data: '0x00' }],
  ['signSocialWithdraw', 'Nothing to withdraw', { ...withdrawal, value: 0n }],
  ['signSocialEditionTx', 'edition calls here', { ...mint, to: OTHER }],
  ['signSocialEditionTx', 'edition calls here', { ...mint, data: `${mint.data}00` }],
  ['signSocialEditionTx', 'edition calls here', edition('total', [])],
  [
    'signSocialEditionTx',
    'edition calls here',
    edition('safeTransferFrom', [PERSONA, OTHER, 1n, 1n, '0x00']),
  ],
  ['signSocialEditionTx', 'not a number', { ...mint, value: -1n }],
  ['signSocialEditionTx', 'Only collecting', edition('open', [ID, 10, 5n, 0n, 0], 1n)],
  ['signSocialGliskTx', 'not a number', { ...buy, value: 1 }],
  ['signSocialGliskTx', 'Glisk calls here', { ...buy, to: OTHER }],
  ['signSocialGliskTx', 'Glisk calls here', glisk('total', [])],
  ['signSocialGliskTx', 'could not be read', { ...buy, data: buy.data.slice(0, -64) }],
  ['signSocialGliskTx', 'more than its own arguments', { ...buy, data: `${buy.data}00` }],
  ['signSocialGliskTx', 'Only igniting and buying', glisk('claim', [WALLET], 1n)],
  ['signSocialGliskTx', 'more MON than one', ignite(25, 0, 250n * MON + 1n)],
  ['signSocialGliskTx', 'more MON than one', { ...buy, value: 250n * MON + 1n }],
  ['signSocialGliskTx', 'the ignite fee', ignite(25, 0, MON - 1n)],
  ['signSocialGliskTx', 'terms are outside', ignite(9, 0, MON)],
  ['signSocialGliskTx', 'terms are outside', ignite(10_001, 0, MON)],
  ['signSocialGliskTx', 'terms are outside', ignite(25, 3, MON)],
  ['signSocialGliskTx', 'the MON it may spend', { ...buy, value: 0n }],
  ['signSocialGliskTx', 'how many copies', glisk('buy', [ID, 0, 5n], MON)],
  ['signSocialGliskTx', 'the most the copies may cost', glisk('buy', [ID, 1, 2n ** 255n], MON)],
  ['signSocialGliskTx', 'the least it will take', glisk('sell', [ID, 1, 1n, 0n])],
  ['signSocialGliskTx', 'the least it will take', glisk('sell', [ID, 1, 0n, 1n])],
  ['signSocialGliskTx', 'the least it will take', glisk('sellForZelvar', [ID, 1, 0n, WALLET])],
  ['signSocialGliskTx', 'your own wallet only', glisk('sellForZelvar', [ID, 1, 1n, PERSONA])],
  ['signSocialGliskTx', 'your own wallet only', glisk('claim', [OTHER])],
])('%s refuses: %s (%#)', async (method, message, request) => {
  await expect(sign(method, request)).rejects.toThrow(message)
})
