import { CHAINS } from '#core/chains/chains.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import type { NftHoldings, NftItem } from './core/nftItem.ts'
import { getEvmNfts } from './getEvmNfts.ts'
import { getSolanaNfts } from './getSolanaNfts.ts'
import { getBtcOrdinals, getBtcRareSats } from './ordiscan.ts'

const SOURCE_TIMEOUT_MS = 8_000

interface Source {
  network: string
  reading: Promise<NftItem[]>
  /** Picks its own items out of an earlier list. */
  gave: (item: NftItem) => boolean
}

/** Networks in the registry's order, then Bitcoin. A source that fails or is late keeps its `previous` items. Never rejects. */
export async function fetchAllNfts(
  account: Pick<WalletAccount, 'evmAddress' | 'solanaAddress' | 'bitcoinAddress'>,
  ordiscanKey: string,
  previous: readonly NftItem[] = [],
  fetch: Fetch = serviceFetch.explorer,
): Promise<NftHoldings> {
  const onBitcoin = (standard: string, read: typeof getBtcOrdinals): Source => ({
    network: 'Bitcoin',
    reading: read(account.bitcoinAddress, ordiscanKey, fetch),
    gave: (item) => item.chainId === 'bitcoin' && item.standard === standard,
  })
  const sources: Source[] = [
    ...CHAINS.map(({ id, name, kind, rpcs }) => ({
      network: name,
      reading:
        kind === 'solana'
          ? getSolanaNfts(rpcs, account.solanaAddress, fetch)
          : getEvmNfts(id, account.evmAddress, fetch),
      gave: (item: NftItem) => item.chainId === id,
    })),
    onBitcoin('Ordinal', getBtcOrdinals),
    onBitcoin('Rare Sat', getBtcRareSats),
  ]
  const answers = await Promise.all(sources.map(({ reading }) => withTimeout(reading, SOURCE_TIMEOUT_MS)))
  return {
    items: sources.flatMap(({ gave }, at) => answers[at] ?? previous.filter(gave)),
    unread: [...new Set(sources.flatMap(({ network }, at) => (answers[at] ? [] : network)))],
  }
}
