import { uiT } from '#app/ui/texts.ts'
import { useKovra } from '#passwords/screens/KovraContext.ts'
import { useKovraT } from '#passwords/screens/texts.ts'

import { announce } from './announce.ts'

type Copy = (text: string) => Promise<boolean>

/** Copies through the host and says how it went. A secret leaves the clipboard again, where that can be done. */
export function useCopy(): { secret: Copy; plain: Copy } {
  const { controller } = useKovra()
  const t = useKovraT()
  const told = (copying: Promise<string>) =>
    copying.then(
      (copied) => (announce(copied), true),
      () => (announce(t('copy.failed'), 'alert'), false),
    )
  return {
    secret: (text) =>
      told(
        controller.copySecret(text).then((clears) => (clears ? t('copy.secret') : uiT('ui.copiedPasteNow'))),
      ),
    plain: (text) => told(controller.copyPublic(text).then(() => t('copy.done'))),
  }
}
