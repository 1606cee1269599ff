import type { GuardVerdict } from '#guard/solana/verifySolanaMessageForSigning.ts'
import type { RouteRequest } from '#swap/core/route.ts'
import { simulatedSolanaDeal, solanaTerms } from './solanaDeal.ts'

/** The guard caps what leaves; a route could stay within that and keep the money. */
export function paysLess(verdict: GuardVerdict, request: RouteRequest, minOut: bigint): boolean {
  return simulatedSolanaDeal(verdict, solanaTerms(request, minOut))?.breach !== undefined
}
