import { accepts } from '#core/chains/accepts.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { isValidMoneroAddress } from '#core/chains/monero/moneroAddress.ts'
import { isSolanaAddress } from '#core/chains/solana/solanaAddress.ts'
import {
  bitcoinOutputScript,
  dogecoinOutputScript,
  zcashOutputScript,
} from '#core/chains/utxo/outputScript.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

import type { ContactKind } from './contact.ts'

export interface ContactKindLine {
  readonly kind: ContactKind
  /** Begins with the word that names the kind in a sentence. */
  readonly label: string
  /** The coin that stands for it. */
  readonly symbol: string
  readonly isAddress: (address: string) => boolean
}

/** In the order in which an address is tried. */
export const CONTACT_KINDS: readonly ContactKindLine[] = [
  {
    kind: 'evm',
    label: 'EVM (Monad, Base, Ethereum, Arbitrum, Robinhood, Stable)',
    symbol: 'ETH',
    isAddress: isCheckedEvmAddress,
  },
  { kind: 'solana', label: 'Solana', symbol: 'SOL', isAddress: isSolanaAddress },
  {
    kind: 'bitcoin',
    label: 'Bitcoin',
    symbol: 'BTC',
    isAddress: (text) => accepts(bitcoinOutputScript, text),
  },
  {
    kind: 'dogecoin',
    label: 'Dogecoin',
    symbol: 'DOGE',
    isAddress: (text) => accepts(dogecoinOutputScript, text),
  },
  { kind: 'zcash', label: 'Zcash', symbol: 'ZEC', isAddress: (text) => accepts(zcashOutputScript, text) },
  { kind: 'monero', label: 'Monero', symbol: 'XMR', isAddress: isValidMoneroAddress },
]

export function contactKindLine(kind: ContactKind): ContactKindLine {
  const line = CONTACT_KINDS.find((one) => one.kind === kind)
  if (!line) throw new Error(`No such kind of contact: ${kind}`)
  return line
}

/** "EVM", "Solana", … */
export function contactKindName(kind: ContactKind): string {
  return contactKindLine(kind).label.split(' ')[0] ?? kind
}

export function isContactAddress(kind: ContactKind, address: string): boolean {
  return contactKindLine(kind).isAddress(address.trim())
}

export function contactKindOf(address: string): ContactKind | undefined {
  return CONTACT_KINDS.find(({ kind }) => isContactAddress(kind, address))?.kind
}

/** Mixed case carries a checksum, and a wrong one means that a letter was mistyped. */
function isCheckedEvmAddress(address: string): boolean {
  if (!isHexAddress(address)) return false
  const digits = address.slice(2)
  if (digits === digits.toLowerCase() || digits === digits.toUpperCase()) return true
  return evmAddress(hexToBytes(digits)) === address
}
