import type { StarknetResourceBounds } from './starknetTransaction.ts'

/** Prices and the fee are in fri, 10^-18 STRK. */
export interface StarknetFeeEstimate {
  readonly l1GasConsumed: bigint
  readonly l1GasPrice: bigint
  readonly l2GasConsumed: bigint
  readonly l2GasPrice: bigint
  readonly l1DataGasConsumed: bigint
  readonly l1DataGasPrice: bigint
  readonly overallFee: bigint
}

/** Leaves room for the signature check, which an estimate skips, and for prices that rise before the block. */
export function boundsFromEstimate(estimate: StarknetFeeEstimate): StarknetResourceBounds {
  return {
    l1Gas: { maxAmount: halfMore(estimate.l1GasConsumed), maxPricePerUnit: estimate.l1GasPrice * 2n },
    l1DataGas: {
      maxAmount: halfMore(estimate.l1DataGasConsumed, 128n),
      maxPricePerUnit: estimate.l1DataGasPrice * 2n,
    },
    l2Gas: {
      maxAmount: halfMore(estimate.l2GasConsumed, 100_000n),
      maxPricePerUnit: halfMore(estimate.l2GasPrice),
    },
  }
}

/** In fri. */
export function maxFeeOfBounds({ l1Gas, l2Gas, l1DataGas }: StarknetResourceBounds): bigint {
  return [l1Gas, l2Gas, l1DataGas].reduce(
    (sum, { maxAmount, maxPricePerUnit }) => sum + maxAmount * maxPricePerUnit,
    0n,
  )
}

function halfMore(value: bigint, least = 0n): bigint {
  const raised = (value * 3n + 1n) / 2n
  return raised > least ? raised : least
}
