import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { assetKey, isChainNative } from '#core/chains/nativeToken.ts'
import { guardOptionsForInput, NATIVE } from '#guard/solana/core/guardOptions.ts'
import { solCapOf } from '#guard/solana/core/spendingCaps.ts'
import type { GuardVerdict } from '#guard/solana/verifySolanaMessageForSigning.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { type Change, type Deal, dealOf, type Terms } from '#lib/terms.ts'

import { isSameChain, paysSender } from '#swap/core/requestShape.ts'
import type { RouteRequest } from '#swap/core/route.ts'

/** Rent for the token accounts that a route opens, which comes out of the SOL that it pays. */
const RENT_ALLOWANCE = 5_000_000n
/** Lamports that a swap may take beside its input: rent, and a tip for its place in the block. */
const MOST_BESIDE = 10_000_000n
/** Whoever composes a transaction sets its priority fee, too. What is above this counts as taken. */
const MOST_FEE = 5_000_000n

const networkFee = (lamports: bigint) => (lamports < MOST_FEE ? lamports : MOST_FEE)

/** What a bridge pays, or a route to somebody else, shows in no balance of ours. */
export function solanaTerms(request: RouteRequest, minOut: bigint): Terms {
  const { fromToken, fromAddress, toToken, toAddress, amountRaw } = request
  const isNative = (token: string) => isChainNative({ chainId: 'solana', token })
  const paysUs = isSameChain(request) && paysSender(request)
  // A bridge's own fee comes on top, in SOL. The guard caps it.
  const bridged = solCapOf(guardOptionsForInput(fromAddress, { mint: fromToken, amountRaw }))
  const swapped = (isNative(fromToken) ? amountRaw : 0n) + MOST_BESIDE
  return {
    gives: [
      { token: NATIVE, atMost: isSameChain(request) ? swapped : bridged },
      ...(isNative(fromToken) ? [] : [{ token: fromToken, atMost: amountRaw }]),
    ],
    gets: !paysUs
      ? []
      : isNative(toToken)
        ? [{ token: NATIVE, to: toAddress, atLeast: minOut - RENT_ALLOWANCE }]
        : [{ token: toToken, to: toAddress, atLeast: minOut }],
  }
}

interface Balances {
  readonly mint: string
  readonly before: bigint
  readonly after: bigint
  readonly closed: boolean
}

/** Lamports from accounts that were closed aren't bought: what was in them was the owner's. */
function movesOf(owner: string, tokens: readonly Balances[], lamports: bigint): Change[] {
  const bought = tokens.filter(({ closed }) => !closed)
  return [
    { holder: owner, token: NATIVE, by: lamports },
    ...bought.map(({ mint, before, after }) => ({
      holder: owner,
      token: assetKey('solana', mint) === assetKey('solana', NATIVE) ? NATIVE : mint,
      by: after - before,
    })),
  ]
}

/** Nothing where no node could simulate: then the guard has read every instruction. */
export function simulatedSolanaDeal(
  { inspection, classification }: GuardVerdict,
  terms: Terms,
): Deal | undefined {
  if (!inspection) return undefined
  const { owner, solDelta, closedLamports, tokenChanges } = inspection
  const fee = classification.debits.find(({ kind }) => kind === 'fee')?.amount ?? 0n
  return dealOf(terms, owner, movesOf(owner, tokenChanges, solDelta - closedLamports + networkFee(fee)))
}

/** From a node's `getTransaction`. Throws when that says nothing. */
export function landedSolanaDeal(answer: unknown, owner: string, terms: Terms): Deal {
  const { meta, transaction } = asRecord(answer)
  const told = asRecord(meta)
  const at = asList(asRecord(asRecord(transaction)['message'])['accountKeys']).indexOf(owner)
  const lamportsAt = (list: unknown, index: number) => {
    const lamports = asNumber(asList(list)[index])
    if (lamports === null) throw new TypeError('Solana told of a transaction without its balances.')
    return BigInt(lamports)
  }
  const held = (list: unknown) =>
    new Map(
      asList(list)
        .map(asRecord)
        .filter((one) => one['owner'] === owner)
        .map(({ accountIndex, mint, uiTokenAmount }) => [
          Number(accountIndex),
          { mint: asText(mint), amount: asUnits(asRecord(uiTokenAmount)['amount']) ?? 0n },
        ]),
    )
  const [before, after] = [held(told['preTokenBalances']), held(told['postTokenBalances'])]
  const tokens = [...new Map([...before, ...after])].map(([index, { mint }]) => ({
    index,
    mint,
    before: before.get(index)?.amount ?? 0n,
    after: after.get(index)?.amount ?? 0n,
    closed: !after.has(index),
  }))
  const closedLamports = tokens
    .filter(({ closed }) => closed)
    .reduce((sum, { index }) => sum + lamportsAt(told['preBalances'], index), 0n)
  const delta = lamportsAt(told['postBalances'], at) - lamportsAt(told['preBalances'], at)
  const fee = BigInt(asNumber(told['fee']) ?? 0)
  return dealOf(terms, owner, movesOf(owner, tokens, delta - closedLamports + networkFee(fee)))
}

export const solanaDealReader =
  ({ rpcs }: Pick<ChainDescriptor, 'rpcs'>, owner: string, terms: Terms) =>
  async ({ hash }: { readonly hash: string }): Promise<Deal> => {
    const params = [hash, { commitment: 'confirmed', encoding: 'json', maxSupportedTransactionVersion: 0 }]
    return landedSolanaDeal(await solanaRpc(rpcs, 'getTransaction', params), owner, terms)
  }
