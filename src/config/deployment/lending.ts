import { monadTokens } from './monadTokens.ts'
import { service } from './profile.ts'

// Lending markets on Monad. The local world places its contracts at the same addresses.

export const LEND_CHAIN = 'monad'

export const AAVE = {
  pool: '0x69a5F9AD4f96ebf0a0C792dD42a01cC5C0102fef',
  oracle: '0x0c02b2c2038066C10Eab8fe1D5Cdb73d5a78A1Bf',
} as const

export const EULER_CONTRACTS = {
  evc: '0x7a9324E8f270413fa2E458f5831226d99C7477CD',
  eVaultFactory: '0xba4Dd672062dE8FeeDb665DD4410658864483f1E',
  vaultLens: '0x106b6ed8FddD96a5f6076AfAE897979c25F195BC',
} as const

export const CURVANCE_CONTRACTS = { protocolViewer: '0xeD12668728c95DDa3411f29d5347356E6da222dA' } as const

export const MORPHO_API = service('morpho', 'https://api.morpho.org')

type Address = `0x${string}`

export interface LendAsset {
  readonly symbol: string
  readonly address: Address
  readonly decimals: number
}

export interface MorphoVault {
  readonly address: Address
  readonly name: string
  readonly symbol: string
  /** Shown without the warning that nobody has vouched for it. */
  readonly listed: boolean
  readonly asset: LendAsset
}

const AUSD: LendAsset = { symbol: 'AUSD', address: monadTokens.AUSD, decimals: 6 }
const USDC: LendAsset = { symbol: 'USDC', address: monadTokens.USDC, decimals: 6 }
const USDT0: LendAsset = {
  symbol: 'USDT0',
  address: monadTokens.USDT0,
  decimals: 6,
}
const USD1: LendAsset = { symbol: 'USD1', address: '0x111111d2bf19e43C34263401e0CAd979eD1cdb61', decimals: 6 }
const WETH: LendAsset = {
  symbol: 'WETH',
  address: monadTokens.WETH,
  decimals: 18,
}

const vault = (
  address: Address,
  name: string,
  symbol: string,
  asset: LendAsset,
  listed = false,
): MorphoVault => ({
  address,
  name,
  symbol,
  listed,
  asset,
})

export const MORPHO_VAULTS: readonly MorphoVault[] = [
  vault(
    '0x32841A8511D5c2c5b253f45668780B99139e476D',
    'Grove x Steakhouse High Yield AUSD',
    'grove-bbqAUSD',
    AUSD,
    true,
  ),
  vault('0xBC03E505EE65f9fAa68a2D7e5A74452858C16D29', 'Steakhouse High Yield AUSD', 'bbqAUSD', AUSD),
  vault('0x802c91d807A8DaCA257c4708ab264B6520964e44', 'Steakhouse High Yield USDC', 'bbqUSDC', USDC),
  vault('0x961a59Fe249b9795FAE7fA35f9E89629689D5278', 'Steakhouse High Yield USDT0', 'bbqUSDT0', USDT0),
  vault('0x8699bfe5c6D74DF561555Bc708dacF165d8E0D73', 'Steakhouse High Yield USD1', 'bbqUSD1', USD1),
  vault('0xba8424EBBEd6C51bEa6d6D903B8815838E6a0322', 'Steakhouse Prime ETH', 'steakETH', WETH),
  vault('0xA8665084D8CD6276c00CA97Cbc0BF4BC9ae94c79', 'Hyperithm USDC Apex', 'hyperUSDCa', USDC),
  vault('0x21649703fe63265058e9f22582552561Af4AfA3f', 'August USDC', 'augustUSDC', USDC),
]

/** Its asset and collateral vaults are read from the chain. */
export interface EulerMarketEntry {
  readonly borrowVault: Address
  readonly name: string
  /** False for one that was pasted. */
  readonly curated: boolean
}

export const EULER_VAULTS: readonly EulerMarketEntry[] = (
  [
    ['eWETH-3', '0x502e4a0B61dEBA3015Eb9E51116B832003B22c2C'],
    ['eAUSD-20', '0x0F9bA9d0f2F9289efBC2b8505932b458C3CDCf64'],
    ['eWETH-7', '0xA5B409b5A930AfC49d016Da10BBfCcc183396Ca2'],
    ['eAUSD-17', '0x4a798Ef3A5846Af8E04de317dD7F3612A47FFa99'],
    ['eAUSD-16', '0x9E3500649e16EBE295277EC030e42FAbacFa870E'],
    ['eUSDC-17', '0x06047833d9aAC144f7F4e9B8234D2c7DDA1a8BAf'],
    ['eUSDT0-13', '0xCF450973deE1eE41cB708496BF73F34324180035'],
    ['eUSDC-15', '0xa3B64e2674463c98CbD21807055D8C1E008b6e79'],
  ] as const
).map(([name, borrowVault]) => ({ name, borrowVault, curated: true }))
