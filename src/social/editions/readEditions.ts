import { type ContractFunctionReturnType, getAddress } from 'viem'
import { readContract } from 'viem/actions'

import { monadClient } from '#chains/mail/monadChain.ts'
import type { EDITIONS_ABI } from '#core/social/contracts/editionsAbi.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { remembered } from '#lib/remembered.ts'

import { EDITIONS, editions } from './editionsContract.ts'

export interface Edition {
  /** In checksum form. */
  readonly author: Hex
  readonly supply: number
  readonly minted: number
  readonly royaltyBps: number
  readonly closed: boolean
  /** Unix seconds; 0 for no end. */
  readonly closesAt: number
  readonly openedAt: number
  /** The price of one copy, in wei. */
  readonly price: bigint
}

export interface ListedEdition {
  /** The id of the post, in lower case. */
  readonly id: Hex
  readonly edition: Edition
}

export interface EditionPage {
  readonly items: readonly ListedEdition[]
  /** Where the next older page begins; absent at the end. */
  readonly next: number | undefined
}

const MOST_OF_AUTHOR = 100

export const editionsLive = editions.isLive

const known = remembered(
  (id) =>
    editions.inTurn(() =>
      readContract(monadClient(), { ...EDITIONS, functionName: 'editionOf', args: [id as Hex] }),
    ),
  20_000,
)

/** A post's edition. Kept for 20 seconds; `force` reads it anew. */
export async function editionOf(id: Hex, force = false): Promise<Edition | undefined> {
  if (!(await editionsLive())) return undefined
  return editionFrom(await known.read(id.toLowerCase(), force))
}

export const forgetEdition = (id: Hex): void => known.forget(id.toLowerCase())

/** The newest first. A cursor is the number of older ones. */
export async function listEditions(n: number, cursor?: number): Promise<EditionPage> {
  const none = { items: [], next: undefined }
  if (!(await editionsLive())) return none
  const end = cursor ?? Number(await readContract(monadClient(), { ...EDITIONS, functionName: 'total' }))
  if (end <= 0) return none
  const from = Math.max(0, end - n)
  const page = await readContract(monadClient(), {
    ...EDITIONS,
    functionName: 'page',
    args: [BigInt(from), BigInt(end - from)],
  })
  const items = listed(page).toReversed()
  return { items, next: from > 0 && items.length > 0 ? from : undefined }
}

/** The oldest first, a hundred at most. */
export async function editionsBy(author: Hex, n: number): Promise<readonly ListedEdition[]> {
  if (!(await editionsLive())) return []
  const args = [author, 0n, BigInt(Math.min(MOST_OF_AUTHOR, n))] as const
  return listed(await readContract(monadClient(), { ...EDITIONS, functionName: 'pageOf', args }))
}

/** What an author's sales have earned and wait to be withdrawn, in wei. */
export async function editionOwed(author: Hex): Promise<bigint> {
  if (!(await editionsLive())) return 0n
  return readContract(monadClient(), { ...EDITIONS, functionName: 'owed', args: [author] })
}

export async function copiesHeld(owner: Hex, id: Hex): Promise<number> {
  if (!(await editionsLive())) return 0
  const args = [owner, BigInt(id)] as const
  return Number(
    await editions.inTurn(() =>
      readContract(monadClient(), { ...EDITIONS, functionName: 'balanceOf', args }),
    ),
  )
}

type Struct = ContractFunctionReturnType<typeof EDITIONS_ABI, 'view', 'editionOf'>

function listed([ids, structs]: readonly [readonly Hex[], readonly Struct[]]): ListedEdition[] {
  return ids.flatMap((id, at) => {
    const edition = structs[at] && editionFrom(structs[at])
    return edition ? [{ id: id.toLowerCase() as Hex, edition }] : []
  })
}

function editionFrom({ author, closesAt, openedAt, ...rest }: Struct): Edition | undefined {
  if (BigInt(author) === 0n) return undefined
  return { ...rest, author: getAddress(author), closesAt: Number(closesAt), openedAt: Number(openedAt) }
}
