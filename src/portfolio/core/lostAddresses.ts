// What is sent to these is lost for good.

import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { NEAR_TOKENS } from '#core/chains/near/nearTokens.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { STARKNET_TOKENS } from '#core/chains/starknet/starknetTokens.ts'
import { SWAP_OUTPUT_TOKENS } from '#core/chains/swapOutputTokens.ts'
import { TRON_TOKENS } from '#core/chains/tron/tronTokens.ts'
import { STOCK_TOKENS } from '#portfolio/stocks/core/stockTokens.ts'

import { BUNDLED_TOKENS } from './bundledTokens.ts'

/** A contract's address says which contract it is only together with its network. */
export interface Place {
  readonly network: string
  readonly address: string
}

const KNOWN_COINS: readonly Place[] = [
  ...[...BUNDLED_TOKENS, ...STOCK_TOKENS].map(({ chainId, address }) => ({ network: chainId, address })),
  ...TRON_TOKENS.map(({ contract }) => ({ network: 'tron', address: contract })),
  ...NEAR_TOKENS.map(({ contractId }) => ({ network: 'near', address: contractId })),
  // Sui names a coin by its package and its type.
  ...SWAP_OUTPUT_TOKENS.map(({ chain, identifier }) => ({
    network: chain,
    address: identifier.split('::')[0] ?? '',
  })),
  ...Object.values(STARKNET_TOKENS).map(({ address }) => ({ network: 'starknet', address })),
]

/** Such an address stands on every coin's page, ready to be copied. `others` are the coins that somebody holds. */
export function isCoinAddress(
  { network, to, coin = '' }: { network: string; to: string; coin?: string | undefined },
  others: readonly Place[] = [],
): boolean {
  const wanted = normalizeRecipient(to)
  const places = [...KNOWN_COINS, ...others, { network, address: coin }].filter(
    ({ address }) => normalizeRecipient(address) === wanted,
  )
  // On its own EVM network, a contract either wraps the network's coin or reverts before anything is signed.
  const takesIt = coin === 'native' && isHexAddress(to.trim())
  return places.length > 0 && !(takesIt && places.some((one) => one.network === network))
}

/** Zeros whose letters don't repeat, since a network's own number stands before them. */
const MIXED_ZEROS = [
  '31h1vYVSYuKP6AhS86fbRdMw9XHieotbST',
  'LKDxGDJq5fF4FohAB8zJH24mDDNHDNtqsE',
  'M7uAERuQW2AotfyLDyewFGcLUDtAYu9v5V',
  'D596YFweJQuHY1BbjazZYmAbt8jJPbKehC',
  '9rSGfPZLcyCGzY4uYEL1fkzJr6fkicS2rs',
  't1Hsc1LR8yKnbbe3twRp88p6vFfC5t7DLbs',
  't3JZcvsuaXE6ygokL4XUiZSTrQBUoPYFnXJ',
  'T9yD14Nj9j7xAB4dbGeiX9h8unkKHxuWwb',
  'qzjTEdq3Wd1d98kaeE1RTDPBBYBfY6XpfCtaLq97wmfcACqCd',
]

const SOLANA_INCINERATOR = '1nc1nerator11111111111111111111111111111111'

/** A wrong script or an empty field gives the zero address. Solana's own programs look alike, and pay nothing back either. */
export function isZeroAddress(to: string): boolean {
  const text = to.trim()
  if (/^0x/i.test(text)) return /^0x0+$/i.test(text)
  // A zero is "1" in base58, "q" in bech32, "r" on the XRP Ledger and "A" in base32 and base64.
  return (/([01qrA])\1{19}/.test(text) && !isBurnAddress(text)) || MIXED_ZEROS.includes(text)
}

/** Where people send what nobody shall ever have again. */
export const isBurnAddress = (to: string): boolean =>
  /^0x0{36}dead$/i.test(to.trim()) || to.trim() === SOLANA_INCINERATOR
