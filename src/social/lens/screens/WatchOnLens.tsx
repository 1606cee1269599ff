import { PostAction } from '#app/ui/talk/PostAction.tsx'

import { useLensT } from './texts.ts'

/** In place of a video or a sound, which only Lens itself plays. */
export function WatchOnLens({ href }: { href: string }) {
  const t = useLensT()
  return (
    <div>
      <PostAction icon="external" href={href}>
        {t('lf.watchOnLens')}
      </PostAction>
    </div>
  )
}
