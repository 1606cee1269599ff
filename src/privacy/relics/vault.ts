// What the Cindreval says of itself, its relics and its tags. Read afresh each time: relics move without a word to us.

import { type Hex, getAddress, isAddressEqual, parseAbi } from 'viem'
import { readContract } from 'viem/actions'

import { hasCode } from '#chains/evm/hasCode.ts'
import { monadPublicClient } from '#chains/evm/monad.ts'
import { cindreval, cindrevalVerifier } from '#config/deployment/relics.ts'
import { VAULT_DOMAIN } from '#core/privacy/relics/relicMoveBinding.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { relicsT as t } from './texts.ts'

/** What every move pays to the vault. */
export const VAULT_FEE = 10n ** 18n

export const CINDREVAL_ABI = parseAbi([
  'struct Relic { address collection; uint256 id; uint256 amount; uint256 tag; }',
  'struct Move { uint256 relicId; uint256 newTag; address withdrawTo; uint64 deadline; uint256 newCommit; uint256 newSelfCt; uint256 noteCommit; }',
  'function move(Move m, bytes proof) payable',
  'function relic(uint256 relicId) view returns (Relic)',
  'function sealedOf(uint256 tag) view returns (uint256)',
  'function passedOf(uint256 tag) view returns (uint256)',
  'function spent(uint256 tag) view returns (bool)',
  'function FEE() view returns (uint256)',
  'function VERIFIER() view returns (address)',
  'function DOMAIN() view returns (bytes32)',
])

export interface RelicRecord {
  readonly relicId: bigint
  readonly collection: Hex
  readonly id: bigint
  /** 0 for a token that can't be divided. */
  readonly amount: bigint
  readonly tag: bigint
}

export interface TagState {
  /** Ids of the relics that were sealed under the tag and passed to it; 0 for none. */
  readonly sealed: bigint
  readonly passed: bigint
  /** A relic has moved away from it. */
  readonly spent: boolean
}

/** Whether the configured address holds the vault that this wallet knows. Throws when no node answers: it may hold NFTs. */
export async function verifyVault(): Promise<boolean> {
  if (!cindreval || !cindrevalVerifier || BigInt(cindreval) === 0n) return false
  const client = monadPublicClient()
  const contract = { address: getAddress(cindreval), abi: CINDREVAL_ABI } as const
  if (!(await hasCode(client, contract.address))) return false
  try {
    const [domain, verifier, fee] = await Promise.all([
      readContract(client, { ...contract, functionName: 'DOMAIN' }),
      readContract(client, { ...contract, functionName: 'VERIFIER' }),
      readContract(client, { ...contract, functionName: 'FEE' }),
    ])
    return (
      domain === bytesTo0x(VAULT_DOMAIN) &&
      isAddressEqual(verifier, getAddress(cindrevalVerifier)) &&
      fee === VAULT_FEE
    )
  } catch {
    return false
  }
}

/** The vault's address, once it has proven to be the one that this wallet knows. */
export async function verifiedVault(): Promise<Hex> {
  if (!(await verifyVault())) throw new UserError(t('unverified'), { code: 'no-vault' })
  return getAddress(cindreval)
}

/** `null` when it has left the vault or never was in it. */
export async function readRelic(relicId: bigint): Promise<RelicRecord | null> {
  const relic = await readContract(monadPublicClient(), {
    address: getAddress(cindreval),
    abi: CINDREVAL_ABI,
    functionName: 'relic',
    args: [relicId],
  })
  return relic.tag === 0n ? null : { ...relic, relicId, collection: getAddress(relic.collection) }
}

/** In the order of the tags, in one request. */
export function readTagStates(tags: readonly bigint[], client = monadPublicClient()): Promise<TagState[]> {
  const contract = { address: getAddress(cindreval), abi: CINDREVAL_ABI } as const
  return Promise.all(
    tags.map(async (tag) => {
      const args = [tag] as const
      const [sealed, passed, spent] = await Promise.all([
        readContract(client, { ...contract, functionName: 'sealedOf', args }),
        readContract(client, { ...contract, functionName: 'passedOf', args }),
        readContract(client, { ...contract, functionName: 'spent', args }),
      ])
      return { sealed, passed, spent }
    }),
  )
}
