import { expect, test } from 'vitest'

import { checkFeeTransfer, type FeeTransfer } from '#core/chains/feeTransfer.ts'
import { boundOutputFee } from '#swap/core/builtInFee.ts'
import type { RouteRequest } from '#swap/core/route.ts'
import { fakeProvider, quoteOf, ROUTER, STRANGER, trade } from '#swap/testing/trades.ts'

import { withBuiltInFee } from './withBuiltInFee.ts'

const curated = trade('1 USDC monad', 'MON')
const uncurated = { ...curated, fromToken: ROUTER }

/** Through a provider that pays double. */
async function quoted(request: RouteRequest, bps?: number) {
  const doubling = fakeProvider('double', ({ amountRaw }) => quoteOf('double', amountRaw * 2n))
  const quote = await withBuiltInFee(doubling, bps).quote(request)
  const fee = quote?.execution.kind === 'evm' ? quote.execution.feeTransfer : undefined
  return { swapped: doubling.asked[0]?.amountRaw, out: quote?.outAmountRaw, fee, lines: quote?.fees }
}

test.each([
  ['a curated input', curated],
  ['a payment to someone else', { ...uncurated, toAddress: STRANGER }],
  ['a bridge', { ...uncurated, toChainId: 'base' }],
  ['two uncurated tokens', { ...uncurated, toToken: STRANGER }],
])('%s pays from the input', async (_, request) => {
  const { swapped, out, fee } = await quoted(request)
  expect([swapped, out]).toEqual([996_000n, 1_992_000n])
  expect(fee).toMatchObject({ side: 'input', token: request.fromToken, amount: 4000n })
  expect(checkFeeTransfer(fee as FeeTransfer, { inputAmountRaw: 1_000_000n })).toBeUndefined()
})

test('an uncurated token sold for a curated one pays from what really arrives', async () => {
  const { swapped, out, fee, lines } = await quoted(uncurated, 35)
  expect([swapped, out]).toEqual([1_000_000n, 1_993_000n])
  expect(lines).toEqual([{ label: 'ZELVAR fee (0.35%)', amountUi: 7000, symbol: 'MON' }])
  const bounded = (received: bigint) => boundOutputFee(fee as FeeTransfer, received)
  expect(bounded(9_000_000n)).toMatchObject({ token: 'native', amount: 7000n, basisRaw: 2_000_000n })
  expect(bounded(1_000_000n)).toMatchObject({ amount: 3500n, basisRaw: 1_000_000n })
  expect([bounded(285n), bounded(-1n)]).toEqual([undefined, undefined])
})

test.each([{ amountRaw: 249n }, { feeFree: true }, { waiveBuiltInFee: true }])(
  '%o carries no fee',
  async (change) => {
    const request = { ...curated, ...change }
    expect(await quoted(request)).toMatchObject({ swapped: request.amountRaw, fee: undefined, lines: [] })
  },
)

test('a Solana route has no room for a fee transfer', async () => {
  const solana = fakeProvider('s', () =>
    quoteOf('s', 5000n, { execution: { kind: 'solana', txBase64: 'AA==' } }),
  )
  expect(await withBuiltInFee(solana).quote(curated)).toBeUndefined()
})
