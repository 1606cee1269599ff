import { activeChain } from '#chains/activeChain.ts'
import { solanaRpc } from '#chains/solana/solanaRpc.ts'
import { PQ_VAULT_PROGRAM_ID } from '#config/deployment/pqAccounts.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import { associatedTokenAddress } from '#core/chains/solana/programAddress.ts'
import { TOKEN_PROGRAM_IDS } from '#core/chains/solana/programIds.ts'
import { PQ_PAYER_KEEPS } from '#core/pq/pqNetworks.ts'
import type { PqVaultState } from '#core/pq/vault/vaultState.ts'
import type { PqSolanaVaultInfo } from '#keyring/protocol/pq.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { pqHotKeyExhausted } from '#pq/core/pqGas.ts'

import { readVaultState } from './readVaultState.ts'
import type { VaultOwner } from './runForPayer.ts'
import { heldBufferSlots } from './uploadToBuffer.ts'

export interface VaultToken {
  readonly mint: string
  readonly raw: bigint
  readonly decimals: number
  /** The token program that the account belongs to. */
  readonly program: string
}

export interface PqSolanaVaultView {
  readonly info: PqSolanaVaultInfo
  readonly programLive: boolean
  /** Missing until the first payment from the vault. */
  readonly state: PqVaultState | undefined
  readonly vaultLamports: bigint
  readonly payerLamports: bigint
  /** The largest first. Missing while the network doesn't tell. */
  readonly tokens: readonly VaultToken[] | undefined
  /** Upload buffers whose rent can be taken back. */
  readonly heldSlots: readonly number[]
}

/** Stays in the vault for the token accounts that it pays for: 0.005 SOL. */
export const PQ_SOL_VAULT_RESERVE_LAMPORTS = 5_000_000n

/** What a new vault's record takes of the main account, for good. */
export const PQ_SOL_RECORD_LAMPORTS = 1_781_760n

/** What the main account is asked to have before an action. */
export const PQ_SOL_PAYER_NEED_LAMPORTS = PQ_PAYER_KEEPS.solana

/** Less than is asked for, as fees go each time. An upload takes 0.0288 SOL until the end, and a new vault's record its own. */
export const PQ_SOL_PAYER_LEAST_LAMPORTS = 32_000_000n

export const spendableVaultLamports = (lamports: bigint): bigint =>
  lamports > PQ_SOL_VAULT_RESERVE_LAMPORTS ? lamports - PQ_SOL_VAULT_RESERVE_LAMPORTS : 0n

/** A swap may open two places at once, and those of Token-2022 coins cost a little more. */
export const swappableVaultLamports = (lamports: bigint): bigint =>
  spendableVaultLamports(lamports - 1_000_000n)

/** The program refuses it: only a rotation still runs. */
export const pqSolExhausted = (state: PqVaultState | undefined): boolean =>
  state !== undefined && pqHotKeyExhausted(state)

export async function loadPqSolanaVault({
  account,
  keyring,
}: Pick<VaultOwner, 'account'> & {
  keyring: Pick<VaultOwner['keyring'], 'pqSolanaInfo'>
}): Promise<PqSolanaVaultView> {
  const chain = activeChain('solana')
  const info = await keyring.pqSolanaInfo(account.id, 0)
  const [programLive, state, vaultLamports, payerLamports, tokens, heldSlots] = await Promise.all([
    isProgramLive(chain),
    readVaultState(chain, info.state),
    pqSolLamportsOf(info.vault),
    pqSolLamportsOf(info.payer),
    listVaultTokens(chain, info.vault).catch(() => undefined),
    heldBufferSlots(chain, info.payer),
  ])
  return { info, programLive, state, vaultLamports, payerLamports, tokens, heldSlots }
}

export async function pqSolLamportsOf(address: string): Promise<bigint> {
  const params = [address, { commitment: 'confirmed' }]
  const answer = asRecord(await solanaRpc(activeChain('solana').rpcs, 'getBalance', params))
  const lamports = asUnits(answer['value'])
  if (lamports === undefined) throw new TypeError('Solana RPC gave no balance')
  return lamports
}

async function isProgramLive({ rpcs }: ChainDescriptor): Promise<boolean> {
  const view = { encoding: 'base64', dataSlice: { offset: 0, length: 0 } }
  const answer = asRecord(await solanaRpc(rpcs, 'getAccountInfo', [PQ_VAULT_PROGRAM_ID, view]))
  return asRecord(answer['value'])['executable'] === true
}

/** Only what lies in the accounts that payments and swaps leave from. */
async function listVaultTokens({ rpcs }: ChainDescriptor, owner: string): Promise<VaultToken[]> {
  const lists = await Promise.all(
    TOKEN_PROGRAM_IDS.map(async (program) => {
      const params = [owner, { programId: program }, { encoding: 'jsonParsed', commitment: 'confirmed' }]
      const answer = asRecord(await solanaRpc(rpcs, 'getTokenAccountsByOwner', params))
      return asList(answer['value']).flatMap((entry) => readToken(entry, owner, program) ?? [])
    }),
  )
  const held = ({ raw, decimals }: VaultToken) => displayNumber(raw, decimals)
  return lists.flat().toSorted((a, b) => held(b) - held(a))
}

function readToken(entry: unknown, owner: string, program: string): VaultToken | undefined {
  const { pubkey, account } = asRecord(entry)
  const info = asRecord(asRecord(asRecord(asRecord(account)['data'])['parsed'])['info'])
  const { amount, decimals } = asRecord(info['tokenAmount'])
  const [mint, raw] = [asText(info['mint']), asUnits(amount)]
  if (!mint || !raw || !isDecimals(decimals)) return undefined
  return pubkey === associatedTokenAddress(owner, mint, program)
    ? { mint, raw, decimals, program }
    : undefined
}
