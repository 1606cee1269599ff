import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { useCommonT } from '#app/i18n/common.ts'
import { LENS } from '#config/deployment/lens.ts'
import { useLensLink } from '#social/lens/lensLinks.ts'
import type { FeedMode } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { useLensT } from './texts.ts'

/** Tells somebody without a linked Lens account that there can be one. Closed in "For you", it still shows in "Following". */
export function LensInvite({ mode }: { mode: FeedMode }) {
  const t = useLensT()
  const common = useCommonT()
  const { writer, onOpenPersona } = useSection()
  const link = useLensLink(writer.address)
  const closed = useSocialStore((store) => store.lensInviteClosed)
  const canClose = mode === 'foryou'
  if (!writer.address || link || (canClose && closed)) return null
  return (
    <Pane>
      <div>
        <h2 className="z-head">{t('invite.title')}</h2>
        <p className="z-note">
          {renderRichText(t('invite.body'), {
            link: (words) => (
              <a href={LENS.newcomers} target="_blank" rel="noopener noreferrer">
                {words}
              </a>
            ),
          })}
        </p>
      </div>
      <div className="z-chips">
        <Button intent="ghost" onClick={onOpenPersona}>
          {t('invite.link')}
        </Button>
        {canClose && (
          <Button intent="plain" onClick={useSocialStore.getState().closeLensInvite}>
            {common('act.close')}
          </Button>
        )}
      </div>
    </Pane>
  )
}
