import { getAddress, keccak256 } from 'viem'
import { estimateGas } from 'viem/actions'

import { activeChain } from '#chains/activeChain.ts'
import { evmClient } from '#chains/evm/evmClient.ts'
import { PLAIN_TRANSFER_GAS } from '#chains/evm/examineCall.ts'
import { feeCap, networkFees } from '#chains/evm/networkFees.ts'
import { tokenTransfer } from '#chains/evm/prepareEvmTransfer.ts'
import { chainById } from '#core/chains/chains.ts'
import { type NetworkFee, networkFeeOf } from '#core/chains/networkFee.ts'
import { withTimeout } from '#lib/withTimeout.ts'

export interface DepositFee extends NetworkFee {
  readonly chainId: string
}

interface DepositSource {
  readonly chainId: string
  /** "native", or the token's contract. */
  readonly token: string
  readonly from: string
  readonly amountRaw: bigint
}

/** A token's first transfer to somebody. */
const TOKEN_GAS = 65_000n

/** What a deposit from an EVM network costs beside its amount. Nothing elsewhere, and where no node says it. Never throws. */
export async function quoteDepositFee({
  chainId,
  token,
  from,
  amountRaw,
}: DepositSource): Promise<DepositFee | undefined> {
  if (chainById(chainId)?.kind !== 'evm') return undefined
  try {
    const client = evmClient(activeChain(chainId))
    const account = getAddress(from)
    // Each order has a deposit address of its own, which nobody has used.
    const to = getAddress(keccak256(account).slice(0, 42))
    const call = token === 'native' ? { to, value: amountRaw } : tokenTransfer(token, to, amountRaw)
    const [gas, fees] = await Promise.all([
      estimateGas(client, { account, ...call, prepare: false }).catch(() =>
        token === 'native' ? PLAIN_TRANSFER_GAS : TOKEN_GAS,
      ),
      networkFees(client),
    ])
    return { chainId, ...networkFeeOf(chainId, gas * feeCap(fees)) }
  } catch {
    return undefined
  }
}

/** Nobody waits for a quote because a node is slow. */
const MOST_MS = 1000

/** A quote together with the fee of its deposit, which is read meanwhile. */
export async function withDepositFee<Quote extends object>(
  quoting: Promise<Quote>,
  source: DepositSource,
): Promise<Quote & { depositFee?: DepositFee | undefined }> {
  const reading = quoteDepositFee(source)
  const quote = await quoting
  return { ...quote, depositFee: await withTimeout(reading, MOST_MS) }
}
