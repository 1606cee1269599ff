import { NoFeeCoin } from '#app/i18n/FeeShort.ts'
import { leastToOpen } from '#chains/solana/leastToOpen.ts'
import { accountOwner } from '#chains/solana/solanaTransfer.ts'
import { compileSolanaMessage, type SolanaInstruction } from '#core/chains/solana/compileSolanaMessage.ts'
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
import type { PqSolanaVaultInfo } from '#keyring/protocol/pq.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { UserError } from '#lib/UserError.ts'
import { transferT } from '#send/adapters/texts.ts'
import { recipientT } from '#send/rules/texts.ts'

import { executeVaultOp } from './executeVaultOp.ts'
import {
  PQ_SOL_PAYER_LEAST_LAMPORTS,
  PQ_SOL_VAULT_RESERVE_LAMPORTS,
  pqSolLamportsOf,
} from './loadPqSolanaVault.ts'
import type { VaultOutcome, VaultRequest } from './runForPayer.ts'
import { simulateVaultTx, wouldFail } from './simulateVaultTx.ts'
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
  return executeVaultOp(request, async ({ chain, info }) => ({
    inner: (await planVaultPayment(chain, info, { to, mint, amountRaw })).inner,
  }))
}

/** A node tries the payment before the costly upload. `opensPlace`: the vault pays for the recipient's place for the coin. */
export async function planVaultPayment(
  chain: ChainDescriptor,
  { payer, vault }: Pick<PqSolanaVaultInfo, 'payer' | 'vault'>,
  payment: VaultPayment,
): Promise<{ inner: SolanaInstruction[]; opensPlace: boolean }> {
  const { to, mint, amountRaw } = payment
  if (amountRaw <= 0n) throw new UserError(t('enterAmount'))
  if (to === vault) throw new UserError(t('ownAddress'))
  // Explorers show a wallet's token accounts beside it, and what is paid to one of them hardly comes out again.
  const [owner, payerLamports] = await Promise.all([accountOwner(chain, to), pqSolLamportsOf(payer)])
  if (payerLamports < PQ_SOL_PAYER_LEAST_LAMPORTS)
    throw new NoFeeCoin(t('payerShort'), {
      network: 'solana',
      missing: PQ_SOL_PAYER_LEAST_LAMPORTS - payerLamports,
    })
  if (isTokenProgram(owner)) throw new UserError(recipientT('recipient.coinsPlace'))
  const token = mint === 'native' ? undefined : await readMint(chain, mint)
  const inner = token
    ? tokenTransfer(vault, { to, amountRaw, ...token })
    : [systemTransferIx(vault, to, amountRaw)]

  // Any 32 bytes stand for the blockhash.
  const [tried, place] = await Promise.all([
    simulateVaultTx(chain, compileSolanaMessage(payer, vault, inner)).catch(() => undefined),
    token && accountOwner(chain, associatedTokenAddress(to, mint, token.tokenProgram)),
  ])
  const opensPlace = token !== undefined && place === undefined
  if (!tried?.err) return { inner, opensPlace }
  if (token) {
    if (opensPlace && (await pqSolLamportsOf(vault)) < PQ_SOL_VAULT_RESERVE_LAMPORTS)
      throw new UserError(t('noSolForPlace'))
  } else if (owner === undefined) {
    const least = await leastToOpen(chain)
    const sum = `${amountText(least, chain.gasToken.decimals)} ${chain.gasToken.symbol}`
    if (amountRaw < least) throw new UserError(transferT('plan.tooLittleToOpen', { sum }))
  }
  throw wouldFail(tried)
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
