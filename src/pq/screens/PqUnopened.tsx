import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { usePqT } from '#pq/texts.ts'

import type { PqHolder } from './PqTokenField.tsx'

/** In the account's place while its keys are made, or when it can't be shown: `blocker` says why. */
export function PqUnopened({
  title,
  view: { chain, problem, refresh },
  blocker,
  onClose,
}: {
  title: string
  view: Pick<PqHolder, 'chain'> & { problem: Error | null; refresh: () => void }
  blocker: string | undefined
  onClose: () => void
}) {
  const t = usePqT()
  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} note={t('subtitle', { network: chain.name })} onClose={onClose} />
      {problem ? (
        <Notice tone="bad" again={refresh}>
          {blocker}
        </Notice>
      ) : (
        <Notice icon="key">{blocker ?? t('deriving')}</Notice>
      )}
    </Panel>
  )
}
