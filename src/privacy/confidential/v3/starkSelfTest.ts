/*
 * Measures how long this device takes to prove one small update with fixed inputs, touching no
 * account and sending nothing. A failure to build or prove rejects the promise.
 */
import { MONAD_CHAIN_ID } from '#core/chains/evm/monadChainId.ts'
import { PENDING_KIND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { proveOnDevice } from '#privacy/prover/proveOnDevice.ts'

import { buildBalanceUpdate } from './buildBalanceUpdate.ts'

/**
 * Padded with zeros to the 40 digits an address needs.
 */
const WRAPPER = `0x${'c3'.padStart(40, '0')}`
const ACCOUNT = `0x${'a1'.padStart(40, '0')}`

export async function starkSelfTest(onProgress?: (doing: string) => void): Promise<{ ms: number }> {
  // A fresh account folds in 1000n and withdraws 250n, which leaves 750n.
  const update = buildBalanceUpdate({
    chainId: MONAD_CHAIN_ID,
    wrapper: WRAPPER,
    account: ACCOUNT,
    secret: 7n,
    state: { commit: 0n, nonce: 0n, balance: 0n },
    entries: [{ kind: PENDING_KIND.CLEAR, value: 1000n }],
    withdraw: { to: ACCOUNT, amount: 250n },
  })
  // Taken after the update is built, so the result covers proving alone.
  const startedAt = performance.now()
  await proveOnDevice(update, onProgress)
  return { ms: Math.round(performance.now() - startedAt) }
}
