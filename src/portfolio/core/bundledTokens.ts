import { chainById, CHAINS } from '#core/chains/chains.ts'
import { SOL_NATIVE_MINT } from '#core/chains/nativeToken.ts'
import { market } from '#config/deployment/market.ts'
import { monadTokens } from '#config/deployment/monadTokens.ts'
import { stakedTokens } from '#config/deployment/yields.ts'
import { groupBy } from '#lib/groupBy.ts'

import { MONAD_LSTS } from './monadLsts.ts'
import type { PortfolioToken } from './portfolio.ts'

export type BundledToken = PortfolioToken

type Row = readonly [symbol: string, decimals: number, address: string]

/**
 * A wrong address here sends somebody's money astray, so each one stands in a published list as well: Uniswap's default
 * list, LI.FI's data types, Aave's address book or the network's own documentation.
 */
const TOKENS: Readonly<Record<string, readonly Row[]>> = {
  monad: [
    ['WMON', 18, monadTokens.WMON],
    ['USDC', 6, monadTokens.USDC],
    ['AUSD', 6, monadTokens.AUSD],
    ['USDT0', 6, monadTokens.USDT0],
    ['ZELVAR', 18, market.zelvarToken],
    ...MONAD_LSTS.map(({ symbol, address }) => [symbol, 18, address] as const),
  ],
  ethereum: [
    ['USDC', 6, '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'],
    ['USDT', 6, '0xdAC17F958D2ee523a2206206994597C13D831ec7'],
    ['DAI', 18, '0x6B175474E89094C44Da98b954EedeAC495271d0F'],
    ['PYUSD', 6, '0x6c3ea9036406852006290770BEdFcAbA0e23A0e8'],
    ['USDe', 18, '0x4c9EDD5852cd905f086C759E8383e09bff1E68B3'],
    ['USDS', 18, '0xdC035D45d973E3EC169d2276DDab16f1e407384F'],
    ['FDUSD', 18, '0xc5f0f7b66764F6ec8C8Dff7BA683102295E16409'],
    ['USD1', 18, '0x8d0D000Ee44948FC98c9B98A4FA4921476f08B0d'],
    ['AUSD', 6, '0x00000000eFE302BEAA2b3e6e1b18d08D69a9012a'],
    ['WETH', 18, '0xC02aaA39b223FE8D0A0e5C4F27eAD9083C756Cc2'],
    ['WBTC', 8, '0x2260FAC5E5542a773Aa44fBCfeDf7C193bc2C599'],
  ],
  solana: [
    ['USDC', 6, 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'],
    ['USDT', 6, 'Es9vMFrzaCERmJfrF4H2FYD4KCoNkY11McCe8BenwNYB'],
    ['PYUSD', 6, '2b1kV6DkPAnxd5ixfnxCpjxmKwqjjaYmCZfHsFu24GXo'],
    ['USDS', 6, 'USDSwr9ApdHk5bvJKMjzff41FfuX8bSxdKcR81vTwcA'],
    ['JitoSOL', 9, stakedTokens.JitoSOL],
    ['mSOL', 9, stakedTokens.mSOL],
    ['INF', 9, stakedTokens.INF],
  ],
  robinhood: [
    ['WETH', 18, '0x0Bd7D308f8E1639FAb988df18A8011f41EAcAD73'],
    ['USDG', 6, '0x5fc5360D0400a0Fd4f2af552ADD042D716F1d168'],
  ],
  // Its USDT0 token is the coin's own balance: see its `mirror` in config/deployment/networks.ts.
  stable: [],
  base: [
    ['USDC', 6, '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'],
    ['USDT', 6, '0xfde4C96c8593536E31F229EA8f37b2ADa2699bb2'],
    ['DAI', 18, '0x50c5725949A6F0c72E6C4a641F24049A917DB0Cb'],
    ['USDbC', 6, '0xd9aAEc86B65D86f6A7B5B1b0c42FFA531710b6CA'],
    ['WETH', 18, '0x4200000000000000000000000000000000000006'],
  ],
  arbitrum: [
    ['USDC', 6, '0xaf88d065e77c8cC2239327C5EDb3A432268e5831'],
    ['USDT', 6, '0xFd086bC7CD5C481DCC9C85ebE478A1C0b69FCbb9'],
    ['DAI', 18, '0xDA10009cBd5D07dd0CeCc66161FC93D7c9000da1'],
    ['USDC.e', 6, '0xFF970A61A04b1cA14834A43f5dE4533eBDDB5CC8'],
    ['WETH', 18, '0x82aF49447D8a07e3bd95BD0d56f35241523fBab1'],
    ['wstETH', 18, stakedTokens.wstETH],
  ],
  optimism: [
    ['USDC', 6, '0x0b2C639c533813f4Aa9D7837CAf62653d097Ff85'],
    ['USDT', 6, '0x94b008aA00579c1307B0EF2c499aD98a8ce58e58'],
    ['DAI', 18, '0xDA10009cBd5D07dd0CeCc66161FC93D7c9000da1'],
    ['WETH', 18, '0x4200000000000000000000000000000000000006'],
  ],
  bnb: [
    ['WBNB', 18, '0xbb4CdB9CBd36B01bD1cBaEBF2De08d9173bc095c'],
    ['USDC', 18, '0x8AC76a51cc950d9822D68b83fE1Ad97B32Cd580d'],
    ['USDT', 18, '0x55d398326f99059fF775485246999027B3197955'],
    ['FDUSD', 18, '0xc5f0f7b66764F6ec8C8Dff7BA683102295E16409'],
    ['USD1', 18, '0x8d0D000Ee44948FC98c9B98A4FA4921476f08B0d'],
  ],
  polygon: [
    ['WPOL', 18, '0x0d500B1d8E8eF31E21C99d1Db9A6444d3ADf1270'],
    ['USDC', 6, '0x3c499c542cEF5E3811e1192ce70d8cC03d5c3359'],
    ['USDT', 6, '0xc2132D05D31c914a87C6611C10748AEb04B58e8F'],
    ['DAI', 18, '0x8f3Cf7ad23Cd3CaDbD9735AFf958023239c6A063'],
  ],
  avalanche: [
    ['WAVAX', 18, '0xB31f66AA3C1e785363F0875A1B74E27b85FD66c7'],
    ['USDC', 6, '0xB97EF9Ef8734C71904D8002F8b6Bc66Dd9c48a6E'],
    ['USDT', 6, '0x9702230A8Ea53601f5cD2dc00fDBc13d4dF4A8c7'],
  ],
  berachain: [
    ['WBERA', 18, '0x6969696969696969696969696969696969696969'],
    ['HONEY', 18, '0xFCBD14DC51f0A4d49d5E53C2E0950e0bC26d0Dce'],
    ['USDe', 18, '0x5d3a1Ff2b6BAb83b63cd9AD0787074081a52ef34'],
  ],
  sonic: [
    ['wS', 18, '0x039e2fB66102314Ce7b64Ce5Ce3E5183bc94aD38'],
    ['USDC', 6, '0x29219dd400f2Bf60E5a23d13Be72B486D4038894'],
  ],
  hyperevm: [
    ['WHYPE', 18, '0x5555555555555555555555555555555555555555'],
    ['USDC', 6, '0xb88339CB7199b77E23DB6E890353E22632Ba630f'],
    ['USDT0', 6, '0xB8CE59FC3717ada4C02eaDF9682A9e934F625ebb'],
  ],
  unichain: [
    ['WETH', 18, '0x4200000000000000000000000000000000000006'],
    ['USDC', 6, '0x078D782b760474a361dDA0AF3839290b0EF57AD6'],
  ],
  linea: [
    ['WETH', 18, '0xe5D7C2a44FfDDf6b295A15c148167daaAf5Cf34f'],
    ['USDC', 6, '0x176211869cA2b568f2A7D4EE941E073a821EE1ff'],
  ],
  scroll: [
    ['WETH', 18, '0x5300000000000000000000000000000000000004'],
    ['USDC', 6, '0x06eFdBFf2a14a7c8E15944D1F4A48F9F95F663A4'],
  ],
  blast: [
    ['WETH', 18, '0x4300000000000000000000000000000000000004'],
    ['USDB', 18, '0x4300000000000000000000000000000000000003'],
  ],
  mantle: [
    ['WMNT', 18, '0x78c1b0C915c4FAA5FffA6CAbf0219DA63d7f4cb8'],
    ['USDC', 6, '0x09Bc4E0D864854c6aFB6eB9A9cdF58aC190D0dF9'],
  ],
  mode: [
    ['WETH', 18, '0x4200000000000000000000000000000000000006'],
    ['USDC', 6, '0xd988097fb8612cc24eeC14542bC03424c656005f'],
  ],
  gnosis: [
    ['WXDAI', 18, '0xe91D153E0b41518A2Ce8Dd3D7944Fa863463a97d'],
    ['USDC', 6, '0xDDAfbb505ad214D7b80b1f830fcCc89B60fb7A83'],
  ],
  celo: [['USDC', 6, '0xcebA9300f2b948710d2653dD7B07f33A8B32118C']],
  sei: [
    ['WSEI', 18, '0xE30feDd158A2e3b13e9badaeABaFc5516e95e8C7'],
    ['USDC', 6, '0xe15fC38F6D8c56aF07bbCBe3BAf5708A2Bf42392'],
    ['USDC.n', 6, '0x3894085Ef7Ff0f0aeDf52E2A2704928d1Ec074F1'],
  ],
  opbnb: [
    ['WBNB', 18, '0x4200000000000000000000000000000000000006'],
    ['USDT', 18, '0x9e5AAC1Ba1a2e6aEd6b32689DFcF62A509Ca96f3'],
  ],
  cronos: [
    ['WCRO', 18, '0x5C7F8A570d578ED84E63fdFA7b1eE72dEae1AE23'],
    ['USDC', 6, '0x3D7F2C478aAfdB65542BCB44bCeeC05849999d2D'],
  ],
  worldchain: [
    ['WETH', 18, '0x4200000000000000000000000000000000000006'],
    ['USDC', 6, '0x79A02482A880bCE3F13e09Da970dC34db4CD24d1'],
  ],
  plume: [
    ['WPLUME', 18, '0xEa237441c92CAe6FC17Caaf9a7acB3f953be4bd1'],
    ['pUSD', 6, '0xdddD73F5Df1F0DC31373357beAC77545dC5A6f3F'],
  ],
  hedera: [
    ['WHBAR', 8, '0xb1F616b8134F602c3Bb465fB5b5e6565cCAd37Ed'],
    ['USDC', 6, '0x000000000000000000000000000000000006f89a'],
  ],
  'dogeos-testnet': [],
  'arc-testnet': [],
  arc: [],
}

/** Under which markets price a coin whose wrapped form isn't listed here. */
const PRICED_AS: Readonly<Record<string, string>> = {
  solana: SOL_NATIVE_MINT,
  celo: '0x471EcE3750Da237f93B8E339c536989b8978a438',
}

/** By network; within one, the coin comes first. */
export const BUNDLED_TOKENS: readonly BundledToken[] = [
  ...new Set([...Object.keys(TOKENS), ...CHAINS.map(({ id }) => id)]),
].flatMap(tokensOf)

const BY_CHAIN = groupBy(BUNDLED_TOKENS, ({ chainId }) => chainId)

export const tokensForChain = (chainId: string): readonly BundledToken[] => BY_CHAIN.get(chainId) ?? []

export function curatedToken(chainId: string, token: string): BundledToken | undefined {
  const fold = (address: string) => (address.startsWith('0x') ? address.toLowerCase() : address)
  return tokensForChain(chainId).find(({ address }) => fold(address) === fold(token))
}

function tokensOf(id: string): BundledToken[] {
  const coin = chainById(id)?.gasToken
  if (!coin) throw new Error(`${id} is no network of the wallet`)
  const tokens = TOKENS[id] ?? []
  const wrapped = tokens.find(([symbol]) => symbol.toUpperCase() === `W${coin.symbol}`.toUpperCase())
  const priceAddress = PRICED_AS[id] ?? wrapped?.[2]
  return [
    { chainId: id, address: 'native', ...coin, ...(priceAddress && { priceAddress }) },
    ...tokens
      .filter(([, , address]) => address !== '')
      .map(([symbol, decimals, address]) => ({ chainId: id, address, symbol, decimals })),
  ]
}
