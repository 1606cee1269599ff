import { HDKey } from '@scure/bip32'
import { ec } from 'starknet'
import { expect, test } from 'vitest'

import { starknetKey } from './starknetKeys.ts'

test('an owner key that starts with a zero byte is passed on without it, as other wallets do', () => {
  const seed = new Uint8Array(32).fill(118)
  const ownerKey = HDKey.fromMasterSeed(seed).derive("m/44'/60'/0'/0/0").privateKey ?? new Uint8Array()
  expect(ownerKey[0]).toBe(0)
  const child = HDKey.fromMasterSeed(ownerKey.subarray(1)).derive("m/44'/9004'/0'/0/1").privateKey
  const key = ec.starkCurve.grindKey(child ?? new Uint8Array())
  expect(starknetKey(seed, 1).publicKey).toBe(BigInt(ec.starkCurve.getStarkKey(key)))
})

test.each([-1, 1.5])('account %d has no key', (account) => {
  expect(() => starknetKey(new Uint8Array(64), account)).toThrow('index must be a non-negative integer')
})
