import { accepts } from '#core/chains/accepts.ts'
import { quantus } from '#config/deployment/quantus.ts'
import { attempt } from '#lib/attempt.ts'
import { base58ToBytes } from '#lib/encoding/base58.ts'
import { toSs58 } from '#lib/encoding/ss58.ts'
import { UserError } from '#lib/UserError.ts'

export function quantusAddress(accountId: Uint8Array): string {
  return toSs58(accountId, quantus.ss58Prefix)
}

/** 32 bytes. */
export function quantusAddressToAccountId(text: string): Uint8Array {
  const address = text.trim()
  const data = attempt(() => base58ToBytes(address)) ?? new Uint8Array()
  const [first = 0, second = 0] = data
  if (data.length !== 36 || first >> 6 !== 0b01) throw new Error('Not a Quantus address')
  const network = ((first & 0x3f) << 2) | (second >> 6) | ((second & 0x3f) << 8)
  if (network !== quantus.ss58Prefix) throw new UserError('This address is for a different network')
  const accountId = data.slice(2, 34)
  if (quantusAddress(accountId) !== address) throw new Error('Bad address checksum')
  return accountId
}

export function isValidQuantusAddress(text: string): boolean {
  return accepts(quantusAddressToAccountId, text)
}
