/*
 * Times one complete version 1 proof over a made-up account, with fixed small secrets and no chain
 * read. The account and its single deposit go through the same opening, witness and output checks
 * as a real update, so a broken circuit or prover makes it throw instead of returning a time.
 */
import { grumpkinPublicKey } from '#core/privacy/confidential/grumpkin.ts'
import { PENDING_KIND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { proverThreads } from '#lib/circuits/ProverHome.ts'

import { proveCircuit } from './proveCircuit.ts'
import { openPendingV1, viewBalanceV1 } from './v1/accountV1.ts'
import { buildWitnessV1, checkOutputsV1 } from './v1/updateV1.ts'

const keyOf = (viewSecret: bigint) => ({ viewSecret, ...grumpkinPublicKey(viewSecret) })

/** How long this device takes for a circuit proof, and on how many threads. Nothing is sent. */
export async function circuitSelfTest(
  onStep?: (doing: string) => void,
): Promise<{ ms: number; threads: number }> {
  const key = keyOf(7n)
  const context = 1n
  // Nonce 0 makes viewBalanceV1 skip the commitment comparison, so a zero commit passes. Head 0
  // matches the index that the deposit gets.
  const state = { commit: 0n, selfCt: 0n, nonce: 0n, head: 0n, tail: 1n }
  const deposit = { kindAndValue: (BigInt(PENDING_KIND.CLEAR) << 254n) | 1000n, ephX: 0n, ct0: 0n, ct1: 0n }
  const unconsumed = openPendingV1(key, 0n, [deposit])
  const read = { state, context, unconsumed, view: viewBalanceV1(key, state, context, unconsumed) }
  const send = { to: `0x${'1'.padStart(40, '0')}`, key: grumpkinPublicKey(11n), amount: 250n } as const
  const witness = buildWitnessV1(key, read, { send }, { noteBlinding: 1n, oneTime: 2n })
  // The time covers loading the circuit, proving and checking, but not building the witness.
  const startedAt = performance.now()
  const { returned } = await proveCircuit('v1', witness.inputs, onStep)
  checkOutputsV1(key, read, witness, returned)
  return { ms: Math.round(performance.now() - startedAt), threads: proverThreads() }
}
