import { concatHex, encodeAbiParameters, encodeFunctionData, keccak256, parseAbi, stringToHex } from 'viem'
import {
  entryPoint07Address,
  getUserOperationHash,
  toUserOperation,
  type UserOperation,
} from 'viem/account-abstraction'
import { beforeAll, describe, expect, test, vi } from 'vitest'

import { type PackedUserOp, packUint128Pair } from '#core/chains/evm/userOperation.ts'
import { c10Verify } from '#core/pq/c10/c10.ts'
import { encodePqExecute, encodePqRotate, pqAccountInitCode } from '#core/pq/pqAccount.ts'
import type { PqPublicKey } from '#core/pq/pqPublicKey.ts'
import type { PqAccountInfo } from '#keyring/protocol/pq.ts'
import { testContext } from '#keyring/worker/testing/testContext.ts'
import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'

import { pqAccountInfo, signPqUserOp } from './signPqUserOp.ts'

const ME = 'hd:w1:0'
const NOW = 1_700_000_000
const GWEI = 10n ** 9n
const FRIEND = '0x000000000000000000000000000000000000dEaD'
const context = await testContext()

let own: PqAccountInfo
let valid: PackedUserOp
beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW * 1000 })
  own = await pqAccountInfo(context, ME, 4, 'monad')
  valid = {
    sender: own.address,
    nonce: '7',
    initCode: pqAccountInitCode(own.root, own.hot0),
    callData: encodePqExecute([{ to: FRIEND, value: 5n, data: '0x' }]),
    accountGasLimits: packUint128Pair(450_000n, 8_000_000n),
    preVerificationGas: '200000',
    gasFees: packUint128Pair(2n * GWEI, 150n * GWEI),
    paymasterAndData: '0x',
  }
})

interface Ask {
  op?: Partial<PackedUserOp>
  role?: number
  keyIndex?: number
  validUntil?: number
  network?: string
}
const sign = ({ op, role = 0, keyIndex = 4, validUntil = NOW + 3600, network = 'monad' }: Ask = {}) =>
  signPqUserOp(context, ME, { ...valid, ...op }, role, keyIndex, validUntil, network)

/** Rebuilds what was signed from viem alone. */
function isSignedBy(key: PqPublicKey, signature: Hex, op: PackedUserOp, role: number, chainId: number) {
  const userOpHash = getUserOperationHash({
    chainId,
    entryPointAddress: entryPoint07Address,
    entryPointVersion: '0.7',
    userOperation: toUserOperation({
      ...op,
      nonce: BigInt(op.nonce),
      preVerificationGas: BigInt(op.preVerificationGas),
      signature: '0x',
    } as never) as UserOperation<'0.7'>,
  })
  const digest = keccak256(
    encodeAbiParameters(
      ['bytes32', 'uint256', 'address', 'uint8', 'uint48', 'bytes32'].map((type) => ({ type })),
      [
        keccak256(stringToHex('ZelvarPQAccount.v1')),
        BigInt(chainId),
        op.sender,
        role,
        NOW + 3600,
        userOpHash,
      ],
    ),
  )
  const half = (word: Hex) => hexToBytes(word).subarray(0, 16)
  const bytes = hexToBytes(signature)
  expect([bytes.length, bytes[0], Number(`0x${signature.slice(4, 16)}`)]).toEqual([4015, role, NOW + 3600])
  return c10Verify(
    { pkSeed: half(key.pkSeed), pkRoot: half(key.pkRoot) },
    hexToBytes(digest),
    bytes.subarray(7),
  )
}

test('calls are signed by the everyday key of the index, up to the last second and unit of gas', async () => {
  expect(isSignedBy(own.hot, await sign(), valid, 0, 143)).toBe(true)
})

test('a rotation to the next key is signed by the root key', async () => {
  const op = { ...valid, initCode: '0x', callData: encodePqRotate(own.nextHot, 5) } as const
  expect(isSignedBy(own.root, await sign({ op, role: 1 }), op, 1, 143)).toBe(true)
})

test('the two networks have keys and an address of their own', async () => {
  const there = await pqAccountInfo(context, ME, 0, 'ethereum')
  expect(there.address).not.toBe(own.address)
  expect(there.hot).toEqual(there.hot0)
  await expect(sign({ network: 'ethereum' })).rejects.toThrow('for another account')
  const op = { sender: there.address, initCode: '0x' } as const
  await expect(sign({ op, network: 'ethereum' })).rejects.toThrow('ceiling')
})

describe('refused is', () => {
  const asked: Record<string, [string, () => Ask]> = {
    'an unknown network': ['unknown post-quantum network', () => ({ network: 'base' })],
    'a name that every object has': ['unknown post-quantum network', () => ({ network: 'toString' })],
    'half a key index': ['Bad key index', () => ({ keyIndex: 0.5 })],
    'what has expired': ['bad expiry', () => ({ validUntil: NOW })],
    'what is valid too long': ['bad expiry', () => ({ validUntil: NOW + 3601 })],
    'another account': ['for another account', () => ({ op: { sender: FRIEND } })],
    'a paymaster': ['no paymaster', () => ({ op: { paymasterAndData: FRIEND } })],
    'the creation of another account': [
      'deploys something else',
      () => ({ op: { initCode: pqAccountInitCode(own.root, own.hot) } }),
    ],
    'a short gas field': ['bad gas fields', () => ({ op: { gasFees: '0x01' } })],
    'too much gas for the check': [
      'ceiling',
      () => ({ op: { accountGasLimits: packUint128Pair(1_000_001n, 1n) } }),
    ],
    'too much gas for the calls': [
      'ceiling',
      () => ({ op: { accountGasLimits: packUint128Pair(1n, 8_000_001n) } }),
    ],
    'too much gas beside both': ['ceiling', () => ({ op: { preVerificationGas: '500001' } })],
    'too high a fee': ['ceiling', () => ({ op: { gasFees: packUint128Pair(1n, 2000n * GWEI + 1n) } })],
    'a tip above the fee': ['ceiling', () => ({ op: { gasFees: packUint128Pair(2n, 1n) } })],
    'another function': [
      'not an account operation',
      () => ({ op: { callData: encodeFunctionData({ abi: parseAbi(['function hotKey()']) }) } }),
    ],
    'bytes behind the calls': [
      'non-canonical call data',
      () => ({ op: { callData: concatHex([valid.callData, '0x00']) } }),
    ],
    'a rotation by the everyday key': [
      'the everyday key only runs calls',
      () => ({ op: { callData: encodePqRotate(own.nextHot, 5) } }),
    ],
    'calls by the root key': ['the root key only rotates', () => ({ role: 1 })],
    'a rotation that skips a key': [
      'must go to the next key',
      () => ({ role: 1, op: { callData: encodePqRotate(own.nextHot, 6) } }),
    ],
    'a rotation to somebody else’s key': [
      'a key this wallet does not own',
      () => ({ role: 1, op: { callData: encodePqRotate(own.root, 5) } }),
    ],
    'a third role': ['unknown key role', () => ({ role: 2 })],
  }
  test.each(Object.entries(asked))('%s', async (_, [refusal, ask]) => {
    const before = context.counters().pqSessionSigns
    await expect(sign(ask())).rejects.toThrow(refusal)
    expect(context.counters().pqSessionSigns).toBe(before)
  })
})
