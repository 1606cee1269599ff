import { type Abi, type Hex, decodeErrorResult, isHex, parseAbi } from 'viem'

import { causesOf } from '#chains/errorTexts.ts'

/** How the usual token contracts say no, and LI.FI's and 0x's when a swap brings less than its minimum. */
const COMMON_ERRORS = parseAbi([
  'error ERC20InsufficientBalance(address sender, uint256 balance, uint256 needed)',
  'error ERC20InsufficientAllowance(address spender, uint256 allowance, uint256 needed)',
  'error ERC20InvalidReceiver(address receiver)',
  'error ERC721InsufficientApproval(address operator, uint256 tokenId)',
  'error ERC721NonexistentToken(uint256 tokenId)',
  'error ERC2612ExpiredSignature(uint256 deadline)',
  'error EnforcedPause()',
  'error InsufficientBalance()',
  'error AccessControlUnauthorizedAccount(address account, bytes32 neededRole)',
  'error OwnableUnauthorizedAccount(address account)',
  'error SafeERC20FailedOperation(address token)',
  'error CumulativeSlippageTooHigh(uint256 minAmount, uint256 receivedAmount)',
  'error TooMuchSlippage(address token, uint256 expected, uint256 actual)',
])

export interface Revert {
  /** A custom error's name, the contract's own text, or "". */
  readonly reason: string
  /** What a custom error carries. */
  readonly args: readonly unknown[]
}

/**
 * Why a contract reverted; `undefined` when the call failed for another reason, such as a node that doesn't answer.
 * `abi` names the errors of the contract at hand.
 */
export function decodeRevert(error: unknown, abi: Abi = []): Revert | undefined {
  const causes = causesOf(error)
  const data = causes.map(findRevertData).find((found) => found !== undefined)
  const decoded = data && decode(data, abi)
  if (decoded) return decoded
  const said = causes
    .flatMap(({ details, message }) => [details, message])
    .find((text): text is string => typeof text === 'string' && /\brevert/i.test(text))
  if (said === undefined) return data && { reason: '', args: [] }
  const [, reason = ''] =
    /\brevert(?:ed)?(?: with (?:the following )?reason(?: string)?)?:?[ \n]+['"]?([^'"\n]+)/i.exec(said) ?? []
  return { reason: reason.trim(), args: [] }
}

/** Of a custom error that neither `abi` nor the list above declares. */
export function revertSelector(error: unknown, abi: Abi = []): Hex | undefined {
  const data = causesOf(error).map(findRevertData).find(Boolean)
  return data && !decode(data, abi) ? (data.slice(0, 10).toLowerCase() as Hex) : undefined
}

export const revertReason = (error: unknown): string | undefined => decodeRevert(error)?.reason

function decode(data: Hex, abi: Abi): Revert | undefined {
  try {
    const { errorName, ...decoded } = decodeErrorResult({ abi: [...abi, ...COMMON_ERRORS], data })
    const args = (decoded.args as readonly unknown[] | undefined) ?? []
    const isBuiltIn = errorName === 'Error' || errorName === 'Panic'
    return isBuiltIn ? { reason: String(args[0]), args: [] } : { reason: errorName, args }
  } catch {
    return undefined
  }
}

/** Nodes put what the contract returned into the error itself or one level deeper. */
function findRevertData({ data }: Record<string, unknown>): Hex | undefined {
  const found = typeof data === 'object' && data !== null ? (data as { data?: unknown }).data : data
  return isHex(found) && found.length >= 10 ? found : undefined
}
