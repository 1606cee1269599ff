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

/** Whether the text is a NEAR account id; token contracts there are accounts too. */
export function isNearTokenId(text: string): boolean {
  const id = text.trim().toLowerCase()
  return id.length >= 2 && id.length <= 64 && (NEAR_NAME.test(id) || NEAR_IMPLICIT.test(id))
}
