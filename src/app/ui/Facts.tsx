import type { ReactNode } from 'react'

/** What each fact is called, and what it is: `{ [t('fee')]: '$0.003' }`. A value that is missing or false is left out. */
export type FactList = Readonly<Record<string, ReactNode>>

/** What a person weighs before a yes, most important first. With `pane` on a surface of its own. */
export function Facts({ facts, pane = false }: { facts: FactList; pane?: boolean }) {
  const shown = Object.entries(facts).filter(([, value]) => isThere(value))
  if (shown.length === 0) return null
  return (
    <dl className={`z-facts ${pane ? 'z-pane z-pane--pad' : ''}`}>
      {shown.map(([name, value]) => (
        <div key={name}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  )
}

const isThere = (value: ReactNode) => value !== undefined && value !== null && value !== false && value !== ''
