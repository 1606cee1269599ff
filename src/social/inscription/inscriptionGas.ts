// What writing to the inscription contract takes, without asking a node. Nodes refuse to estimate calls this large.

/** What a call that carries a chunk takes. `calldata` includes the selector. */
export function calldataGas(calldata: Uint8Array): bigint {
  let zeros = 0
  for (const byte of calldata) if (byte === 0) zeros++
  const others = calldata.length - zeros
  const asCalldata = 21_000n + BigInt(4 * zeros + 16 * others)
  const leastForData = 21_000n + 10n * BigInt(zeros + 4 * others)
  return withMargin(asCalldata + 400_060n + hashingGas(calldata.length), leastForData)
}

export function publishGas(chunks: number): bigint {
  return 500_000n + 20_000n * BigInt(chunks)
}

/** What these chunks of a post of `total` cost, in wei, for the composer's line. Supposes that no byte is zero. */
export function estimateInscriptionCost(
  chunkSizes: readonly number[],
  feePerGas: bigint,
  total = chunkSizes.length,
): bigint {
  const chunks = chunkSizes.map((size) => {
    const bytes = BigInt(size + 200)
    return withMargin(21_000n + 16n * bytes + hashingGas(size) + 400_000n, 21_000n + 40n * bytes)
  })
  const gas = chunks.reduce((sum, one) => sum + one, total > 1 ? publishGas(total) : 0n)
  return gas * feePerGas
}

function hashingGas(bytes: number): bigint {
  const words = BigInt(Math.ceil(bytes / 32))
  return 18n * words + words ** 2n / 512n
}

function withMargin(one: bigint, other: bigint): bigint {
  return ((one > other ? one : other) * 105n) / 100n + 20_000n
}
