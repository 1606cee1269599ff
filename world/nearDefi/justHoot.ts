import { Panic } from '#world/coins/journal.ts'
import type { Near } from '#world/coins/near/chain.ts'

import { DCL, type Dcl, dclPoolId } from './dcl.ts'

const PLATFORMS = { 1: 'launchpad.justhoot.near', 2: 'v2-launchpad.justhoot.near' }
const POOL_FEE_PIPS = 10_000
const SUPPLY = 10n ** 27n

export interface Launch {
  symbol: string
  name: string
  version: 1 | 2
  taxPips: number
  quoteToken: string
  /** The pool's start, against the whole supply. */
  quoteReserve: bigint
}

/** The launchpad: its `launch` makes a token of 18 decimals with its pool, and gives the token's id. */
export function deployJustHoot(near: Near, dcl: Dcl): (launch: Launch) => string {
  const feeStates = new Map<string, object>()
  near.deploy(PLATFORMS[2], {
    views: {
      get_token_fee_state: ({ token_id }: { token_id: string }) => {
        if (!feeStates.has(token_id)) throw new Panic('Unknown token')
        return feeStates.get(token_id)
      },
    },
  })
  return ({ symbol, name, version, taxPips, quoteToken, quoteReserve }) => {
    const id = `${symbol.toLowerCase()}.${PLATFORMS[version]}`
    const poolId = dclPoolId(id, quoteToken, POOL_FEE_PIPS)
    const tax = (from: string, to: string, amount: bigint) =>
      version === 1 || from === DCL || to === DCL ? (amount * BigInt(taxPips)) / 1_000_000n : 0n
    near.addToken(id, { symbol, name, decimals: 18, tax })
    const config = { platform_id: PLATFORMS[version], dcl_exchange_id: DCL, transfer_fee_pips: taxPips }
    const pool = version === 1 && {
      dcl_pool_id: poolId,
      dcl_quote_token_id: quoteToken,
      dcl_setup_failed: false,
    }
    near.deploy(id, { views: { get_config: () => ({ ...config, ...pool }) } })
    feeStates.set(id, { pool_id: poolId, quote_token_id: quoteToken, transfer_fee_pips: taxPips })
    dcl.seed(poolId, { feePips: POOL_FEE_PIPS, reserves: { [id]: SUPPLY, [quoteToken]: quoteReserve } })
    return id
  }
}
