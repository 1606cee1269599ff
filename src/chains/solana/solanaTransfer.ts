import type { ChainDescriptor } from '#core/chains/chains.ts'
import { type SolanaInstruction, compileSolanaMessage } from '#core/chains/solana/compileSolanaMessage.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { TOKEN_2022_PROGRAM_ID, TOKEN_PROGRAM_ID } from '#core/chains/solana/programIds.ts'
import { isSolanaAddress } from '#core/chains/solana/solanaAddress.ts'
import {
  createAtaIdempotentIx,
  splTransferCheckedIx,
  systemTransferIx,
} from '#core/chains/solana/transferInstructions.ts'
import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

import { solanaRpc } from './solanaRpc.ts'

export interface SolanaTxDraft extends LatestBlockhash {
  readonly messageBytes: Uint8Array
  /** The recipient has no place for the token yet, and the sender pays for one. */
  readonly opensAccount: boolean
}

/** A transaction names a recent block, and no block above `lastValidBlockHeight` takes it any more. */
export interface LatestBlockhash {
  readonly blockhash: string
  readonly lastValidBlockHeight: number
}

export async function latestSolanaBlockhash(chain: ChainDescriptor): Promise<LatestBlockhash> {
  const answer = await solanaRpc(chain.rpcs, 'getLatestBlockhash', [{ commitment: 'confirmed' }])
  const { value } = answer as { value?: Partial<LatestBlockhash> }
  const { blockhash, lastValidBlockHeight } = value ?? {}
  if (typeof blockhash !== 'string' || typeof lastValidBlockHeight !== 'number')
    throw new Error('Solana RPC gave no blockhash')
  return { blockhash, lastValidBlockHeight }
}

export async function buildSolTransfer(
  chain: ChainDescriptor,
  from: string,
  to: string,
  lamports: bigint,
): Promise<SolanaTxDraft> {
  refuseBadAddress(from, to)
  return draft(chain, from, [systemTransferIx(from, to, lamports)])
}

export interface SplTransferRequest {
  readonly chain: ChainDescriptor
  /** Both are wallets, not token accounts. */
  readonly from: string
  readonly to: string
  readonly mint: string
  readonly amountRaw: bigint
  readonly decimals: number
}

/** Pays from the token account that every wallet derives for the sender. */
export async function buildSplTransfer(request: SplTransferRequest): Promise<SolanaTxDraft> {
  const { chain, from, to, mint, amountRaw, decimals } = request
  refuseBadAddress(from, to, mint)
  const tokenProgram = await accountOwner(chain, mint)
  if (!tokenProgram) throw new UserError('Mint account not found')
  if (tokenProgram !== TOKEN_PROGRAM_ID && tokenProgram !== TOKEN_2022_PROGRAM_ID)
    throw new UserError('Not a token mint')
  const source = associatedTokenAddress(from, mint, tokenProgram)
  const destination = associatedTokenAddress(to, mint, tokenProgram)
  const transfer = splTransferCheckedIx({
    source,
    mint,
    destination,
    owner: from,
    amount: amountRaw,
    decimals,
    tokenProgram,
  })
  if (await accountOwner(chain, destination)) return draft(chain, from, [transfer])
  const creation = createAtaIdempotentIx({ payer: from, ata: destination, owner: to, mint, tokenProgram })
  return draft(chain, from, [creation, transfer], true)
}

/** What an owner has of a token: in all, and in the token account that payments leave from. */
export async function splFunds(
  chain: ChainDescriptor,
  owner: string,
  mint: string,
): Promise<{ all: bigint; payable: bigint }> {
  const answer = await solanaRpc(chain.rpcs, 'getTokenAccountsByOwner', [
    owner,
    { mint },
    { encoding: 'jsonParsed' },
  ])
  const { value } = answer as {
    value: {
      pubkey: string
      account: { owner: string; data: { parsed: { info: { tokenAmount: { amount: string } } } } }
    }[]
  }
  const funds = { all: 0n, payable: 0n }
  for (const { pubkey, account } of value) {
    const amount = BigInt(account.data.parsed.info.tokenAmount.amount)
    funds.all += amount
    if (pubkey === associatedTokenAddress(owner, mint, account.owner)) funds.payable = amount
  }
  return funds
}

/** The program that an account belongs to; nothing when there is no such account. */
export async function accountOwner(chain: ChainDescriptor, address: string): Promise<string | undefined> {
  const answer = await solanaRpc(chain.rpcs, 'getAccountInfo', [address, { encoding: 'base64' }])
  if (!isRecord(answer) || answer['value'] === undefined) throw new Error('Solana RPC gave no account')
  return (answer['value'] as { owner?: string } | null)?.owner
}

async function draft(
  chain: ChainDescriptor,
  from: string,
  instructions: readonly SolanaInstruction[],
  opensAccount = false,
): Promise<SolanaTxDraft> {
  const latest = await latestSolanaBlockhash(chain)
  return { ...latest, messageBytes: compileSolanaMessage(from, latest.blockhash, instructions), opensAccount }
}

function refuseBadAddress(...addresses: readonly string[]): void {
  if (!addresses.every(isSolanaAddress)) throw new Error('Invalid Solana address')
}
