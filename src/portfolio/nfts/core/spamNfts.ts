import { EDITIONS_ADDRESS } from '#config/deployment/social.ts'
import { speaksAsUs } from '#lib/format/speaksAsUs.ts'

import type { NftItem } from './nftItem.ts'

const ZERO_WIDTH = /[\u200B-\u200D\uFEFF]/g

const SPAM_SIGNS = [
  // Links and domains, also with a disguised dot.
  /https?:\/\/|www\./i,
  /\b[a-z\d-]{2,} ?(?:\.|\[\.\]|\(dot\)) ?(?:com|xyz|io|net|org|app|fi|gg|vip|top|site|claims?|cc|live|pro|finance|events?|land|lol|click|link)\b/i,
  // Bait.
  /\b(?:claim|airdrop|voucher|redeem|giveaway|free\s+mint|you\s+won|won\s+\$?\d|mystery\s+box|gift\s?card)\b/i,
  /\b[a-z\d]{2,10}\s+#\d+\s+nft\s+pass\b/i,
  // Sums of money.
  /\$ ?\d[\d,.]* ?[km]?\b/i,
  /\b\d[\d,.]* ?[km]? ?(?:usdc|usdt|eth|btc|sol|arb|op|matic|bnb|mon|dai)\b/i,
  /\bup\s+(?:to\s+)?\$?\d[\d,.]* ?[km]?(?:\s+to\s+\$?\d|\b)/i,
]

/** Judged by its texts alone. Only the wallet's own contract may call something the wallet's. */
export function isSpamNft({
  name,
  collection,
  contract,
}: Pick<NftItem, 'name' | 'collection' | 'contract'>): boolean {
  const text = `${name} ${collection}`.replace(ZERO_WIDTH, '')
  const isOurs = EDITIONS_ADDRESS !== '' && contract.toLowerCase() === EDITIONS_ADDRESS.toLowerCase()
  return SPAM_SIGNS.some((sign) => sign.test(text)) || (!isOurs && speaksAsUs(text))
}

export function splitSpamNfts(items: readonly NftItem[]): { shown: NftItem[]; hidden: NftItem[] } {
  const split = { shown: [] as NftItem[], hidden: [] as NftItem[] }
  for (const item of items) split[isSpamNft(item) ? 'hidden' : 'shown'].push(item)
  return split
}
