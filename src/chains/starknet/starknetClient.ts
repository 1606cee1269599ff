import { sureEnd } from '#chains/agreed.ts'
import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { confirmTransaction } from '#chains/sending/confirmTransaction.ts'
import { submitInTurn } from '#chains/sending/submitInTurn.ts'
import { sameStarknetAddr } from '#core/chains/starknet/starknetAddressText.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

import {
  askStarknetNode,
  hasCode,
  STARKNET_RPCS,
  starknetRpc,
  StarknetRpcError,
  TRANSACTION_NOT_FOUND,
} from './starknetRpc.ts'
import { starknetT as t } from './texts.ts'

const ALREADY_IN_MEMPOOL = 59
/** The account, its class, nonce, bounds, balance, signature, version or tip won't do. Any other error proves nothing. */
const REFUSALS: readonly unknown[] = [20, 28, 52, 53, 54, 55, 58, 61, 64, 65]

/** `hash` is the key ring's. */
export const submitStarknetInvoke = (body: object, hash: string, fetch?: Fetch): Promise<TransactionState> =>
  submit('starknet_addInvokeTransaction', { invoke_transaction: body }, hash, fetch)

export const submitStarknetDeployAccount = (
  body: object,
  hash: string,
  fetch?: Fetch,
): Promise<TransactionState> =>
  submit('starknet_addDeployAccountTransaction', { deploy_account_transaction: body }, hash, fetch)

function submit(
  method: string,
  params: object,
  hash: string,
  fetch: Fetch | undefined,
): Promise<TransactionState> {
  const offerTo = async (url: string): Promise<TransactionState> => {
    try {
      const answer = asRecord(await askStarknetNode(url, method, params, fetch))
      // Not a refusal: ours may land all the same, so it stays the one that is looked up.
      if (!sameStarknetAddr(answer['transaction_hash'], hash))
        throw new Error('Starknet RPC: another transaction hash')
    } catch (error) {
      if (error instanceof StarknetRpcError && REFUSALS.includes(error.code))
        throw new ServiceRefusal('Starknet', error.message, { cause: error })
      if (!hasCode(error, ALREADY_IN_MEMPOOL)) throw error
    }
    return { is: 'pending' }
  }
  return submitInTurn(STARKNET_RPCS, offerTo)
}

/** Waits for a block, for two minutes by default. */
export function waitStarknetTx(hash: string, fetch?: Fetch, timeoutMs = 120_000): Promise<void> {
  return confirmTransaction(() => findStarknetTx(hash, fetch), { everyMs: 2500, timeoutMs })
}

export async function findStarknetTx(hash: string, fetch?: Fetch): Promise<TransactionState> {
  const method = 'starknet_getTransactionReceipt'
  const orMissing = (error: unknown): TransactionState => {
    if (hasCode(error, TRANSACTION_NOT_FOUND)) return { is: 'missing' }
    throw error
  }
  const told = await starknetRpc(method, [hash], (receipt) => stateOf(receipt, hash), fetch).catch(orMissing)
  return sureEnd(told, { rpcs: STARKNET_RPCS }, (_, node) =>
    askStarknetNode(node, method, [hash], fetch).then((receipt) => stateOf(receipt, hash), orMissing),
  )
}

function stateOf(receipt: unknown, hash: string): TransactionState {
  const { transaction_hash, execution_status, revert_reason } = asRecord(receipt)
  if (!sameStarknetAddr(transaction_hash, hash))
    throw new TypeError('Starknet RPC: a receipt of another transaction')
  if (execution_status !== 'REVERTED') return { is: execution_status === 'SUCCEEDED' ? 'done' : 'pending' }
  const cause = new Error(asText(revert_reason).slice(0, 200))
  return { is: 'reverted', error: new UserError(t('err.reverted'), { cause }) }
}
