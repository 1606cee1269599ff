import { accountOwner } from '#chains/solana/solanaTransfer.ts'
import type { SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { isTokenProgram } from '#core/chains/solana/programIds.ts'
import {
  createAtaIdempotentIx,
  splTransferCheckedIx,
  systemTransferIx,
} from '#core/chains/solana/transferInstructions.ts'
import { mintDecimals } from '#guard/solana/core/review/accountLayouts.ts'
import { getAccountsBatched } from '#guard/solana/getAccountsBatched.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { UserError } from '#lib/UserError.ts'
import { transferT } from '#send/adapters/texts.ts'

import { executeVaultOp } from './executeVaultOp.ts'
import type { VaultOutcome, VaultRequest } from './runForPayer.ts'
import { vaultT as t } from './texts.ts'

export interface VaultPayment {
  readonly to: string
  /** "native" for SOL. */
  readonly mint: string
  readonly amountRaw: bigint
}

/** Pays SOL or a token from the vault. Never throws. */
export function sendFromPqSolana({
  to,
  mint,
  amountRaw,
  ...request
}: VaultRequest & VaultPayment): Promise<VaultOutcome> {
  return executeVaultOp(request, async ({ chain, info: { vault } }) => {
    if (amountRaw <= 0n) throw new UserError(t('enterAmount'))
    if (to === vault) throw new UserError(t('ownAddress'))
    await assertIsWallet(chain, to)
    if (mint === 'native') return { inner: [systemTransferIx(vault, to, amountRaw)] }
    return { inner: tokenTransfer(vault, { to, amountRaw, ...(await readMint(chain, mint)) }) }
  })
}

/** Explorers show a wallet's token accounts beside it, and what is paid to one of them hardly comes out again. */
export async function assertIsWallet(chain: ChainDescriptor, address: string): Promise<void> {
  if (isTokenProgram(await accountOwner(chain, address))) throw new UserError(transferT('plan.coinsPlace'))
}

export interface SolanaMint {
  readonly mint: string
  readonly decimals: number
  readonly tokenProgram: string
}

/** The decimals are the mint's own: what others say of them is no ground for an amount. */
export async function readMint(chain: ChainDescriptor, mint: string): Promise<SolanaMint> {
  const [account] = await getAccountsBatched(chain, [mint])
  if (!account) throw new UserError(t('noToken'))
  const decimals = mintDecimals(account)
  if (!isTokenProgram(account.owner) || decimals === undefined) throw new UserError(t('notToken'))
  return { mint, decimals, tokenProgram: account.owner }
}

function tokenTransfer(
  vault: string,
  { to, amountRaw: amount, ...token }: SolanaMint & Omit<VaultPayment, 'mint'>,
): SolanaInstruction[] {
  const [source, destination] = [vault, to].map((owner) =>
    associatedTokenAddress(owner, token.mint, token.tokenProgram),
  ) as [string, string]
  return [
    createAtaIdempotentIx({ payer: vault, ata: destination, owner: to, ...token }),
    splTransferCheckedIx({ source, destination, owner: vault, amount, ...token }),
  ]
}
