import { CallExecutionError, ContractFunctionExecutionError, ContractFunctionRevertedError } from 'viem'

/**
 * What a contract answers, or `otherwise` when it reverts or talks nonsense. A node that fails still throws: its silence
 * must not become 18 decimals, an empty balance or a burned position.
 */
export async function unlessRefused<Value, Otherwise>(
  read: Promise<Value>,
  otherwise: Otherwise,
): Promise<Value | Otherwise> {
  try {
    return await read
  } catch (error) {
    if (isRefusal(error)) return otherwise
    throw error
  }
}

function isRefusal(error: unknown): boolean {
  if (!(error instanceof ContractFunctionExecutionError)) return false
  const { cause } = error
  // viem also calls a node's "internal error" a revert, but has no data for it.
  return cause instanceof ContractFunctionRevertedError
    ? cause.raw !== undefined
    : !(cause instanceof CallExecutionError)
}
