import type { Address } from 'viem'

export interface TokenPlace {
  symbol: string
  name: string
  address: Address
  decimals: number
  contract: 'Token' | 'WrappedCoin' | 'OldToken'
  /** It has no pool yet and trades on the launchpad of its network. */
  onCurve?: true
  /** Route providers find a way in and none out. */
  honeypot?: true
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
    token('WETH', 'Wrapped Ether', 18, '0xEE8c0E9f1BFFb4Eb878d8f15f368A02a35481242'),
    token('WBTC', 'Wrapped BTC', 8, '0x0555E30da8f98308EdB960aa94C0Db47230d2B9c'),
    token('aprMON', 'aPriori Monad LST', 18, '0x0c65A0BC65a5D819235B71F554D210D3F80E0852'),
    token('gMON', 'gMON', 18, '0x8498312A6B3CbD158bf0c93AbdCF29E6e4F55081'),
    token('shMON', 'ShMonad', 18, '0x1B68626dCa36c7fE922fD2d55E4f631d962dE19c'),
    // The product's own token has no published address: this one is the local world's.
    token('ZELVAR', 'Zelvar', 18, '0x5a454c5641520000000000000000000000000001'),
    { ...token('GLOW', 'Glowworm', 18, '0x476c6f77776F726d000000000000000000007777'), onCurve: true },
    token('COMET', 'Comet Cat', 18, '0x3125Cbf9292BABCE8D6f1D27f1f5ae989fB20A2a'),
    token('NVDAx', 'NVIDIA xStock', 18, '0xc845b2894dBddd03858fd2D643B4eF725fE0849d'),
    token('SPYx', 'SP500 xStock', 18, '0x90A2a4c76b5D8c0bc892A69EA28Aa775a8f2dD48'),
    { ...token('HONEY', 'Honey Bear', 18, '0x4807219365502178946031875520964713580401'), honeypot: true },
    token('RUG', 'Magic Carpet', 18, '0x7291650438827015946203718854290367140402'),
    token('USD\u0421', 'USD Coin', 6, '0x7547049361185920734650028817394625500403'),
  ],
  robinhood: [
    token('AAPL', 'Apple', 18, '0xaF3D76f1834A1d425780943C99Ea8A608f8a93f9'),
    token('TSLA', 'Tesla', 18, '0x322F0929c4625eD5bAd873c95208D54E1c003b2d'),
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
  arbitrum: [
    token('USDC', 'USD Coin', 6, '0xaf88d065e77c8cC2239327C5EDb3A432268e5831'),
    token('USDT', 'Tether USD', 6, '0xFd086bC7CD5C481DCC9C85ebE478A1C0b69FCbb9'),
    token('DAI', 'Dai Stablecoin', 18, '0xDA10009cBd5D07dd0CeCc66161FC93D7c9000da1'),
    token('USDC.e', 'Bridged USDC', 6, '0xFF970A61A04b1cA14834A43f5dE4533eBDDB5CC8'),
    token('WETH', 'Wrapped Ether', 18, '0x82aF49447D8a07e3bd95BD0d56f35241523fBab1', 'WrappedCoin'),
    token('wstETH', 'Wrapped liquid staked Ether', 18, '0x5979D7b546E38E414F7E9822514be443A4800529'),
  ],
  optimism: [
    token('USDC', 'USD Coin', 6, '0x0b2C639c533813f4Aa9D7837CAf62653d097Ff85'),
    token('USDT', 'Tether USD', 6, '0x94b008aA00579c1307B0EF2c499aD98a8ce58e58'),
    token('DAI', 'Dai Stablecoin', 18, '0xDA10009cBd5D07dd0CeCc66161FC93D7c9000da1'),
    token('WETH', 'Wrapped Ether', 18, '0x4200000000000000000000000000000000000006', 'WrappedCoin'),
  ],
  bnb: [
    token('WBNB', 'Wrapped BNB', 18, '0xbb4CdB9CBd36B01bD1cBaEBF2De08d9173bc095c', 'WrappedCoin'),
    token('USDC', 'USD Coin', 18, '0x8AC76a51cc950d9822D68b83fE1Ad97B32Cd580d'),
    token('USDT', 'Tether USD', 18, '0x55d398326f99059fF775485246999027B3197955'),
    token('FDUSD', 'First Digital USD', 18, '0xc5f0f7b66764F6ec8C8Dff7BA683102295E16409'),
    token('USD1', 'World Liberty Financial USD', 18, '0x8d0D000Ee44948FC98c9B98A4FA4921476f08B0d'),
  ],
  polygon: [
    token('WPOL', 'Wrapped POL', 18, '0x0d500B1d8E8eF31E21C99d1Db9A6444d3ADf1270', 'WrappedCoin'),
    token('USDC', 'USD Coin', 6, '0x3c499c542cEF5E3811e1192ce70d8cC03d5c3359'),
    token('USDT', 'Tether USD', 6, '0xc2132D05D31c914a87C6611C10748AEb04B58e8F'),
    token('DAI', 'Dai Stablecoin', 18, '0x8f3Cf7ad23Cd3CaDbD9735AFf958023239c6A063'),
  ],
  avalanche: [
    token('WAVAX', 'Wrapped AVAX', 18, '0xB31f66AA3C1e785363F0875A1B74E27b85FD66c7', 'WrappedCoin'),
    token('USDC', 'USD Coin', 6, '0xB97EF9Ef8734C71904D8002F8b6Bc66Dd9c48a6E'),
    token('USDT', 'Tether USD', 6, '0x9702230A8Ea53601f5cD2dc00fDBc13d4dF4A8c7'),
  ],
  unichain: [
    token('WETH', 'Wrapped Ether', 18, '0x4200000000000000000000000000000000000006', 'WrappedCoin'),
    token('USDC', 'USD Coin', 6, '0x078D782b760474a361dDA0AF3839290b0EF57AD6'),
  ],
  linea: [token('USDC', 'USD Coin', 6, '0x176211869cA2b568f2A7D4EE941E073a821EE1ff')],
  scroll: [token('USDC', 'USD Coin', 6, '0x06eFdBFf2a14a7c8E15944D1F4A48F9F95F663A4')],
  sonic: [token('USDC', 'USD Coin', 6, '0x29219dd400f2Bf60E5a23d13Be72B486D4038894')],
  celo: [token('USDC', 'USD Coin', 6, '0xcebA9300f2b948710d2653dD7B07f33A8B32118C')],
  gnosis: [
    token('WXDAI', 'Wrapped XDAI', 18, '0xe91D153E0b41518A2Ce8Dd3D7944Fa863463a97d', 'WrappedCoin'),
    token('USDC', 'USD Coin', 6, '0xDDAfbb505ad214D7b80b1f830fcCc89B60fb7A83'),
    token('GNO', 'Gnosis Token', 18, '0x9C58BAcC331c9aa871AFD802DB6379a98e80CEdb'),
  ],
}

export function tokenOn(network: string, symbol: string): TokenPlace {
  const found = TOKENS[network]?.find((one) => one.symbol === symbol)
  if (!found) throw new Error(`There is no ${symbol} on ${network} here.`)
  return found
}

export const tokenAddress = (network: string, symbol: string): Address => tokenOn(network, symbol).address
