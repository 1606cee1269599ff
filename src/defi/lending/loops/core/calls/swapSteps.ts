import { encodeAbiParameters, type Hex } from 'viem'

const ROUTES = {
  NONE: 0,
  MINT_LST: 1,
  ERC4626_DEPOSIT: 2,
  ERC4626_REDEEM: 3,
  CURVE: 4,
  AGGREGATOR: 5,
  PENDLE: 6,
}

/** With `amountIn` 0 it uses all that the router holds. */
export interface SwapStep {
  readonly route: number
  readonly amountIn: bigint
  readonly minOut: bigint
  readonly data: Hex
}

const step = (route: number, minOut: bigint, amountIn = 0n, data: Hex = '0x'): SwapStep => ({
  route,
  amountIn,
  minOut,
  data,
})

export const noSwap = (): SwapStep => step(ROUTES.NONE, 0n)
export const mintLstStep = (minOut: bigint): SwapStep => step(ROUTES.MINT_LST, minOut)
export const vaultDepositStep = (minOut: bigint): SwapStep => step(ROUTES.ERC4626_DEPOSIT, minOut)
export const vaultRedeemStep = (minOut: bigint, amountIn = 0n): SwapStep =>
  step(ROUTES.ERC4626_REDEEM, minOut, amountIn)

export const curveStep = (i: number, j: number, minOut: bigint, amountIn = 0n): SwapStep =>
  step(
    ROUTES.CURVE,
    minOut,
    amountIn,
    encodeAbiParameters([{ type: 'int128' }, { type: 'int128' }], [BigInt(i), BigInt(j)]),
  )

const outsideStep =
  (route: number, name: string) =>
  (amountIn: bigint, minOut: bigint, calldata: Hex): SwapStep => {
    if (amountIn === 0n) throw new Error(`${name} swaps need the exact amountIn baked into their calldata`)
    return step(route, minOut, amountIn, calldata)
  }

export const aggregatorStep = outsideStep(ROUTES.AGGREGATOR, 'aggregator')
export const pendleStep = outsideStep(ROUTES.PENDLE, 'pendle')

export function assertMinOut({ route, minOut }: SwapStep, side: 'entry' | 'exit'): void {
  if (route !== ROUTES.NONE && minOut <= 0n) throw new Error(`${side}: minOut is mandatory`)
}
