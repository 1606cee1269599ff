import { isAddressWithEnding } from '#core/chains/addressClass.ts'

export type NameKind = 'ens' | 'sns'

/** Whether a text reads as an ENS name or as one of the Solana Name Service. */
export function nameKind(text: string): NameKind | null {
  if (isAddressWithEnding(text)) return null
  const name = text.trim().toLowerCase()
  if (/^(?:[a-z0-9-]+\.)+eth$/.test(name)) return 'ens'
  return /^[a-z0-9_-]+\.sol$/.test(name) ? 'sns' : null
}
