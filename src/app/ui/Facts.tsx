import type { ReactNode } from 'react'

export type Fact = readonly [name: string, value: ReactNode]

/** What a person weighs before a yes, most important first. With `pane` on a surface of its own. */
export function Facts({
  facts,
  pane = false,
}: {
  facts: readonly (Fact | false | null | undefined)[]
  pane?: boolean
}) {
  return (
    <dl className={`z-facts ${pane ? 'z-pane z-pane--pad' : ''}`}>
      {facts.map(
        (fact) =>
          fact && (
            <div key={fact[0]}>
              <dt>{fact[0]}</dt>
              <dd>{fact[1]}</dd>
            </div>
          ),
      )}
    </dl>
  )
}
