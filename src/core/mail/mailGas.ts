import { MAIL_BUCKET_SIZES } from './padding.ts'

const BASE_GAS = 21_000
const EXECUTION_GAS = 30_000
const TOP_UP_MESSAGES = 200n
const LEAST_TOP_UP_WEI = 50_000_000_000_000_000n

/** The gas of `post(bucket, payload)`: the standard cost, or the calldata floor of EIP-7623 where that is higher. */
export function mailPostGas(payloadBytes: number, executionGas = 5000): bigint {
  const calldataBytes = 100 + Math.ceil(payloadBytes / 32) * 32
  // A zero byte is one token and any other four; one byte of ciphertext in 256 is zero.
  const payloadTokens = 4 * Math.ceil((payloadBytes * 255) / 256) + Math.floor(payloadBytes / 256)
  const otherTokens = 32 + (calldataBytes - payloadBytes - 8)
  return BigInt(BASE_GAS + Math.max(10 * (payloadTokens + otherTokens), executionGas + 16 * payloadBytes))
}

/** With what the contract itself uses. */
export function mailPostGasEstimate(payloadBytes: number): bigint {
  return mailPostGas(payloadBytes, EXECUTION_GAS)
}

/** How many short messages the mail key's balance pays for, and what to top it up with. */
export function mailBudget(
  balanceWei: bigint,
  gasPriceWei: bigint,
): { messagesLeft: number; suggestedWei: bigint } {
  const perMessage = mailPostGasEstimate(MAIL_BUCKET_SIZES[0]) * (gasPriceWei > 0n ? gasPriceWei : 1n)
  const topUp = perMessage * TOP_UP_MESSAGES
  return {
    messagesLeft: Number(balanceWei / perMessage),
    suggestedWei: topUp > LEAST_TOP_UP_WEI ? topUp : LEAST_TOP_UP_WEI,
  }
}
