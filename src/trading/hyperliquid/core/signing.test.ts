import { encode } from '@msgpack/msgpack'
import {
  ApproveBuilderFeeTypes,
  CancelRequest,
  OrderRequest,
  UpdateLeverageRequest,
  UserSetAbstractionTypes,
  Withdraw3Types,
} from '@nktkas/hyperliquid/api/exchange'
import {
  canonicalize,
  createL1ActionHash,
  signL1Action,
  signUserSignedAction,
} from '@nktkas/hyperliquid/signing'
import type { TypedDataDefinition } from 'viem'
import { privateKeyToAccount } from 'viem/accounts'
import { expect, test } from 'vitest'

import { randomOf } from '#lib/randomOf.ts'
import type { TypedData } from '#trading/perps/core/typedData.ts'

import {
  type HlOrderRequest,
  approveBuilderFeeAction,
  cancelAction,
  orderAction,
  setAbstractionAction,
  updateLeverageAction,
  withdrawAction,
} from './actions.ts'
import { msgpack } from './msgpack.ts'
import { actionHash, l1TypedData, splitSignature, userTypedData } from './signing.ts'

const wallet = privateKeyToAccount(`0x${'42'.repeat(32)}`)
const NONCE = 1_798_300_000_123
const signed = async (data: TypedData) =>
  splitSignature(await wallet.signTypedData(JSON.parse(JSON.stringify(data)) as TypedDataDefinition))

function randomAction(seed: number) {
  const random = randomOf(seed)
  const flip = () => random() < 0.5
  const whole = (bits: number) => Math.floor(2 ** (random() * bits))
  const decimal = () => `${whole(20)}.${whole(16)}1`
  const order = (): HlOrderRequest => ({
    asset: whole(18),
    isBuy: flip(),
    px: decimal(),
    sz: decimal(),
    reduceOnly: flip(),
    kind: flip() ? { tif: flip() ? 'Gtc' : 'Ioc' } : { triggerPx: decimal(), tpsl: flip() ? 'tp' : 'sl' },
  })
  if (seed % 3 === 0) return { action: cancelAction(whole(18), whole(52)), schema: CancelRequest }
  if (seed % 3 === 1)
    return { action: updateLeverageAction(whole(18), flip(), whole(8)), schema: UpdateLeverageRequest }
  const orders = Array.from({ length: whole(5) }, order)
  return { action: orderAction(orders, flip() ? 'na' : 'normalTpsl', flip()), schema: OrderRequest }
}

test('random actions have the bytes, the key order and the hash that independent libraries give them', () => {
  for (let seed = 0; seed < 600; seed++) {
    const { action, schema } = randomAction(seed)
    expect(msgpack(action), `seed ${seed}`).toEqual(encode(action))
    const theirs = createL1ActionHash({
      action: canonicalize(schema.entries.action, action),
      nonce: NONCE + seed,
    })
    expect(actionHash(action, NONCE + seed), `seed ${seed}`).toBe(theirs)
  }
})

test('every form changes at its boundary', () => {
  const around = (...sizes: number[]) => sizes.flatMap((size) => [size - 1, size])
  const values = [
    null,
    'é€',
    ...around(128, 256, 65_536, 2 ** 32),
    ...around(32, 256).map((length) => 'x'.repeat(length)),
    ...around(16).map((length) => Array.from({ length }, () => true)),
    ...around(16).map((length) => Object.fromEntries(Array.from({ length }, (_, at) => [`k${at}`, at]))),
  ]
  for (const value of values) expect(msgpack(value)).toEqual(encode(value))
})

test.each([1.5, -1, 2 ** 53, 2n ** 64n, { a: undefined }, 'x'.repeat(65_536)])(
  'value %# is never encoded',
  (value) => {
    expect(() => msgpack(value)).toThrow(/^msgpack: /)
  },
)

test.each([true, false])(
  'a trading action is signed as the library signs it (main network: %s)',
  async (mainnet) => {
    const { action } = randomAction(5)
    const theirs = await signL1Action({ wallet, action, nonce: NONCE, isTestnet: !mainnet })
    expect(await signed(l1TypedData(action, NONCE, mainnet))).toEqual(theirs)
  },
)

test.each([
  ['HyperliquidTransaction:Withdraw', withdrawAction(wallet.address, '12.30', NONCE), Withdraw3Types],
  [
    'HyperliquidTransaction:UserSetAbstraction',
    setAbstractionAction(wallet.address, 'unifiedAccount', NONCE),
    UserSetAbstractionTypes,
  ],
  ['HyperliquidTransaction:ApproveBuilderFee', approveBuilderFeeAction(NONCE), ApproveBuilderFeeTypes],
] as const)('%s is signed as the library signs it', async (type, action, types) => {
  expect(await signed(userTypedData(type, action))).toEqual(
    await signUserSignedAction({ wallet, action, types }),
  )
})

test('a signature’s last byte becomes 27 or 28, and a short one is refused', () => {
  expect(splitSignature(`0x${'ab'.repeat(64)}01`).v).toBe(28)
  expect(() => splitSignature(`0x${'ab'.repeat(64)}`)).toThrow('unexpected signature length')
})
