import { skipToken, useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import type { Hex } from '#lib/encoding/hex.ts'
import type { PostOfferProps } from '#social/screens/slots.ts'
import { untilAnswered } from '#social/screens/untilAnswered.ts'
import { useSection } from '#social/screens/useSection.ts'

import { saleKey, useSaleRefresh } from './saleQuery.ts'

interface PostSale<News> {
  readonly kind: 'edition' | 'market'
  /** In ms. */
  readonly staleTime: number
  readonly read: (id: Hex, mine: boolean) => Promise<News>
  /** Whether anybody can have a copy. */
  readonly isOut: (news: News) => boolean
  readonly copiesHeld: (reader: Hex, id: Hex) => Promise<number>
}

/** How many copies the reader has. Unknown ones are never none. */
export interface HeldCopies {
  readonly copies: number | undefined
  /** Only set when they couldn't be read. */
  readonly readAgain: (() => void) | undefined
}

/** What is known of a post's sale, and which of its sheets is open. */
export function usePostSale<News, Sheet extends string>(
  { kind, staleTime, read, isOut, copiesHeld }: PostSale<News>,
  { item, mine }: PostOfferProps,
) {
  const { id, retracted, lensCopyOf } = item
  const { address } = useSection().writer
  const { data: news } = useQuery({
    queryKey: saleKey(id, kind, mine),
    queryFn: () => read(id, mine),
    staleTime,
    refetchInterval: untilAnswered,
  })
  const mayHold = address !== undefined && news !== undefined && isOut(news)
  const copies = useQuery({
    queryKey: saleKey(id, kind, 'held', address),
    queryFn: mayHold ? () => copiesHeld(address, id) : skipToken,
    staleTime,
  })
  const held: HeldCopies = {
    copies: mayHold ? copies.data : 0,
    readAgain: mayHold && copies.isLoadingError ? () => void copies.refetch() : undefined,
  }
  const refresh = useSaleRefresh(id)
  const [open, setOpen] = useState<Sheet>()
  // Also without a success: an earlier purchase may have landed, and who doesn't see it would pay again.
  const close = () => {
    setOpen(undefined)
    void refresh()
  }
  return { news, held, mayStart: mine && !retracted && lensCopyOf === undefined, open, setOpen, close }
}
