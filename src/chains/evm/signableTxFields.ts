const SIGNABLE = [
  'to',
  'data',
  'value',
  'gas',
  'nonce',
  'chainId',
  'type',
  'gasPrice',
  'maxFeePerGas',
  'maxPriorityFeePerGas',
  'maxFeePerBlobGas',
  'accessList',
  'authorizationList',
  'blobVersionedHashes',
] as const

/**
 * Of a request that the toolkit prepared, only what a signature covers: the rest holds functions, which can't cross to
 * the signing worker. `sendCall` needs none of this.
 */
export function signableTxFields<Request extends object>(
  request: Request,
): Pick<Request, Extract<(typeof SIGNABLE)[number], keyof Request>> {
  const entries = Object.entries(request).filter(
    ([name, value]) =>
      (SIGNABLE as readonly string[]).includes(name) && value !== undefined && value !== null,
  )
  return Object.fromEntries(entries) as Request
}
