import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import type { Hex } from '#lib/encoding/hex.ts'
import type { PostOfferProps } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'

import { saleKey, useSaleRefresh } from './saleQuery.ts'

export interface SaleSheet {
  onClose: () => void
  /** Something was opened, bought, sold or closed. */
  onDone: () => void
}

interface PostSale<News> {
  readonly kind: 'edition' | 'market'
  /** In ms. */
  readonly staleTime: number
  readonly read: (id: Hex, reader: Hex | undefined, mine: boolean) => Promise<News>
}

/** What is known of a post's sale, and which of its sheets is open. */
export function usePostSale<News, Sheet extends string>(
  { kind, staleTime, read }: PostSale<News>,
  { item, mine }: PostOfferProps,
) {
  const { id, retracted, lensCopyOf } = item
  const { address } = useSection().writer
  const { data: news } = useQuery({
    queryKey: saleKey(id, kind, address, mine),
    queryFn: () => read(id, address, mine),
    staleTime,
  })
  const refresh = useSaleRefresh(id)
  const [open, setOpen] = useState<Sheet>()
  const onClose = () => setOpen(undefined)
  const sheet: SaleSheet = {
    onClose,
    onDone: () => {
      onClose()
      void refresh()
    },
  }
  return { news, mayStart: mine && !retracted && lensCopyOf === undefined, open, setOpen, sheet }
}
