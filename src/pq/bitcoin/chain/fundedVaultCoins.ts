import type { PqbtcCoin, PqbtcKeyView, PqbtcVaultView } from './PqbtcVaultView.ts'

export interface FundedCoin {
  key: PqbtcKeyView
  coin: PqbtcCoin
}

/** What can be spent now, the largest first. */
export function fundedVaultCoins({ keys }: Pick<PqbtcVaultView, 'keys'>): FundedCoin[] {
  return keys
    .flatMap((key) => {
      const coin = key.coins.find(({ needsRescue }) => !needsRescue)
      return key.state === 'funded' && !key.conflict && coin?.confirmed ? [{ key, coin }] : []
    })
    .toSorted((one, other) => other.coin.value - one.coin.value)
}
