// What ties the proof of a move to one vault, one relic, one destination and one deadline. The vault computes the same.

import { hashWords, hashWordsToField } from '#core/privacy/hashWords.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

export const RELIC_DOMAIN = utf8ToBytes('ZELVAR-CINDREVAL-V1'.padEnd(32, '\0'))

export function relicContext(chainId: number | bigint, vault: string, relicId: bigint): bigint {
  return hashWordsToField(fromBigEndian(RELIC_DOMAIN), chainId, vault, relicId)
}

/** A pass has the zero address as `withdrawTo`; a release has 0 as `newTag`. */
export function relicBinding(
  relicId: bigint,
  newTag: bigint,
  withdrawTo: string,
  deadline: bigint,
): Uint8Array {
  return hashWords(fromBigEndian(RELIC_DOMAIN), relicId, newTag, withdrawTo, deadline)
}
