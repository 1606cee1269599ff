/*
 * Turns the outcome of an import into the text and tone of a toast. Several outcomes share one
 * message.
 */
import type { ToastKind } from '#app/ui/toast.ts'

import { isOnline } from './meshCanSend.ts'
import type { IngestResult } from './relay/MeshRelayEngine.ts'
import { meshDict } from './texts.ts'

export function importResultMessage(result: IngestResult): { text: string; kind: ToastKind } {
  const { t } = meshDict
  // Has no default, so with strict type checks a new outcome fails to compile until it gets a
  // message.
  switch (result) {
    case 'added':
      return { text: t(isOnline() ? 'import.addedOnline' : 'import.added'), kind: 'positive' }
    case 'duplicate':
      return { text: t('import.duplicate'), kind: 'info' }
    case 'unstored':
      return { text: t('import.unstored'), kind: 'alert' }
    case 'invalid':
    case 'expired':
    case 'off':
      return { text: t('import.invalid'), kind: 'alert' }
    case 'full':
    case 'sender-limit':
    case 'link-limit':
      return { text: t('import.full'), kind: 'alert' }
  }
}
