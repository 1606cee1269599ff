import { type ContractFunctionReturnType, getAddress } from 'viem'

import type { INSCRIPTION_ABI } from '#core/social/contracts/inscriptionAbi.ts'
import type { MediaEntry } from '#core/social/post/postManifest.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { postIdOf } from './inscriptionContract.ts'
import { t } from './texts.ts'

/** The contract's record of one inscription. */
export type InscriptionRecord = ContractFunctionReturnType<typeof INSCRIPTION_ABI, 'view', 'recordOf'>

/** A post or record as lists have it. Everything but its place on chain is a stranger's word. */
export interface InscribedPost {
  /** "inscribed:" and the id. */
  readonly key: string
  readonly source: 'inscribed'
  /** In lower case. */
  readonly id: Hex
  /** In checksum form. */
  readonly author: Hex
  /** Unix seconds of its publication. */
  readonly timestamp: number
  /** Null until `resolvePost` has read it. */
  readonly text: string | null
  /** Empty until `resolvePost` has read it. */
  readonly media: readonly MediaEntry[]
  readonly inscription: Inscription
  readonly retracted: boolean
  /** Why it can't be read, in a few words. */
  readonly unreadable?: string
  /** The network didn't give it, and may yet. */
  readonly mayCome?: true
  /** The id of the Lens post that it keeps. */
  readonly lensCopyOf?: string
}

export interface Inscription {
  readonly root: Hex
  readonly chunks: number
  /** The size of the whole blob, in bytes. */
  readonly size: number
  readonly block: bigint
  /** What it hangs off: `ZERO_REF`, its parent's id or a topic. */
  readonly ref: Hex
  /** One of `#core/social/records/kinds.ts`. */
  readonly kind: number
}

export function postFromRecord(givenId: Hex, record: InscriptionRecord): InscribedPost {
  const { author, root, chunks, size, blockNumber, timestamp, ref, kind, retracted } = record
  const id = givenId.toLowerCase() as Hex
  const isItsId = id === postIdOf(author, root)
  return {
    key: `inscribed:${id}`,
    source: 'inscribed',
    id,
    author: getAddress(author),
    timestamp: Number(timestamp),
    text: isItsId ? null : '',
    media: [],
    inscription: { root, chunks, size: Number(size), block: blockNumber, ref, kind },
    retracted,
    ...(!isItsId && { unreadable: t('wrongId') }),
  }
}
