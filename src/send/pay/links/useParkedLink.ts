import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { monad } from '#chains/evm/monad.ts'
import { readEvmDecimals } from '#chains/evm/tokenReads.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { UserError } from '#lib/UserError.ts'
import { escrowAddressOf, LINK_TOKENS, type PayToken } from '#send/pay/core/payTokens.ts'

import { claimKeyOf, isClaimable, type ParkedLink, payLinkEscrowLive, readPayLink } from './escrow.ts'
import { linkT as t } from './texts.ts'

const REFRESH_MS = 5000

export interface ShownLink extends ParkedLink {
  /** Absent while the link holds nothing, and for a token that doesn't say what one of it is. */
  readonly coin: PayToken | undefined
  readonly isKnownCoin: boolean
}

export interface LinkState {
  readonly link: ShownLink | undefined
  readonly claimable: boolean
  readonly problem: string | undefined
}

/** Read again until settled: a link can be opened before its money is there. */
export function useParkedLink(secret: Hex): LinkState {
  const claimKey = useMemo(() => claimKeyOf(secret), [secret])
  const { data: link, error } = useQuery({
    queryKey: ['pay-link', claimKey],
    queryFn: () => readShownLink(claimKey),
    retry: false,
    gcTime: 0,
    refetchInterval: ({ state }) =>
      state.data?.status === 'claimed' || state.data?.status === 'cancelled' ? false : REFRESH_MS,
  })
  return {
    link,
    claimable: link !== undefined && isClaimable(link),
    problem: !link && error ? humanizeError(error) : undefined,
  }
}

async function readShownLink(claimKey: Hex): Promise<ShownLink> {
  const link = await readPayLink(claimKey).catch(async (error: unknown) => {
    throw (await payLinkEscrowLive()) ? error : new UserError(t('pay.claim.notLive'))
  })
  const known = LINK_TOKENS.find((token) => escrowAddressOf(token) === link.token)
  if (known || link.status === 'none') return { ...link, coin: known, isKnownCoin: true }
  // Not its own symbol: that could be "USDC".
  const decimals = await readEvmDecimals(monad(), link.token)
  const coin =
    decimals === undefined ? undefined : { address: link.token, symbol: shortAddress(link.token), decimals }
  return { ...link, coin, isKnownCoin: false }
}
