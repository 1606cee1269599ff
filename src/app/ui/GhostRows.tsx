import { useCommonT } from '#app/i18n/common.ts'

import { Ghost } from './Ghost.tsx'

/** Rows on their way, in the height and shape that they will have. */
export function GhostRows({ count = 3 }: { count?: number }) {
  const t = useCommonT()
  return (
    <div className="z-pane z-rows" role="status" aria-label={t('common.loading')}>
      {Array.from({ length: count }, (_, at) => (
        <div key={at} className="z-row">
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
