import { getIndexedNearTokens } from '#chains/near/fastNear.ts'
import { nearTokenMeta } from '#chains/near/nearTokenMeta.ts'
import { getNearFtBalance, type NearTokenBalance } from '#chains/near/nearTokenReads.ts'
import { justHootVersion } from '#core/chains/near/justHootVersion.ts'
import { isBuiltInNearToken } from '#core/chains/near/nearTokens.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { DexScreenerPrices } from '#portfolio/market/prices.ts'

import { justHootUsdPrice } from './justHootUsdPrice.ts'

export interface NearExtraToken extends NearTokenBalance {
  readonly priceUsd: number | undefined
  readonly tracked: boolean
  /** A small image as a data URL. */
  readonly icon: string | undefined
}

export interface NearExtraOptions {
  readonly fetch?: Fetch | undefined
  readonly skip?: readonly string[]
  /** Contracts that the person chose to follow. */
  readonly tracked?: readonly string[]
  readonly nearUsd?: number | undefined | Promise<number | undefined>
  /** Hears of each token that is there and whose contract doesn't tell its decimals now. */
  readonly onUnread?: (contractId: string) => void
}

const MOST_TOKENS = 40
const MOST_ICON_LENGTH = 16_000
/** A link would tell the token's maker who is looking. */
const INLINE_IMAGE = /^data:image\/(?:png|jpeg|webp|gif|svg\+xml);base64,[A-Za-z0-9+/=]+$/

/** The tracked and the JustHoot tokens that the account holds, tracked ones first. Throws when the indexer fails. */
export async function discoverNearExtraTokensStrict(
  accountId: string,
  { fetch, skip = [], tracked: trackedIds = [], nearUsd, onUnread }: NearExtraOptions = {},
): Promise<NearExtraToken[]> {
  const isWanted = (id: string) => !isBuiltInNearToken(id) && !skip.includes(id)
  const tracked = new Set(trackedIds.map((id) => id.toLowerCase()).filter(isWanted))
  const balances = await getIndexedNearTokens(accountId, fetch)
  // The indexer lags behind a purchase.
  const unlisted = [...tracked].filter((id) => !balances.has(id)).slice(0, MOST_TOKENS)
  await Promise.allSettled(
    unlisted.map(async (id) => balances.set(id, await getNearFtBalance(id, accountId, fetch))),
  )
  const candidates = [...balances]
    .filter(([id, raw]) => raw > 0n && isWanted(id) && (tracked.has(id) || justHootVersion(id)))
    .toSorted(([a], [b]) => Number(tracked.has(b)) - Number(tracked.has(a)))
    .slice(0, MOST_TOKENS)
  if (candidates.length === 0) return []

  const listedPrices = new DexScreenerPrices(fetch)
    .getPrices(
      'near',
      candidates.map(([id]) => id),
    )
    .catch(() => undefined)
  const priceOf = async (id: string) =>
    (await listedPrices)?.get(id) ??
    (tracked.has(id) && justHootVersion(id) ? justHootUsdPrice(id, await nearUsd, fetch) : undefined)
  const rows = await Promise.allSettled(
    candidates.map(async ([contractId, raw]): Promise<NearExtraToken> => {
      const { icon = '', ...meta } = await nearTokenMeta(contractId, fetch)
      return {
        ...meta,
        contractId,
        raw,
        amount: displayNumber(raw, meta.decimals),
        priceUsd: await priceOf(contractId).catch(() => undefined),
        tracked: tracked.has(contractId),
        icon: icon.length <= MOST_ICON_LENGTH && INLINE_IMAGE.test(icon) ? icon : undefined,
      }
    }),
  )
  return rows.flatMap((row, at) => {
    if (row.status === 'fulfilled') return row.value
    const [unread] = candidates[at] ?? []
    if (unread) onUnread?.(unread)
    return []
  })
}
