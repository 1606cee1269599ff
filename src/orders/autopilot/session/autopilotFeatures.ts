// What a session may call. Only contracts whose calldata is known here are listed, because only there can the
// recipient be pinned to the vault: an aggregator's opaque call could pay anybody.

import { type AbiFunction, getAbiItem, pad, toFunctionSelector, toHex, zeroAddress } from 'viem'

import type { Hex } from '#lib/encoding/hex.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { KURU2_ACCOUNT_ABI, KURU2_MARKET_ABI } from '#portfolio/kuru/core/kuru2Abi.ts'
import { KURU2_ACCOUNT_CORE, KURU2_MARKETS, KURU2_NATIVE } from '#portfolio/kuru/core/kuru2Markets.ts'
import type { Permission } from '#security/smartAccount/core/sessionPolicy.ts'
import { CANDOR_ABI, CANDOR_ROUTER } from '#swap/core/candorRouter.ts'
import { RFQ_ABI, RFQ_CONTRACT } from '#swap/core/rfqQuote.ts'

export interface AutopilotFeature {
  readonly id: 'swaps' | 'rfq' | 'kuru'
  /** Not granted by this build. */
  readonly retired: boolean
  readonly permissions: (vault: Hex) => readonly Permission[]
  /** Keys of `VAULT_TOKENS`. */
  readonly tokens: readonly string[]
}

export interface VaultToken {
  readonly address: Hex
  readonly decimals: number
}

const curated = tokensForChain('monad').filter(({ address }) => address !== 'native')
const kuruBases = KURU2_MARKETS.filter(({ baseToken }) => baseToken !== KURU2_NATIVE)

/** By symbol. */
export const VAULT_TOKENS: ReadonlyMap<string, VaultToken> = new Map([
  ...kuruBases.map(
    ({ base, baseToken, baseDecimals }) => [base, { address: baseToken, decimals: baseDecimals }] as const,
  ),
  ...curated.map(({ symbol, address, decimals }) => [symbol, { address: address as Hex, decimals }] as const),
])

/** Another can be bought by the session, but not sold. USDC is what its sales bring. */
export const canVaultSell = (address: string): boolean =>
  address === 'native' ||
  [...VAULT_TOKENS].some(
    ([symbol, one]) => symbol !== 'USDC' && one.address.toLowerCase() === address.toLowerCase(),
  )

/** `words` fixes words of the calldata by their number, the first after the selector being 0. */
function permit(target: string, item: AbiFunction, words: Readonly<Record<number, Hex>> = {}): Permission {
  const rules = Object.entries(words).map(([word, value]) => ({
    offset: 4 + 32 * Number(word),
    value: pad(value),
  }))
  return { target: target as Hex, selector: toFunctionSelector(item), rules }
}

export const AUTOPILOT_FEATURES: readonly AutopilotFeature[] = [
  {
    id: 'swaps',
    retired: false,
    // Where the parameters begin, their recipient, where their venues begin, and that there are none: a venue is code
    // of the caller's choice.
    permissions: (vault) => [
      permit(CANDOR_ROUTER, getAbiItem({ abi: CANDOR_ABI, name: 'swapExactIn' }), {
        0: toHex(32),
        5: vault,
        9: toHex(9 * 32),
        10: toHex(0),
      }),
    ],
    tokens: curated.map(({ symbol }) => symbol),
  },
  {
    id: 'rfq',
    retired: RFQ_CONTRACT === zeroAddress,
    permissions: (vault) => [permit(RFQ_CONTRACT, RFQ_ABI[0], { 9: vault })],
    tokens: [],
  },
  {
    id: 'kuru',
    retired: false,
    permissions: (vault) => [
      permit(KURU2_ACCOUNT_CORE, getAbiItem({ abi: KURU2_ACCOUNT_ABI, name: 'deposit' }), { 0: vault }),
      ...KURU2_MARKETS.map(({ address }) =>
        permit(address, getAbiItem({ abi: KURU2_MARKET_ABI, name: 'batch' })),
      ),
    ],
    tokens: kuruBases.map(({ base }) => base),
  },
]
