import { useKovra } from '#passwords/screens/KovraContext.ts'
import { useKovraT } from '#passwords/screens/texts.ts'

import { announce } from './announce.ts'

type Copy = (text: string) => Promise<boolean>

/** Copies through the host and says how it went. A secret leaves the clipboard again. */
export function useCopy(): { secret: Copy; plain: Copy } {
  const { controller } = useKovra()
  const t = useKovraT()
  const told = (copying: Promise<void>, copied: string) =>
    copying.then(
      () => (announce(copied), true),
      () => (announce(t('copy.failed'), 'alert'), false),
    )
  return {
    secret: (text) => told(controller.copySecret(text), t('copy.secret')),
    plain: (text) => told(controller.copyPublic(text), t('copy.done')),
  }
}
