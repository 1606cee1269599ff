import { useAction } from '#app/ui/flow/useAction.ts'
import { toast } from '#app/ui/toast.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { retractPost } from '#social/inscription/retractPost.ts'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useSection } from '#social/screens/useSection.ts'

import { usePostT } from './texts.ts'

/** Asks first: there is no way back, and the post was paid for. */
export function RetractSheet({
  item: { inscription },
  onClose,
  onDone,
}: {
  item: InscribedPost
  onClose: () => void
  onDone: () => void
}) {
  const t = usePostT()
  const { writer } = useSection()
  const action = useAction({
    onDone: () => {
      toast(t('post.retracted'), 'info', 4000)
      onDone()
    },
  })
  return (
    <WriteSheet
      title={t('post.retractTitle')}
      action={action}
      button={t('post.retract')}
      doing={t('post.retracting')}
      onConfirm={() => action.run((onProgress) => retractPost(writer, inscription.root, { onProgress }))}
      onClose={onClose}
    >
      <p className="z-text">{t('post.retractBody')}</p>
    </WriteSheet>
  )
}
