// Asked with the person's own Ordiscan key. Both readers reject when it doesn't answer.

import { collectibles } from '#config/deployment/collectibles.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import type { NftItem } from './core/nftItem.ts'
import { nftEntries, nftText } from './nftFields.ts'

const ON_BITCOIN = { chainId: 'bitcoin', chainName: 'Bitcoin', contract: '' }

export async function getBtcOrdinals(
  address: string,
  key: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<NftItem[]> {
  return (await ask(address, 'inscriptions', key, fetch)).map((entry) => {
    const id = nftText(entry['inscription_id'] ?? entry['id'])
    const number = nftText(entry['inscription_number'] ?? entry['number'])
    const rarity = nftText(entry['sat_rarity'])
    const isPicture = id !== '' && /^image\/|svg/i.test(asText(entry['content_type']))
    return {
      ...ON_BITCOIN,
      tokenId: id,
      name: number ? `Inscription #${number}` : 'Inscription',
      collection: isRare(rarity) ? `Ordinal · ${rarity} sat` : 'Bitcoin Ordinal',
      image: isPicture ? `${collectibles.ordinalsContent}/content/${encodeURIComponent(id)}` : null,
      standard: 'Ordinal',
    }
  })
}

export async function getBtcRareSats(
  address: string,
  key: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<NftItem[]> {
  return (await ask(address, 'rare-sats', key, fetch)).flatMap((entry) => {
    const satributes = asList(entry['satributes']).map(nftText).filter(isRare)
    if (satributes.length === 0) return []
    return {
      ...ON_BITCOIN,
      tokenId: nftText(entry['sat']) || nftText(entry['utxo']) || satributes.join('-'),
      name: nftText(satributes.join(' · ')),
      collection: 'Rare sat',
      image: null,
      standard: 'Rare Sat',
    }
  })
}

const isRare = (rarity: string) => rarity !== '' && rarity.toLowerCase() !== 'common'

async function ask(address: string, what: string, key: string, fetch: Fetch) {
  if (!address || !key) return []
  const answer = await fetchJson(`${collectibles.ordiscanApi}/v1/address/${address}/${what}`, {
    fetch,
    headers: { authorization: `Bearer ${key}` },
  })
  return nftEntries(Array.isArray(answer) ? answer : asRecord(answer)['data'])
}
