/*
 * Lists the parts from which a world is built, in two groups. The setUp functions in ALWAYS are
 * imported statically, so their code loads together with this module. Those in FEATURES stay
 * behind functions that import them on demand, and the types below derive the permitted names and
 * the result of each setUp from that one object. A new entry therefore reaches the types and the
 * list of all names by itself.
 */
import { setUp as backend } from './backend/setUp.ts'
import { setUp as explorers } from './explorers/setUp.ts'
import type { SetUp } from './ground.ts'
import { setUp as market } from './market/setUp.ts'
import { setUp as nodes } from './nodes/setUp.ts'

/** What every wallet asks for when it opens, so every world has it. Keep it quick: each test pays for it. */
export const ALWAYS: readonly SetUp<unknown>[] = [nodes, explorers, market, backend]

/** A test names the ones that it needs, and loads no other; `npm start` runs them all. One line for each folder. */
export const FEATURES = {
  // Keep each value a function: a bare import() here would start loading every feature as soon as
  // this module is read. The path must stay a literal too, since TypeScript takes the module's
  // type from it.
  aave: () => import('./lending/aave.ts'),
  agentIdentity: () => import('./agentIdentity/setUp.ts'),
  algorandRouter: () => import('./algorandRouter/setUp.ts'),
  avnu: () => import('./avnu/setUp.ts'),
  confidential: () => import('./confidential/setUp.ts'),
  confidentialOlder: () => import('./confidential/older.ts'),
  curvance: () => import('./lending/curvance.ts'),
  euler: () => import('./lending/euler.ts'),
  dizedoru: () => import('./dizedoru/setUp.ts'),
  earn: () => import('./earn/setUp.ts'),
  exolix: () => import('./exolix/setUp.ts'),
  feeds: () => import('./feeds/setUp.ts'),
  helloTrade: () => import('./perps/helloTrade.ts'),
  hyperliquid: () => import('./perps/hyperliquid.ts'),
  intents: () => import('./intents/setUp.ts'),
  kovra: () => import('./kovra/setUp.ts'),
  kuru: () => import('./kuru/setUp.ts'),
  kuruLegacy: () => import('./kuruLegacy/setUp.ts'),
  loopsEuler: () => import('./loops/euler.ts'),
  loopsMorpho: () => import('./loops/morpho.ts'),
  loopsNeverland: () => import('./loops/neverland.ts'),
  lens: () => import('./lens/setUp.ts'),
  liquidityBook: () => import('./liquidityBook/setUp.ts'),
  mail: () => import('./mail/setUp.ts'),
  models: () => import('./models/setUp.ts'),
  morphoBlue: () => import('./lending/morphoBlue.ts'),
  morphoVaults: () => import('./lending/morphoVaults.ts'),
  nativeSwaps: () => import('./nativeSwaps/setUp.ts'),
  near: () => import('./near/setUp.ts'),
  nearDefi: () => import('./nearDefi/setUp.ts'),
  nadFun: () => import('./nadFun/setUp.ts'),
  passkeyAccount: () => import('./passkeyAccount/setUp.ts'),
  neverland: () => import('./lending/neverland.ts'),
  nfts: () => import('./nfts/setUp.ts'),
  onramps: () => import('./onramps/setUp.ts'),
  peer: () => import('./peer/setUp.ts'),
  pendle: () => import('./pendle/setUp.ts'),
  pqAccounts: () => import('./pqAccounts/setUp.ts'),
  pumpFun: () => import('./pumpFun/setUp.ts'),
  relics: () => import('./relics/setUp.ts'),
  reputation: () => import('./reputation/setUp.ts'),
  riskyTokens: () => import('./riskyTokens/setUp.ts'),
  routes: () => import('./routes/setUp.ts'),
  social: () => import('./social/setUp.ts'),
  // Several features can share a folder, as here. Each key loads its own entry module, so asking
  // for social doesn't by itself call the loader of the demo or of the markets.
  socialDemo: () => import('./social/demo.ts'),
  socialMarkets: () => import('./social/markets.ts'),
  solanaYield: () => import('./solanaYield/setUp.ts'),
  sponsor: () => import('./sponsor/setUp.ts'),
  staking: () => import('./staking/setUp.ts'),
  stealth: () => import('./stealth/setUp.ts'),
  stocks: () => import('./stocks/setUp.ts'),
  testSite: () => import('./testSite/setUp.ts'),
  traps: () => import('./traps/setUp.ts'),
  uniswapV2: () => import('./uniswapV2/setUp.ts'),
  uniswapV4: () => import('./uniswapV4/setUp.ts'),
  walletConnect: () => import('./walletConnect/setUp.ts'),
  watch: () => import('./watch/setUp.ts'),
}

/**
 * The keys as a union, so that a misspelt feature name fails the type check.
 */
export type FeatureName = keyof typeof FEATURES

/**
 * What a feature's setUp gives back. Read it from the inside: the loader returns a promise of a
 * module, the module has a setUp, and the outer Awaited unwraps its result whether or not setUp is
 * async. For feeds this is the object with logins, timelines, headlines and the rest.
 */
export type Handle<Name extends FeatureName> = Awaited<
  ReturnType<Awaited<ReturnType<(typeof FEATURES)[Name]>>['setUp']>
>

/**
 * Object.keys is typed as plain strings, hence the cast. The names come in the order in which they
 * are written above.
 */
export const ALL_FEATURES = Object.keys(FEATURES) as readonly FeatureName[]
