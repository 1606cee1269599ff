import {
  encodeFunctionData,
  parseGwei,
  parseTransaction,
  recoverMessageAddress,
  toFunctionSelector,
  zeroAddress,
} from 'viem'
import { createSiweMessage } from 'viem/siwe'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

import { LENS_ACCOUNT_ABI, LENS_CHAIN } from '#core/social/lens/lensDeployment.ts'
import { WALLET_PERSONA } from '#core/social/limits.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { Hex } from '#lib/encoding/hex.ts'

const keyring = await fakeKeyring()
const ME = 'hd:w1:0'
const PERSONA = await keyring.socialAddress(ME, 0)
const OTHER: Hex = `0x${'ab'.repeat(20)}`
const FIELDS = {
  type: 'eip1559',
  chainId: 232,
  to: OTHER,
  nonce: 1,
  maxFeePerGas: parseGwei('50'),
  maxPriorityFeePerGas: 1n,
}

describe('signing in', () => {
  const TEXT = createSiweMessage({
    domain: 'localhost:5173',
    address: PERSONA,
    statement: `Sign in with Ethereum to ${LENS_CHAIN.app}`,
    uri: 'http://localhost:5173/',
    version: '1',
    chainId: 232,
    nonce: 'nonce000',
    issuedAt: new Date('2026-03-01T12:00:00Z'),
  }).replace('nonce000', '01234567-89ab-cdef-0123-456789abcdef')
  const login = (text: string, chainId = 232) => keyring.signLensLogin(ME, 0, chainId, text)

  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-01T12:10:00Z') })
  })
  afterEach(() => {
    vi.useRealTimers()
  })

  test.each(['12:00:00Z', '13:20:00.000999999+01:00', '12:10:00.5Z'])(
    'a text of %s is signed',
    async (time) => {
      const message = TEXT.replace('12:00:00.000Z', time)
      expect(await recoverMessageAddress({ message, signature: await login(message) })).toBe(PERSONA)
    },
  )

  test.each([
    ['not the sign-in text', 'Version', 'V'.repeat(600)],
    ['unexpected lines', '000Z', '000Z\nResources:'],
    ['first line', 'wants', 'needs'],
    ['it is for another site', 'localhost:5173', 'localhost.example'],
    ['it is for another address', PERSONA, OTHER],
    ['unexpected lines', '\n\nURI', '\n \nURI'],
    ['it is for another Lens app', LENS_CHAIN.app, OTHER],
    ['its address does not match its site', '5173/', '5173@evil.example'],
    ['its address does not match its site', '5173/', '5173/path'],
    ['version', 'Version: 1', 'Version: 2'],
    ['it is for another chain', 'ID: 232', 'ID: 1'],
    ['nonce', '-cdef-', '-CDEF-'],
    ['time', 'T12', 'T25'],
    ['it is not fresh', '12:00:00', '11:59:59'],
    ['it is not fresh', '12:00:00', '12:20:01'],
  ])('is refused: %s (%#)', async (reason, from, to) => {
    await expect(login(TEXT.replaceAll(from, to))).rejects.toThrow(`this persona will sign: ${reason}`)
  })

  test('only on the known network', async () => {
    await expect(login(TEXT, 143)).rejects.toThrow('not a Lens network')
  })
})

describe('an action', () => {
  const CREATE_POST = toFunctionSelector(
    'createPost((address,string,uint256,uint256,uint256,(address,bytes32,(bool,(bytes32,bytes)[]),(bytes4,bool,bool)[])[],(bytes32,bytes)[]),(bytes32,bytes)[],(address,bytes32,(bytes32,bytes)[])[],(address,bytes32,(bytes32,bytes)[])[],(address,bytes32,(bytes32,bytes)[])[])',
  )
  const FOLLOW = toFunctionSelector(
    'follow(address,address,(bytes32,bytes)[],(address,bytes32,(bytes32,bytes)[])[],(address,bytes32,(bytes32,bytes)[])[],(bytes32,bytes)[])',
  )
  const UNFOLLOW = toFunctionSelector(
    'unfollow(address,address,(bytes32,bytes)[],(address,bytes32,(bytes32,bytes)[])[])',
  )
  const action = (target: Hex, inner: Hex, value = 0n) => ({
    ...FIELDS,
    gas: 20_000_000n,
    data: encodeFunctionData({ abi: LENS_ACCOUNT_ABI, args: [target, value, inner] }),
  })
  const post = action(LENS_CHAIN.feed, CREATE_POST)
  const sign = (request: object) => keyring.signLensTx(ME, 0, request as never)

  test.each([post, action(LENS_CHAIN.graph, FOLLOW), action(LENS_CHAIN.graph, `${UNFOLLOW}00`)])(
    'posts, follows or unfollows (%#)',
    async (request) => {
      expect(parseTransaction(await sign(request))).toMatchObject(request)
    },
  )

  test.each([
    ['not a Lens network', { chainId: 143 }],
    ['only a plain call', { paymaster: OTHER }],
    ['only a plain call', { customSignature: '0x' }],
    ['no account', { to: zeroAddress }],
    ['it sends value', { value: 1n }],
    ['nonce', { nonce: 0.5 }],
    ['gas limit out of range', { gas: 20_000_001n }],
    ['fee out of range', { maxFeePerGas: parseGwei('50') + 1n }],
    ['calldata$', action(LENS_CHAIN.feed, `${CREATE_POST}${'00'.repeat(200_000)}`)],
    ['not an account call', { data: CREATE_POST }],
    ['not in its plain form', { data: `${post.data}00` }],
    ['would send value', action(LENS_CHAIN.feed, CREATE_POST, 1n)],
    ['something that is not Lens', action(LENS_CHAIN.namespace, CREATE_POST)],
    ['other than post or follow', action(LENS_CHAIN.graph, CREATE_POST)],
    ['other than post or follow', action(LENS_CHAIN.feed, '0x')],
  ])('is refused: %s (%#)', async (reason, change) => {
    await expect(sign({ ...post, ...change })).rejects.toThrow(new RegExp(reason))
  })
})

describe('a withdrawal', () => {
  const transfer = { ...FIELDS, gas: 2_000_000n, value: 5n }
  const sign = (change: object, persona = 0) =>
    keyring.signLensWithdraw(ME, persona, { ...transfer, ...change } as never)

  test("is a persona's plain transfer", async () => {
    expect(parseTransaction(await sign({}))).toMatchObject(transfer)
    await expect(sign({}, WALLET_PERSONA)).rejects.toThrow('That is your wallet')
  })

  test.each([
    ['not a Lens network', { chainId: 143 }],
    ['a plain transfer', { factoryDeps: [] }],
    ['a plain transfer', { data: '0x01' }],
    ['needs a nonce', { nonce: undefined }],
    ['gas limit is outside', { gas: 2_000_001n }],
    ['network fee is outside', { maxFeePerGas: parseGwei('50') + 1n }],
  ])('is refused: %s (%#)', async (message, change) => {
    await expect(sign(change)).rejects.toThrow(message)
  })
})
