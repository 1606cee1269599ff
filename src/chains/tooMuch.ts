import { type HeldCoin, movableRaw } from '#core/chains/gasReserve.ts'

import { sendingT } from './texts.ts'

/** Why an amount can't leave: `missing` says that it isn't there. Nothing where it can. */
export function tooMuch(
  held: Pick<HeldCoin, 'raw' | 'kept'>,
  amount: bigint,
  missing: string,
): string | undefined {
  if (amount <= movableRaw(held)) return undefined
  return amount <= held.raw ? sendingT('monadKeeps') : missing
}
