import type { UseQueryResult } from '@tanstack/react-query'
import type { ReactNode } from 'react'

import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'

import { useLendT } from './texts.ts'

/** What was last read, under a warning while it can't be read again. */
export function WhenRead<Data>({
  query,
  children,
}: {
  query: UseQueryResult<Data>
  children: (data: Data) => ReactNode
}) {
  const t = useLendT()
  const failed = query.errorUpdatedAt > query.dataUpdatedAt
  return (
    <>
      {failed && <Notice tone="bad">{t('lend.errReach')}</Notice>}
      {query.data === undefined ? !failed && <GhostRows count={4} /> : children(query.data)}
    </>
  )
}
