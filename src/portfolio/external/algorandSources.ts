import type { AlgorandAccount } from '#chains/algorand/algorandAccount.ts'
import { type AlgorandHolding, getAlgorandHoldings } from '#chains/algorand/getAlgorandHoldings.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { times } from '#portfolio/core/times.ts'

import {
  type DraftHolding,
  type HoldingSource,
  readCoin,
  type SourceContext,
  tokenSource,
  unreadCoin,
} from './holdingSource.ts'

const DECIMALS = 6

/** The default address, and the classic one where it holds anything. */
export function algorandSources({ account, fetch }: SourceContext): HoldingSource[] {
  const { algorandAddress, algorandClassicAddress } = account
  const standard: HoldingSource = {
    fallback: { rows: [unreadCoin('ALGO', 'Algorand')], failedList: 'algorand-asas' },
    read: async () => {
      const { account: state, assets, unread } = await getAlgorandHoldings(algorandAddress, fetch)
      const tokens = assets.map((asset) => ({ ...assetRow(asset), src: 'algorand-asas' as const }))
      return {
        rows: [algoRow('Algorand', state.amount), ...tokens].map(keyOf(state)),
        failedRows: unread.map((id) => `algorand:${id}`),
      }
    },
  }
  const readClassic = async () => {
    const { account: state, assets, unread } = await getAlgorandHoldings(algorandClassicAddress, fetch)
    const failedRows = unread.map((id) => `algorand-classic:${id}`)
    if (state.amount === 0n && assets.length === 0) return { rows: [], failedRows }
    const algorandAsset = { assetId: '0', decimals: DECIMALS, risky: false, accountType: 'classic' } as const
    const coin = { ...algoRow('Algorand · Classic', state.amount), algorandAsset }
    const rows = [coin, ...assets.map((asset) => assetRow(asset, 'classic'))]
    return { rows: rows.map(keyOf(state)), failedRows }
  }
  const classic = tokenSource('algorand-classic', algorandClassicAddress, readClassic, ['ALGO'])
  return [...(algorandAddress ? [standard] : []), ...classic]
}

const keyOf =
  ({ authAddr }: AlgorandAccount) =>
  (row: DraftHolding): DraftHolding =>
    authAddr ? { ...row, rekeyed: true } : row

const algoRow = (name: string, raw: bigint) =>
  readCoin('ALGO', name, { raw, amount: displayNumber(raw, DECIMALS) })

function assetRow(asset: AlgorandHolding, accountType?: 'classic'): DraftHolding {
  const { symbol, amount, raw, decimals, verification } = asset
  const isVerified = verification === 'verified' || verification === 'trusted'
  return {
    symbol,
    name: `${asset.name} · ${accountType ? 'Algorand Classic' : 'Algorand'}${isVerified ? '' : ' · unverified'}`,
    amount,
    raw,
    usd: isVerified ? times(amount, asset.usdPrice) : null,
    algorandAsset: {
      assetId: String(asset.assetId),
      decimals,
      risky: asset.risk.level !== 'ok',
      ...(accountType && { accountType }),
    },
  }
}
