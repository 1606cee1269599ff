import type { ChainDescriptor } from '#core/chains/chains.ts'
import { clipText } from '#guard/core/clipText.ts'
import { type SiteTypedData, toBigInt } from '#guard/core/typedData.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'

import type { Draft } from './Draft.ts'
import { addressText, coinsOf, listedToken, tokenListAmountText } from './lineValues.ts'
import { t } from './texts.ts'

type Item = Readonly<Record<string, unknown>>

/** What `itemType` calls the network's coin, a token, and one NFT. The rest are several of a kind, or any of a collection. */
const [COIN, TOKEN, NFT] = [0n, 1n, 2n]

/** An order of Seaport, in which most markets for NFTs trade: whoever has it can take the offer for what it asks. */
export function describeOrder(
  draft: Draft,
  { primaryType, message }: SiteTypedData,
  chain: ChainDescriptor | undefined,
): void {
  // Many orders under one signature.
  if (primaryType === 'BulkOrder') draft.line('canTake', t('v.unreadable'), 'takes')
  if (primaryType !== 'OrderComponents') return
  const signer = asText(message['offerer']).toLowerCase()
  const offer = asList(message['offer']).map(asRecord)
  const asked = asList(message['consideration']).map(asRecord)
  const own = asked.filter(({ recipient }) => asText(recipient).toLowerCase() === signer)
  draft.line('canTake', listText(chain, offer, mostOf) || t('v.unreadable'), 'takes')
  draft.line('youGet', listText(chain, own, leastOf) || t('v.nothing'), own.length > 0 ? 'comes' : 'takes')
}

/** An amount may rise or fall while the order stands. */
function endsOf({ startAmount, endAmount }: Item): [bigint, bigint] | undefined {
  const [start, end] = [toBigInt(startAmount), toBigInt(endAmount)]
  return start === undefined || end === undefined ? undefined : start < end ? [start, end] : [end, start]
}
const leastOf = (item: Item) => endsOf(item)?.[0]
const mostOf = (item: Item) => endsOf(item)?.[1]

function listText(
  chain: ChainDescriptor | undefined,
  items: readonly Item[],
  amountOf: (item: Item) => bigint | undefined,
): string {
  const worth = (item: Item) => coinsOf(chain, item['token'], amountOf(item) ?? 0n)
  // Whole: a site can put worthless things by the dozen before the one that it is after.
  return items
    .toSorted((one, other) => worth(other) - worth(one))
    .map((item) => itemText(chain, item, amountOf(item)))
    .join(', ')
}

function itemText(chain: ChainDescriptor | undefined, item: Item, amount: bigint | undefined): string {
  const { itemType, token, identifierOrCriteria } = item
  const kind = toBigInt(itemType)
  if (kind === undefined || amount === undefined) return t('v.unreadable')
  if (kind === COIN && chain) return `${amountText(amount, chain.gasToken.decimals)} ${chain.gasToken.symbol}`
  if (kind <= TOKEN) {
    const text = tokenListAmountText(chain, token, amount)
    return listedToken(chain, token) ? text : `${text} (${addressText(token)})`
  }
  const count = kind === NFT ? '' : `${amount} × `
  // Of "any of a collection" the number says which ones, as a hash.
  const id = kind <= NFT + 1n ? ` #${clipText(String(toBigInt(identifierOrCriteria)), 12)}` : ''
  return `${count}NFT${id} (${addressText(token)})`
}
