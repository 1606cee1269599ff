import type { Address } from 'viem'

export interface TokenPlace {
  symbol: string
  name: string
  address: Address
  decimals: number
  contract: 'Token' | 'WrappedCoin' | 'OldToken'
}

const token = (
  symbol: string,
  name: string,
  decimals: number,
  address: Address,
  contract: TokenPlace['contract'] = 'Token',
): TokenPlace => ({
  symbol,
  name,
  address,
  decimals,
  contract,
})

/** Tokens stand at the addresses that they have on the real networks, so that published lists fit. */
export const TOKENS: Readonly<Record<string, readonly TokenPlace[]>> = {
  monad: [
    token('WMON', 'Wrapped Monad', 18, '0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A', 'WrappedCoin'),
    token('USDC', 'USD Coin', 6, '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'),
    token('AUSD', 'Agora Dollar', 6, '0x00000000eFE302BEAA2b3e6e1b18d08D69a9012a'),
    token('USDT0', 'USDT0', 6, '0xe7cd86e13AC4309349F30B3435a9d337750fC82D'),
    // The product's own token has no published address: this one is the local world's.
    token('ZELVAR', 'Zelvar', 18, '0x5a454c5641520000000000000000000000000001'),
  ],
  ethereum: [
    token('USDC', 'USD Coin', 6, '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'),
    token('USDT', 'Tether USD', 6, '0xdAC17F958D2ee523a2206206994597C13D831ec7', 'OldToken'),
    token('DAI', 'Dai Stablecoin', 18, '0x6B175474E89094C44Da98b954EedeAC495271d0F'),
    token('PYUSD', 'PayPal USD', 6, '0x6c3ea9036406852006290770BEdFcAbA0e23A0e8'),
    token('USDe', 'USDe', 18, '0x4c9EDD5852cd905f086C759E8383e09bff1E68B3'),
    token('USDS', 'USDS Stablecoin', 18, '0xdC035D45d973E3EC169d2276DDab16f1e407384F'),
    token('FDUSD', 'First Digital USD', 18, '0xc5f0f7b66764F6ec8C8Dff7BA683102295E16409'),
    token('USD1', 'World Liberty Financial USD', 18, '0x8d0D000Ee44948FC98c9B98A4FA4921476f08B0d'),
    token('AUSD', 'Agora Dollar', 6, '0x00000000eFE302BEAA2b3e6e1b18d08D69a9012a'),
    token('WETH', 'Wrapped Ether', 18, '0xC02aaA39b223FE8D0A0e5C4F27eAD9083C756Cc2', 'WrappedCoin'),
    token('WBTC', 'Wrapped BTC', 8, '0x2260FAC5E5542a773Aa44fBCfeDf7C193bc2C599'),
  ],
  base: [
    token('USDC', 'USD Coin', 6, '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'),
    token('USDT', 'Tether USD', 6, '0xfde4C96c8593536E31F229EA8f37b2ADa2699bb2'),
    token('DAI', 'Dai Stablecoin', 18, '0x50c5725949A6F0c72E6C4a641F24049A917DB0Cb'),
    token('USDbC', 'USD Base Coin', 6, '0xd9aAEc86B65D86f6A7B5B1b0c42FFA531710b6CA'),
    token('WETH', 'Wrapped Ether', 18, '0x4200000000000000000000000000000000000006', 'WrappedCoin'),
  ],
  arbitrum: [token('USDC', 'USD Coin', 6, '0xaf88d065e77c8cC2239327C5EDb3A432268e5831')],
  optimism: [token('USDC', 'USD Coin', 6, '0x0b2C639c533813f4Aa9D7837CAf62653d097Ff85')],
  polygon: [token('USDC', 'USD Coin', 6, '0x3c499c542cEF5E3811e1192ce70d8cC03d5c3359')],
  avalanche: [token('USDC', 'USD Coin', 6, '0xB97EF9Ef8734C71904D8002F8b6Bc66Dd9c48a6E')],
  bnb: [token('USDC', 'USD Coin', 18, '0x8AC76a51cc950d9822D68b83fE1Ad97B32Cd580d')],
}
