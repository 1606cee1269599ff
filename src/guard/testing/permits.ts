/** USDC on Base. */
export const TOKEN = '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'
export const SPENDER = '0x1111111254EEB25477B68fb85Ed929f73A960582'
/** 15 January 2030, at noon. */
export const DEADLINE = 1_894_708_800

/**
 * `permit2` finds the shape of a message by looking for "Batch", "Transfer" and "Witness" in these
 * names, so their spelling matters.
 */
export const PERMIT2_KINDS = [
  'PermitSingle',
  'PermitBatch',
  'PermitTransferFrom',
  'PermitBatchTransferFrom',
  'PermitWitnessTransferFrom',
  'PermitBatchWitnessTransferFrom',
] as const

/** "address token,uint256 amount" as typed data declares it. */
export const fields = (list: string) =>
  list.split(',').map((field) => ({ name: field.split(' ')[1], type: field.split(' ')[0] }))

/** An honest signature for 1.5 USDC, in the types of Permit2's contracts. A batch names the token `count` times. */
export function permit2(kind: (typeof PERMIT2_KINDS)[number], { amount = '1500000', count = 2 } = {}) {
  // For 'PermitBatch' the member's type becomes `PermitDetails[]`; for 'PermitSingle' it stays
  // `PermitDetails`.
  const list = kind.includes('Batch') ? '[]' : ''
  // A batch repeats one and the same object, so a test that changes one entry of the message
  // changes them all. A `count` of 0 gives an empty batch.
  const entries = (entry: object) => (list ? Array.from({ length: count }, () => entry) : entry)
  const types: Record<string, ReturnType<typeof fields>> = {}
  const message: Record<string, unknown> = { spender: SPENDER }
  if (kind.includes('Transfer')) {
    const witness = kind.includes('Witness') ? ',bytes32 order' : ''
    types[kind] = fields(
      `TokenPermissions${list} permitted,address spender,uint256 nonce,uint256 deadline${witness}`,
    )
    types['TokenPermissions'] = fields('address token,uint256 amount')
    Object.assign(message, { permitted: entries({ token: TOKEN, amount }), nonce: 0, deadline: DEADLINE })
    // 'ab' 32 times makes 64 hex digits, the 32 bytes that `bytes32` needs.
    if (witness) message['order'] = `0x${'ab'.repeat(32)}`
  } else {
    types[kind] = fields(`PermitDetails${list} details,address spender,uint256 sigDeadline`)
    // The names must match the keys of `details` below. The amount is a uint160 here, but a
    // uint256 in the transfer kinds.
    types['PermitDetails'] = fields('address token,uint160 amount,uint48 expiration,uint48 nonce')
    const details = entries({ token: TOKEN, amount, expiration: DEADLINE, nonce: 0 })
    Object.assign(message, { details, sigDeadline: DEADLINE })
  }
  const domain = {
    name: 'Permit2',
    chainId: 8453,
    verifyingContract: '0x000000000022D473030F116dDEE9F6B43aC78BA3',
  }
  return { domain, primaryType: kind as string, types, message }
}
