import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

/** Version 1: a Grumpkin key, each number as 32 bytes. */
export interface ConfidentialViewCredentials {
  viewSecret: Hex
  x: Hex
  y: Hex
}

/** Versions 2 and 3: `ConfidentialKeys` in hex, the two numbers as 32 bytes. */
export interface ConfidentialV2Credentials {
  secret: Hex
  tag: Hex
  kemPublicKey: Hex
  kemX25519: Hex
  kemMlkem: Hex
}

/** The page reads hidden balances and proves their updates, so it gets these secrets. */
export interface ConfidentialMethods {
  getConfidentialViewCredentials(accountId: string): ConfidentialViewCredentials
  getConfidentialV2Credentials(accountId: string): ConfidentialV2Credentials
}

export const confidential: Family<ConfidentialMethods> = {
  getConfidentialViewCredentials: ['open', 1],
  getConfidentialV2Credentials: ['open', 1],
}
