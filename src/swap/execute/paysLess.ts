import { assetKey, isChainNative } from '#core/chains/nativeToken.ts'
import type { GuardVerdict } from '#guard/solana/verifySolanaMessageForSigning.ts'
import { isSameChain, paysSender } from '#swap/core/requestShape.ts'
import type { RouteRequest } from '#swap/core/route.ts'

/** Rent for the token accounts that a route opens, which comes out of the SOL that it pays. */
const RENT_ALLOWANCE = 5_000_000n

/** The guard caps what leaves; a route could stay within that and keep the money. A simulation shows only our own side. */
export function paysLess(
  { inspection, classification }: GuardVerdict,
  request: RouteRequest,
  minOut: bigint,
): boolean {
  if (!inspection || !isSameChain(request) || !paysSender(request)) return false
  const wanted = assetKey('solana', request.toToken)
  const tokens = inspection.tokenChanges
    .filter(({ mint, closed }) => !closed && assetKey('solana', mint) === wanted)
    .reduce((sum, { before, after }) => sum + after - before, 0n)
  if (!isChainNative({ chainId: 'solana', token: request.toToken })) return tokens < minOut
  const networkFee = classification.debits.find(({ kind }) => kind === 'fee')?.amount ?? 0n
  return tokens + inspection.solDelta - inspection.closedLamports + networkFee + RENT_ALLOWANCE < minOut
}
