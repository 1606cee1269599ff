import { useCommonT } from '#app/i18n/common.ts'

import { Ghost } from './Ghost.tsx'

/**
 * Rows on their way, in the height and shape that they will have. With `after` they stand in a pane, under so many
 * others.
 */
export function GhostRows({ count = 3, after }: { count?: number; after?: number }) {
  const t = useCommonT()
  return (
    <div
      className={after === undefined ? 'z-pane z-rows' : 'z-rows__rest'}
      role="status"
      aria-label={t('common.loading')}
    >
      {Array.from({ length: count }, (_, at) => (
        <div key={at + (after ?? 0)} className="z-row">
          <span className="z-ghost z-ghost--mark" />
          <span className="z-row__a">
            <span className="z-name">
              <Ghost width={6.5 - (at % 3)} />
            </span>
            <span className="z-sub">
              <Ghost width={4 + (at % 2)} />
            </span>
          </span>
          <span className="z-row__b">
            <span className="z-value">
              <Ghost width={5} />
            </span>
            <span className="z-sub">
              <Ghost width={2.75} />
            </span>
          </span>
        </div>
      ))}
    </div>
  )
}
