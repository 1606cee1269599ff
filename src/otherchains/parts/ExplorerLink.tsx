import { BigLink } from '#app/ui/BigLink.tsx'

import { useChainPartsT } from './texts.ts'

export function ExplorerLink({ href }: { href: string }) {
  const t = useChainPartsT()
  return (
    <BigLink variant="ghost" href={href}>
      {t('explorer')} ↗
    </BigLink>
  )
}
