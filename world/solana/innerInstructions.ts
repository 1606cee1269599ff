import { getBase58Decoder } from '@solana/kit'

import type { InnerCall } from './models.ts'

/** Inner instructions as a simulation reports them. */
export function showInnerCalls(inner: readonly (readonly InnerCall[])[]): object[] {
  return inner.flatMap((calls, index) => (calls.length > 0 ? [{ index, instructions: calls.map(show) }] : []))
}

function show({ program, accounts, data, depth }: InnerCall): object {
  return { programId: program, accounts, data: getBase58Decoder().decode(data), stackHeight: depth }
}
