// A bearer account of version 3: whoever has its text owns what is in it, and its maker keeps no hold on the money.

import { randomBytes } from '@noble/hashes/utils.js'
import { getAddress, isAddressEqual } from 'viem'

import { confidentialTokens } from '#config/deployment/confidential.ts'
import {
  CONFIDENTIAL_LABELS,
  type ConfidentialKeys,
  deriveConfidentialKeys,
} from '#core/privacy/confidential/confidentialKeys.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { encodeTavriskText, parseTavriskText, type TavriskPayload } from '#privacy/offlineKeys/tavriskText.ts'

import { bearerAccountAddress } from './bearerAccountAddress.ts'

export interface TavriskKey {
  readonly keys: ConfidentialKeys
  readonly account: Hex
  readonly token: Hex
  /** The least that a public deposit must bring after its fee, so that nobody can bury a payment under dust. */
  readonly floor: bigint
}

const BEARER_FLOORS = [
  { token: confidentialTokens.usdc, floor: 250_000n },
  { token: confidentialTokens.wmon, floor: 10n ** 19n },
]

/** With its text, which is shown now and never again. */
export function newTavrisk(
  token: Hex,
  floor = BEARER_FLOORS.find((one) => isAddressEqual(one.token, token))?.floor ?? 0n,
): TavriskKey & { readonly text: string } {
  const payload = { secret: randomBytes(32), token, floor }
  const text = encodeTavriskText(payload)
  return { ...tavriskOf(payload), text }
}

export const tavriskFromText = (text: string): TavriskKey => tavriskOf(parseTavriskText(text))

function tavriskOf({ secret, token, floor }: TavriskPayload): TavriskKey {
  const keys = deriveConfidentialKeys(secret, CONFIDENTIAL_LABELS.tavrisk)
  wipe(secret)
  const account = bearerAccountAddress(keys.tag, keys.kemPublicKey, token, floor)
  return { keys, account, token: getAddress(token), floor }
}
