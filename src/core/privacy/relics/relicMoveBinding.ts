// What ties the proof of a move to one vault, one relic, one destination and one deadline. The vault computes the same.

import { hashWords, hashWordsToField } from '#core/privacy/hashWords.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

export const VAULT_DOMAIN = utf8ToBytes('ZELVAR-CINDREVAL-V1'.padEnd(32, '\0'))

export function relicMoveContext(chainId: number | bigint, vault: string, relicId: bigint): bigint {
  return hashWordsToField(fromBigEndian(VAULT_DOMAIN), chainId, vault, relicId)
}

/** A pass has the zero address as `withdrawTo`; a release has 0 as `newTag`. */
export function relicMoveBinding(
  relicId: bigint,
  newTag: bigint,
  withdrawTo: string,
  deadline: bigint,
): Uint8Array {
  return hashWords(fromBigEndian(VAULT_DOMAIN), relicId, newTag, withdrawTo, deadline)
}
