import { type ComponentType, createElement, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useSlot } from '#app/navigation/useSlot.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { useRun } from '#app/ui/useRun.ts'

import { useRevealT } from './texts.ts'
import { TypedWipe } from './TypedWipe.tsx'

declare module '#app/navigation/useSlot.ts' {
  interface Slots {
    /** Before the wallet leaves this device: what its recovery phrase doesn't bring back. */
    WhatElseGoes: ComponentType
  }
}

export function WipePage({ onClose }: { onClose: () => void }) {
  const t = useRevealT()
  const whatElseGoes = useSlot('WhatElseGoes')
  const wipe = useWalletStore((wallet) => wallet.wipe)
  const [error, setError] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => setError(undefined),
    onSuccess: onClose,
    onError: (thrown) => setError(humanizeError(thrown)),
  })
  return (
    <>
      <Notice tone="bad">{t('wipe.warn')}</Notice>
      {whatElseGoes && createElement(whatElseGoes)}
      {error && <Notice tone="bad">{error}</Notice>}
      <TypedWipe busy={busy} onConfirm={() => void run(wipe)}>
        {t(busy ? 'wipe.removing' : 'wipe.button')}
      </TypedWipe>
    </>
  )
}
