import { RuleTester } from 'oxlint/plugins-dev'
import { describe, it } from 'vitest'

import lint from './lint.mjs'

RuleTester.describe = describe
RuleTester.it = it

const refused = [
  'useEffect(() => box.current?.scrollTo(0, 0), [tab])',
  'useEffect(() => scrollTo(0, 0), [tab])',
  'useEffect(() => (isOpen ? field.focus() : undefined), [isOpen])',
  'useLayoutEffect(() => { if (isOpen) return box.animate(frames); return undefined }, [isOpen])',
]

new RuleTester().run('effect-answer', lint.rules['effect-answer'], {
  valid: [
    'useEffect(() => { box.scrollTo(0, 0) }, [tab])',
    'useEffect(() => () => box.scrollTo(0, 0), [tab])',
    'useEffect(() => { const stop = () => { return box.scrollTo(0, 0) }; return stop }, [tab])',
    'const hold = () => undefined; useEffect(() => (isOpen ? hold() : undefined), [isOpen])',
    'useEffect(() => store.subscribe(() => box.focus()), [])',
    'useEffect(() => feed.onPrice(show), [])',
  ],
  invalid: refused.map((code) => ({ code, errors: 1 })),
})

const outside = {
  filename: 'src/send/Form.tsx',
  languageOptions: { parserOptions: { lang: 'tsx' } },
} as const

new RuleTester().run('text-field', lint.rules['text-field'], {
  valid: [
    { ...outside, code: 'const box = <input ref={file} type="file" />' },
    { ...outside, code: 'const field = <TextField label="To" />' },
    { ...outside, code: "element('div', { className: 'z-input' })" },
    { ...outside, code: 'const field = <input value={text} />', filename: 'src/app/ui/TextField.tsx' },
  ],
  invalid: [
    'const field = <input value={text} />',
    'const field = <input type={shown ? "text" : "password"} />',
    'const field = <textarea value={text} />',
    "document.createElement('textarea')",
    "element('input', { value: '' })",
  ].map((code) => ({ ...outside, code, errors: 1 })),
})
