import type { ChainDescriptor } from '#core/chains/chains.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { TOKEN_PROGRAM_IDS, WSOL_MINT } from '#core/chains/solana/programIds.ts'

/** "swap": the wallet asked a provider for it. "dapp": somebody else composed it. */
export type TransactionShape = 'swap' | 'dapp'

/** The mint "native" and the wrapped-SOL mint both mean SOL. */
export interface SwapInput {
  readonly mint: string
  readonly amountRaw: bigint
}

export interface SolanaGuardOptions {
  /** The wallet. */
  readonly feePayer: string
  /** "swap" by default, which needs an `input`. */
  readonly shape?: TransactionShape | undefined
  /** Lamports that the person means to spend. */
  readonly maxSolSpend: bigint
  /** Lamports on top of that, for fees and rent: 0.05 SOL by default. */
  readonly solHeadroom?: bigint | undefined
  /** The token accounts that tokens may leave. */
  readonly allowedTokenSources?: readonly string[] | undefined
  /** The most that may leave each of them; without a cap the input decides. */
  readonly sourceCaps?: ReadonlyMap<string, bigint> | undefined
  readonly input?: SwapInput | undefined
  /** The network to simulate on, when that is not the signing one. */
  readonly inspectChain?: ChainDescriptor | undefined
}

export const NATIVE = 'native'

/** SOL under one name, wrapped or not. */
export const assetOf = (mint: string): string => (mint === WSOL_MINT ? NATIVE : mint)

/** The wallet's associated token accounts for a mint, under either token program. */
export function ownerTokenAccounts(owner: string, mint: string, programs = TOKEN_PROGRAM_IDS): string[] {
  return programs.map((program) => associatedTokenAddress(owner, mint, program))
}

/** The limits of a trade that spends `input`: only its own token accounts, and wrapped SOL, may be drawn on. */
export function guardOptionsForInput(owner: string, input: SwapInput): SolanaGuardOptions {
  const isNative = input.mint === NATIVE
  return {
    feePayer: owner,
    input,
    maxSolSpend: assetOf(input.mint) === NATIVE ? input.amountRaw : 0n,
    allowedTokenSources: [
      ...(isNative ? [] : ownerTokenAccounts(owner, input.mint)),
      associatedTokenAddress(owner, WSOL_MINT),
    ],
  }
}
