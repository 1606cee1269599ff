import { useMemo, useSyncExternalStore } from 'react'

import { BrandBar } from '#app/ui/BrandBar.tsx'
import { PageShell } from '#app/ui/PageShell.tsx'
import { Title } from '#app/ui/Title.tsx'
import { Toaster } from '#app/ui/Toaster.tsx'
import { decodePayLink } from '#send/pay/core/payLink.ts'

import { ClaimPage } from './ClaimPage.tsx'
import { RequestPage } from './RequestPage.tsx'
import { usePayPageT } from './texts.ts'

/** For somebody who may have no wallet. It opens none and stores nothing. */
export function PayPage() {
  const t = usePayPageT()
  // A second link that is pasted into the same tab doesn't load the page anew.
  const fragment = useSyncExternalStore(onHashChange, () => location.hash.slice(1))
  const payload = useMemo(() => decodePayLink(fragment), [fragment])
  const openInWallet = () => location.assign(`/#pay=${fragment}`)
  return (
    <PageShell narrow>
      <BrandBar />
      {!payload ? (
        <Title text={t('payPage.broken')}>{t('payPage.nothing')}</Title>
      ) : payload.kind === 'claim' ? (
        <ClaimPage key={fragment} payload={payload} onOpen={openInWallet} />
      ) : (
        <RequestPage payload={payload} onOpen={openInWallet} />
      )}
      <p className="z-note">{t('payPage.footer')}</p>
      <Toaster />
    </PageShell>
  )
}

function onHashChange(listener: () => void): () => void {
  addEventListener('hashchange', listener)
  return () => removeEventListener('hashchange', listener)
}
