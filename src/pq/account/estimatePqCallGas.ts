import { toFunctionSelector } from 'viem'
import { call, estimateGas } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { revertReason } from '#chains/evm/revertReason.ts'
import { isTokenTransfer, returnsFalse } from '#chains/evm/tokenAnswer.ts'
import { sendingT } from '#chains/texts.ts'
import { ENTRY_POINT_V07 } from '#core/chains/evm/userOperation.ts'
import { encodePqExecute, type PqCall, pqCloneRuntimeCode } from '#core/pq/pqAccount.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'
import { pqCallGas } from '#pq/core/pqGas.ts'
import { pqT as t } from '#pq/texts.ts'

import type { PqAccountState } from './loadPqAccount.ts'

/** The gas limit for a batch. Rejects when the batch would revert, as the account would run it now. */
export async function estimatePqCallGas(
  { net, address, deployed }: Pick<PqAccountState, 'net' | 'address' | 'deployed'>,
  calls: readonly PqCall[],
): Promise<bigint> {
  const chain = activeChain(net)
  const client = evmClient(chain)
  // A new account has no code yet, so the node is asked to suppose it.
  const stateOverride = deployed ? [] : [{ address, code: pqCloneRuntimeCode() }]
  if (!deployed) {
    const probe = { to: address, data: toFunctionSelector('hotIndex()'), stateOverride }
    const answer = await call(client, probe).catch(() => undefined)
    if (answer?.data?.length !== 66) throw new UserError(t('cantCheckFirst', { network: chain.name }))
  }
  const data = encodePqExecute(calls)
  const request = { account: ENTRY_POINT_V07, to: address, data, stateOverride, prepare: false } as const
  const [estimate] = await Promise.all([
    estimateGas(client, request).catch((cause: unknown) => {
      if (revertReason(cause) === undefined) throw cause
      throw new UserError(t('wouldFail'), { code: 'would-revert', cause })
    }),
    assertTokenMoves(client, address, calls),
  ])
  return pqCallGas(estimate, calls.filter(({ value }) => value > 0n).length, net)
}

/** The account runs its calls without reading what they return, and a token may refuse a payment by returning false. */
async function assertTokenMoves(client: EvmClient, account: Hex, calls: readonly PqCall[]): Promise<void> {
  const [payment, ...others] = calls
  if (!payment || others.length > 0 || !isTokenTransfer(payment.data)) return
  const { to, data } = payment
  const tried = await call(client, { account, to, data }).catch(() => undefined)
  if (returnsFalse(data, tried?.data))
    throw new UserError(sendingT('tokenDeclined'), { code: 'token-declined' })
}
