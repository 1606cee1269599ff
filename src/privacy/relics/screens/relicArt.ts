import { cindreval } from '#config/deployment/relics.ts'
import { shortAddress } from '#lib/format/address.ts'
import type { NftItem } from '#portfolio/nfts/core/nftItem.ts'
import { getEvmNfts } from '#portfolio/nfts/getEvmNfts.ts'
import type { RelicRecord } from '#privacy/relics/vault.ts'

import { cdrT as t } from './texts.ts'

/** What the explorer knows of the tokens in the vault, by collection and id. */
export type RelicArt = ReadonlyMap<string, Pick<NftItem, 'name' | 'collection' | 'image'>>

const keyOf = (contract: string, tokenId: string) => `${contract.toLowerCase()}:${tokenId}`

export async function fetchRelicArt(): Promise<RelicArt> {
  const items = await getEvmNfts('monad', cindreval)
  return new Map(items.map((item) => [keyOf(item.contract, item.tokenId), item]))
}

export interface ShownRelic {
  readonly name: string
  readonly note: string
  readonly image: string | undefined
}

export function showRelic(
  { relicId, collection, id, amount }: RelicRecord,
  all: RelicArt | undefined,
): ShownRelic {
  const art = all?.get(keyOf(collection, String(id)))
  const facts = [
    art?.collection ?? t('cdr.row.collection'),
    shortAddress(collection),
    t('cdr.row.relicNo', { id: relicId }),
  ]
  return {
    name: `${art?.name ?? `#${id}`}${amount > 0n ? ` × ${amount}` : ''}`,
    note: `${facts.join(' · ')}${art ? '' : ` · ${t('cdr.row.unlisted')}`}`,
    image: art?.image ?? undefined,
  }
}
