export type AddressClass = 'evm' | 'solana' | 'near' | 'unknown'

const EVM = /^0x[0-9a-fA-F]{40}$/
const TRON = /^T[1-9A-HJ-NP-Za-km-z]{33}$/
export const SOLANA_ADDRESS = /^[1-9A-HJ-NP-Za-km-z]{32,44}$/
const NEAR_NAME = /^(?:[a-z0-9]+(?:[-_][a-z0-9]+)*\.)+(?:near|tg|sweat|aurora)$/
const NEAR_IMPLICIT = /^[0-9a-f]{64}$/

/** By its form alone. */
export function classifyAddress(text: string): AddressClass {
  const address = text.trim()
  if (EVM.test(address)) return 'evm'
  // A Tron address is base58 of a length that Solana's also have.
  if (TRON.test(address)) return 'unknown'
  if (SOLANA_ADDRESS.test(address)) return 'solana'
  return isNearTokenId(address) ? 'near' : 'unknown'
}

/**
 * "0x71C7….eth": whoever has taken that name would be paid, and not the address in it. A letter or two may be missing, as
 * in a copy that broke off.
 */
export function isAddressWithEnding(text: string): boolean {
  const parts = text.trim().split('.')
  const ending = parts.pop()?.toLowerCase() ?? ''
  // On NEAR, some accounts are named after an address without its "0x".
  const isAddress = (part: string) =>
    /^0x[\da-f]{32,}$/i.test(part) ||
    (['eth', 'sol'].includes(ending) &&
      (/^[\da-f]{32,}$/i.test(part) || (SOLANA_ADDRESS.test(part) && /\d/.test(part))))
  return parts.some(isAddress)
}

/** Whether the text is a NEAR account id; token contracts there are accounts too. */
export function isNearTokenId(text: string): boolean {
  const id = text.trim().toLowerCase()
  return id.length >= 2 && id.length <= 64 && (NEAR_NAME.test(id) || NEAR_IMPLICIT.test(id))
}
