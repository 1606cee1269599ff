import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { NearIcon } from '#app/ui/NearIcon.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { intentTokensQuery } from '#intents/fetchIntentTokens.ts'

import { useNearIntentsT } from './texts.ts'

const SERVICE = 'NEAR Intents'

export function IntentsFrame({
  title = SERVICE,
  busy = false,
  onClose,
  children,
}: {
  title?: string | undefined
  busy?: boolean
  onClose: () => void
  children: ReactNode
}) {
  const t = useNearIntentsT()
  const close = useBusyClose(onClose, busy)
  const tokens = useQuery(intentTokensQuery).data
  const reach = tokens
    ? t('ni.subtitleLive', {
        assets: tokens.length,
        chains: new Set(tokens.map(({ chainId }) => chainId)).size,
      })
    : t('ni.subtitle')
  return (
    <Panel label={title} onClose={close}>
      <PanelBar
        title={title}
        mark={<NearIcon />}
        note={title === SERVICE ? reach : SERVICE}
        onClose={close}
        closeDisabled={busy}
      />
      {children}
    </Panel>
  )
}
