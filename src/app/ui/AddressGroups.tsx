import type { CSSProperties } from 'react'

const GROUP = 4
const MOST_PER_LINE = 6

/**
 * For comparing before a payment. There are no spaces between the groups, so a copy is clean. Account names such as
 * mira.near are not split.
 */
export function AddressGroups({ address }: { address: string }) {
  if (address.length < 20 || address.includes('.')) return <p className="z-mono">{address}</p>
  const prefix = address.startsWith('0x') ? '0x' : ''
  const groups = address.slice(prefix.length).match(new RegExp(`.{1,${GROUP}}`, 'g')) ?? []
  const perLine = Math.ceil(groups.length / Math.ceil(groups.length / MOST_PER_LINE))
  // People compare the last four letters, which a short last group doesn't have.
  const tail = groups.length - (groups.at(-1)?.length === GROUP ? 1 : 2)
  return (
    <p className="z-fours" translate="no" style={{ '--per': perLine } as CSSProperties}>
      {prefix && <i>{prefix}</i>}
      {groups.map((group, at) =>
        at === 0 || at >= tail ? <b key={at}>{group}</b> : <span key={at}>{group}</span>,
      )}
    </p>
  )
}
