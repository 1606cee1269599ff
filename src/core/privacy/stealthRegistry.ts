/** The ERC-6538 singleton. Whoever is registered there under an address receives the private payments meant for it. */
export const STEALTH_REGISTRY_ADDRESS = '0x6538E6bf4B0eBd30A8Ea093027Ac2422ce5d6538'

export function isStealthRegistry(address: string | null | undefined): boolean {
  return address?.toLowerCase() === STEALTH_REGISTRY_ADDRESS.toLowerCase()
}
