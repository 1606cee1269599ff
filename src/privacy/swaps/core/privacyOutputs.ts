import { hasRail } from './swapRail.ts'

/** Where a private swap can start: chain ids, with the exchange's codes of their networks. */
export const EXOLIX_NETWORK: ReadonlyMap<string, string> = new Map([
  ['solana', 'SOL'],
  ['ethereum', 'ETH'],
  ['base', 'BASE'],
  ['arbitrum', 'ARBITRUM'],
  ['monad', 'MONAD'],
])

/** Which of an account's addresses receives it. */
export type OutputAddressKind = 'monero' | 'zcash' | 'solana' | 'evm' | 'xrp' | 'stellar' | 'tron' | 'near'

export interface PrivacyOutput {
  readonly id: string
  readonly code: string
  /** The exchange's code. */
  readonly network: string
  readonly label: string
  readonly addressKind: OutputAddressKind
  readonly chainId?: string
  /** A privacy coin, not only a coin without a link to where it came from. */
  readonly maxPrivacy?: true
  readonly intentsOnly?: true
}

const output = (
  id: string,
  code: string,
  network: string,
  label: string,
  addressKind: OutputAddressKind,
  rest: Pick<PrivacyOutput, 'chainId' | 'maxPrivacy' | 'intentsOnly'> = {},
): PrivacyOutput => ({ id, code, network, label, addressKind, ...rest })

const MONERO = output('xmr', 'XMR', 'XMR', 'Monero', 'monero', { maxPrivacy: true })

export const PRIVACY_OUTPUTS: readonly PrivacyOutput[] = [
  MONERO,
  output('zec', 'ZEC', 'ZEC', 'Zcash (transparent)', 'zcash', { maxPrivacy: true }),
  output('sol', 'SOL', 'SOL', 'Solana · SOL', 'solana', { chainId: 'solana' }),
  output('eth', 'ETH', 'ETH', 'Ethereum · ETH', 'evm', { chainId: 'ethereum' }),
  output('eth-base', 'ETH', 'BASE', 'Base · ETH', 'evm', { chainId: 'base' }),
  output('eth-arb', 'ETH', 'ARBITRUM', 'Arbitrum · ETH', 'evm', { chainId: 'arbitrum' }),
  output('eth-op', 'ETH', 'OPTIMISM', 'Optimism · ETH', 'evm', { chainId: 'optimism' }),
  output('bnb', 'BNB', 'BSC', 'BNB Chain · BNB', 'evm', { chainId: 'bnb' }),
  output('pol', 'POL', 'POLYGON', 'Polygon · POL', 'evm', { chainId: 'polygon' }),
  output('avax', 'AVAX', 'AVAXC', 'Avalanche · AVAX', 'evm', { chainId: 'avalanche' }),
  output('usdc-sol', 'USDC', 'SOL', 'Solana · USDC', 'solana', { chainId: 'solana' }),
  output('usdc-base', 'USDC', 'BASE', 'Base · USDC', 'evm', { chainId: 'base' }),
  output('xrp', 'XRP', 'XRP', 'XRP Ledger · XRP', 'xrp'),
  output('xlm', 'XLM', 'XLM', 'Stellar · XLM', 'stellar'),
  output('trx', 'TRX', 'TRX', 'Tron · TRX', 'tron'),
  output('near', 'NEAR', 'NEAR', 'NEAR · NEAR', 'near', { chainId: 'near', intentsOnly: true }),
  output('usdc-near', 'USDC', 'NEAR', 'NEAR · USDC', 'near', { chainId: 'near', intentsOnly: true }),
]

/** Those that a rail of this host delivers. */
export const privacyOutputs = (): readonly PrivacyOutput[] =>
  PRIVACY_OUTPUTS.filter(({ intentsOnly }) => !intentsOnly || hasRail('intents'))

/** Monero for an id that names none. */
export const privacyOutput = (id: string | undefined): PrivacyOutput =>
  privacyOutputs().find((one) => one.id === id) ?? MONERO
