import type { FeeNeed } from '#app/i18n/FeeShort.ts'
import { Reason } from '#app/ui/flow/Reason.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { feeCoinOf } from '#core/chains/feeCoinOf.ts'
import { type HomeCoins, lacksFeeCoin } from '#portfolio/lacksFeeCoin.ts'

import { reviewT as t } from './texts.ts'

/**
 * For a token that couldn't leave its network again. The way to that network's coin spares what the trade itself takes, unless
 * that follows the balance, as "Max" does.
 */
export const feeCoinNote = (
  home: HomeCoins,
  { chainId: network, address }: { readonly chainId: string; readonly address: string },
  keeps: FeeNeed['keeps'],
  isStuck = lacksFeeCoin(home, network),
) =>
  address !== 'native' &&
  isStuck && (
    <Notice icon="info">
      <Reason why={t('quote.noFeeCoin', feeCoinOf(network))} feeOn={{ network, keeps }} />
    </Notice>
  )
