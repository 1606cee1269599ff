import { EULER_CONTRACTS } from './lending.ts'
import { monadTokens } from './monadTokens.ts'
import { profile, service } from './profile.ts'

// Leveraged loops on Monad. The local world places its contracts at the same addresses.

type Address = `0x${string}`

export const LOOP_CONTRACTS = {
  WMON: monadTokens.WMON,
  MORPHO: '0xD5D960E8C380B724a48AC59E2DfF1b2CB4a1eAee',
  EVC: EULER_CONTRACTS.evc,
  NEVERLAND_POOL: '0x80F00661b13CC5F6ccd3885bE7b4C9c67545D585',
  KYBER_ROUTER: '0x6131B5fae19EA4f9D964eAc0408E4408b66337b5',
  CURVE_LST_POOL: '0x74d80eE400D3026FDd2520265cC98300710b25D4',
} as const

export const CURVE_COIN_INDEX = { WMON: 0, shMON: 1, sMON: 2, gMON: 3 } as const

/** An empty address is a router that isn't deployed: its markets are neither opened, closed nor looked for. */
export const LOOP_ROUTERS: Readonly<{ neverland: Address; morpho: Address | ''; euler: Address | '' }> = {
  neverland: '0xF2909c9953CE5d41A601f1a9d14454301D284Ff4',
  morpho: '0x1110Ec8f19266B69e763C2cC87ff4eA383575339',
  euler: '0x94358780c7d4107273d4C66514CC61f087537Bb1',
}

export const KYBERSWAP_API = `${service('kyberswap', 'https://aggregator-api.kyberswap.com')}/monad/api/v1`

interface Token {
  readonly symbol: string
  readonly address: Address
}

export interface OneClickMarket {
  readonly id: string
  readonly kind: 'max-loop' | 'borrow-back' | 'loop-payout' | 'stable-loop' | 'fixed-loop' | 'stack'
  readonly adapter: 'morpho' | 'euler'
  readonly protocol: string
  readonly family: 'lst-mon' | 'lst-supply' | 'stable' | 'pt'
  readonly collateral: Token
  readonly debt: Token
  readonly params: Readonly<Record<string, string>>
}

type Terms = Pick<OneClickMarket, 'kind' | 'family' | 'collateral' | 'debt'>

const onMorpho = (
  terms: Terms,
  params: Record<'marketId' | 'oracle' | 'irm' | 'lltv', string>,
): OneClickMarket => ({
  ...terms,
  id: `morpho:${params.marketId}`,
  adapter: 'morpho',
  protocol: 'Morpho',
  params: {
    ...params,
    morpho: LOOP_CONTRACTS.MORPHO,
    loanToken: terms.debt.address,
    collateralToken: terms.collateral.address,
  },
})

const onEuler = (terms: Terms, vaults: Record<'debtVault' | 'collateralVault', Address>): OneClickMarket => ({
  ...terms,
  id: `euler:${vaults.debtVault}:${vaults.collateralVault}`,
  adapter: 'euler',
  protocol: 'Euler',
  params: { ...vaults, evc: LOOP_CONTRACTS.EVC },
})

function localMarkets(): OneClickMarket[] {
  const rates = { irm: '0x2264dBA96ce501ee80322aC01186886d52fA9b2f', lltv: '915000000000000000' }
  return [
    onMorpho(
      {
        kind: 'stable-loop',
        family: 'stable',
        collateral: { symbol: 'yUSD', address: '0x13F3ddaAa010f64984814c954c587512210aAe18' },
        debt: { symbol: 'USDC', address: monadTokens.USDC },
      },
      {
        ...rates,
        marketId: '0xccab1a789f5805fe21eeef1650d9b229c99eb98e5e1fce7b5eec2604f30bc4c8',
        oracle: '0xc7CBBfdEb02083EAd4B6FFa808889EE32A576810',
      },
    ),
    onMorpho(
      {
        kind: 'fixed-loop',
        family: 'pt',
        collateral: { symbol: 'PT-AUSD', address: '0x21a096D247B426dE044fE764d6F52297A877ac86' },
        debt: { symbol: 'AUSD', address: monadTokens.AUSD },
      },
      {
        ...rates,
        marketId: '0x792c2d94c7b53ad8f512cc4db8bd9199bc5a7e4c73bee5616b3d10be550e45c5',
        oracle: '0xa05d6971346c69b4eb5Fa646598dBa5af9e0D0D7',
      },
    ),
    onEuler(
      {
        kind: 'max-loop',
        family: 'lst-mon',
        collateral: { symbol: 'aprMON', address: '0x0c65A0BC65a5D819235B71F554D210D3F80E0852' },
        debt: { symbol: 'WMON', address: LOOP_CONTRACTS.WMON },
      },
      {
        debtVault: '0xdc57261C48467BE3ca11AA20eAF68a8bF3A94Cff',
        collateralVault: '0xDf00D0EE2609b80af4b4CB744cfA69066A5D7DB6',
      },
    ),
  ]
}

/** No public one has been confirmed yet. */
export const ONE_CLICK_MARKETS: readonly OneClickMarket[] = profile === 'local' ? localMarkets() : []
