import { useState } from 'react'

/** The texts of a form. `field` gives the props that tie one of them to its input. */
export function useFields<Name extends string>(initial: Record<Name, string>) {
  const [texts, setTexts] = useState(initial)
  const change = (edit: Partial<Record<Name, string>>) => setTexts((before) => ({ ...before, ...edit }))
  const field = (name: Name) => ({
    value: texts[name],
    onChange: (text: string) => setTexts((before) => ({ ...before, [name]: text })),
  })
  return { texts, change, field }
}
