import { market } from '#config/deployment/market.ts'
import { jupiterPerps, PERPS_SYMBOLS } from '#config/deployment/solanaYield.ts'
import { asNumber, asRecord } from '#lib/asValue.ts'
import { UserError } from '#lib/UserError.ts'

import {
  decodePerpsCustody,
  decodePerpsPool,
  decodePerpsPosition,
  type PerpsCustody,
  perpsPositionCandidates,
  perpsUnrealisedPnl,
} from './core/perpsAccounts.ts'
import { fetchJsonQuiet, readAccounts } from './reads.ts'
import { yieldErrorT as t } from './texts.ts'

export type PerpsRow = Awaited<ReturnType<typeof loadPerpsPositions>>[number]

/** Read once for the life of the page. */
let heldCustodies: readonly PerpsCustody[] | undefined

async function readCustodies(): Promise<PerpsCustody[]> {
  const [pool] = await readAccounts([jupiterPerps.pool])
  if (!pool) throw new UserError(t('perps.noPool'))
  const addresses = decodePerpsPool(pool)
  const accounts = await readAccounts(addresses)
  return addresses.flatMap((address, at) => (accounts[at] ? decodePerpsCustody(address, accounts[at]) : []))
}

export async function loadPerpsPositions(wallet: string) {
  const custodies = (heldCustodies ??= await readCustodies())
  const candidates = perpsPositionCandidates(wallet, custodies)
  const accounts = await readAccounts(candidates)
  const open = candidates
    .flatMap((address, at) => (accounts[at] && decodePerpsPosition(address, accounts[at])) ?? [])
    .filter(({ sizeUsd }) => sizeUsd > 0)
  if (open.length === 0) return []

  const mintOf = (custody: string) => custodies.find(({ address }) => address === custody)?.mint ?? ''
  const symbolOf = (custody: string) => PERPS_SYMBOLS[mintOf(custody)] ?? mintOf(custody).slice(0, 4)
  const mints = [...new Set(open.map(({ custody }) => mintOf(custody)))].filter(Boolean)
  const prices = asRecord(await fetchJsonQuiet(`${market.jupiterData}/price/v3?ids=${mints.join(',')}`))
  return open.map((position) => {
    const markUsd = asNumber(asRecord(prices[mintOf(position.custody)])['usdPrice'])
    return {
      ...position,
      symbol: symbolOf(position.custody),
      collateralSymbol: symbolOf(position.collateralCustody),
      leverage: position.collateralUsd > 0 ? position.sizeUsd / position.collateralUsd : 0,
      markUsd,
      unrealisedPnlUsd: markUsd === null ? null : perpsUnrealisedPnl(position, markUsd),
    }
  })
}
