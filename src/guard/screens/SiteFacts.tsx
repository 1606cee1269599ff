import type { ReactNode } from 'react'

export interface SiteFact {
  readonly label: ReactNode
  readonly value: ReactNode
}

/** Not `Facts`: a request's lines may share a label, and none of them may hide another. */
export function SiteFacts({ facts }: { facts: readonly SiteFact[] }) {
  if (facts.length === 0) return null
  return (
    <dl className="z-facts z-site__facts">
      {facts.map(({ label, value }, at) => (
        <div key={at}>
          <dt>{label}</dt>
          <dd className={typeof value === 'string' && value.includes('\n') ? 'z-site__message' : undefined}>
            {value}
          </dd>
        </div>
      ))}
    </dl>
  )
}
