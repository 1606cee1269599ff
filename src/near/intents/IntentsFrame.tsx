import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { NearIcon } from '#app/ui/NearIcon.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { intentTokensQuery } from '#intents/fetchIntentTokens.ts'

import { useNearIntentsT } from './texts.ts'

const TITLE = 'NEAR Intents'

export function IntentsFrame({
  busy = false,
  onClose,
  children,
}: {
  busy?: boolean
  onClose: () => void
  children: ReactNode
}) {
  const t = useNearIntentsT()
  const close = useBusyClose(onClose, busy)
  const tokens = useQuery(intentTokensQuery).data
  const note = tokens
    ? t('ni.subtitleLive', {
        assets: tokens.length,
        chains: new Set(tokens.map(({ chainId }) => chainId)).size,
      })
    : t('ni.subtitle')
  return (
    <Panel label={TITLE} onClose={close}>
      <PanelBar title={TITLE} mark={<NearIcon />} note={note} onClose={close} closeDisabled={busy} />
      {children}
    </Panel>
  )
}
