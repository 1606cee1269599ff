/*
 * Draws four placeholder posts under one loading label for screen readers. The line widths run 18,
 * 16, 14, 18 above 12, 14, 12, 14, so neighbouring posts don't look alike.
 */
import './posts.css'

import { useCommonT } from '#app/i18n/common.ts'
import { Ghost } from '#app/ui/Ghost.tsx'

export function GhostPosts() {
  const t = useCommonT()
  return (
    <div className="z-posts" role="status" aria-label={t('common.loading')}>
      {Array.from({ length: 4 }, (_, at) => (
        <div key={at} className="z-pane z-post">
          <header>
            <span className="z-ghost z-ghost--mark" />
            <Ghost width={7} />
          </header>
          <Ghost width={18 - 2 * (at % 3)} />
          <Ghost width={12 + 2 * (at % 2)} />
        </div>
      ))}
    </div>
  )
}
