import { expect, test } from 'vitest'

import { type PartyNote, sortNotes } from './PartyNotes.tsx'

const note = (text: string, tone: PartyNote['tone'], more: Partial<PartyNote> = {}) => ({
  text,
  tone,
  ...more,
})
const ticked = (checked: boolean) => ({
  agree: { text: '', checked, onChange: () => undefined },
  ...(!checked && { missing: 'Tick it.' }),
})
const newcomer = note('newcomer', 'wait')

test.each<[string, PartyNote[], string | undefined, string[]]>([
  ['a loss before a remark', [newcomer, note('lookalike', 'bad')], 'lookalike', ['newcomer']],
  [
    'what needs a tick before what doesn’t',
    [newcomer, note('tag', 'wait', ticked(false))],
    'tag',
    ['newcomer'],
  ],
  ['the same once it is ticked', [newcomer, note('tag', 'wait', ticked(true))], 'tag', ['newcomer']],
  ['no remark that only informs', [note('rent', 'info')], undefined, ['rent']],
])('at the top stands %s', (_, notes, top, below) => {
  const { first, others } = sortNotes(notes)
  expect([first?.text, others.map(({ text }) => text)]).toEqual([top, below])
})
