import { type ReactNode, useRef } from 'react'

import { ALONG, useArrowRows } from './useArrowRows.ts'

/** More than these are one stop for Tab. */
const FEW = 10

export interface Choice<Id extends string | number> {
  id: Id
  text: string
  mark?: ReactNode
  /** Stays in sight, but can't be picked now. */
  disabled?: boolean
}

/**
 * A few ways to answer one question, all in sight. `fill` spreads them over the line, `scroll` lets a long
 * row run off the edge, `quiet` is for what only sorts or filters.
 */
export function Choices<Id extends string | number>({
  label,
  choices,
  chosen,
  onChoose,
  look = 'plain',
}: {
  label: string
  choices: readonly Choice<Id>[]
  /** Several of them, where each can be on or off. */
  chosen: Id | readonly Id[] | undefined
  onChoose: (id: Id) => void
  look?: 'plain' | 'fill' | 'scroll' | 'quiet'
}) {
  const group = useRef<HTMLDivElement>(null)
  useArrowRows(group, choices.length > FEW ? 'button' : undefined, ALONG)
  const isChosen = (id: Id) => (Array.isArray(chosen) ? chosen.includes(id) : id === chosen)
  return (
    <div
      ref={group}
      className={`z-chips ${look === 'plain' ? '' : `z-chips--${look}`}`}
      role="group"
      aria-label={label}
    >
      {choices.map(({ id, text, mark, disabled }) => (
        <button
          key={id}
          className="z-chip"
          type="button"
          aria-pressed={isChosen(id)}
          disabled={disabled}
          onClick={() => onChoose(id)}
        >
          {mark}
          {text}
        </button>
      ))}
    </div>
  )
}
