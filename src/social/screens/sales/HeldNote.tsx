import type { ReactNode } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { LinkButton } from '#app/ui/LinkButton.tsx'

import { useSaleT } from './texts.ts'
import type { HeldCopies } from './usePostSale.ts'

/** How many copies of the post one has, or another try at reading it; nothing where one has none. */
export function HeldNote({ copies, readAgain, after }: HeldCopies & { after?: ReactNode }) {
  const t = useSaleT()
  const common = useCommonT()
  if (readAgain)
    return (
      <>
        {after}
        {t('common.heldUnread')} <LinkButton onClick={readAgain}>{common('act.retry')}</LinkButton>
      </>
    )
  if (!copies) return null
  return (
    <>
      {after}
      {t('common.youHold', { n: copies.toLocaleString('en-US') })}
    </>
  )
}
