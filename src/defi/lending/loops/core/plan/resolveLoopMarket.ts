import { type Address, getAddress, type Hex, isAddress } from 'viem'

import { LOOP_CONTRACTS } from '#config/deployment/loops.ts'
import type { MarketParams } from '#defi/lending/loops/core/calls/routerCalls.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'

import { eulerSubAccountId } from './eulerMaths.ts'
import { morphoMarketId } from './morphoMaths.ts'
import { badMarket } from './PlanError.ts'

interface Resolved {
  readonly marketId: string
  readonly debtToken: Address
  readonly collateralToken: Address
  readonly pt: boolean
  readonly minHoldSec: number | undefined
  readonly router: Address
}

export interface MorphoRef extends Resolved {
  readonly adapter: 'morpho'
  readonly morpho: Address
  readonly id: Hex
  readonly params: MarketParams
}

export interface EulerRef extends Resolved {
  readonly adapter: 'euler'
  readonly evc: Address
  readonly collateralVault: Address
  readonly debtVault: Address
  readonly subAccount: number
}

export type LoopMarketRef = MorphoRef | EulerRef

type Params = Readonly<Record<string, unknown>>

/** Holds a market of the snapshot against its own id and the contracts that the app ships with. */
export function resolveLoopMarket(
  market: LoopMarket,
  routers: Readonly<Record<'morpho' | 'euler', Address | ''>>,
): LoopMarketRef {
  const { exec } = market
  if (!exec?.params) throw badMarket('no execution data')
  if (exec.adapter !== 'morpho' && exec.adapter !== 'euler') throw badMarket('unsupported protocol')
  const router = routers[exec.adapter]
  if (!router) throw badMarket(`the ${exec.adapter === 'morpho' ? 'Morpho' : 'Euler'} router is not deployed`)
  const resolved = {
    marketId: market.id,
    debtToken: getAddress(market.debt.address),
    collateralToken: getAddress(market.collateral.address),
    pt: market.family === 'pt',
    minHoldSec: exec.minHoldSec,
    router,
  }
  return (exec.adapter === 'morpho' ? onMorpho : onEuler)(resolved, exec.params)
}

export const isSame = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase()

export function addressIn(params: Params, name: string): Address {
  const value = params[name]
  if (typeof value !== 'string' || !isAddress(value, { strict: false })) throw badMarket(`missing ${name}`)
  return getAddress(value)
}

function onMorpho(resolved: Resolved, given: Params): MorphoRef {
  const morpho = addressIn(given, 'morpho')
  const { marketId, lltv } = given
  if (typeof marketId !== 'string') throw badMarket('missing marketId')
  if (!/^\d+$/.test(String(lltv))) throw badMarket('missing lltv')
  const params = {
    loanToken: addressIn(given, 'loanToken'),
    collateralToken: addressIn(given, 'collateralToken'),
    oracle: addressIn(given, 'oracle'),
    irm: addressIn(given, 'irm'),
    lltv: BigInt(String(lltv)),
  }
  if (morpho !== LOOP_CONTRACTS.MORPHO) throw badMarket('unknown Morpho address')
  const id = morphoMarketId(params)
  if (!isSame(marketId, id) || !isSame(resolved.marketId, `morpho:${id}`))
    throw badMarket('the market id does not match its parameters')
  if (params.loanToken !== resolved.debtToken || params.collateralToken !== resolved.collateralToken)
    throw badMarket('the tokens do not match the market')
  return { ...resolved, adapter: 'morpho', morpho, id, params }
}

function onEuler(resolved: Resolved, given: Params): EulerRef {
  const evc = addressIn(given, 'evc')
  const collateralVault = addressIn(given, 'collateralVault')
  const debtVault = addressIn(given, 'debtVault')
  if (evc !== LOOP_CONTRACTS.EVC) throw badMarket('unknown EVC address')
  if (!isSame(resolved.marketId, `euler:${debtVault}:${collateralVault}`))
    throw badMarket('the market id does not match its vaults')
  if (collateralVault === debtVault) throw badMarket('collateral and debt vault are the same')
  const subAccount = eulerSubAccountId(collateralVault, debtVault)
  return { ...resolved, adapter: 'euler', evc, collateralVault, debtVault, subAccount }
}
