import { render } from '@testing-library/react'
import { expect, test } from 'vitest'

import { renderRichText } from './renderRichText.tsx'

const bold = { b: (inner: string) => <b>{inner}</b> }

test.each([
  ['Tap <b>Send</b> now', 'Tap <b>Send</b> now'],
  ['<b>one</b><b>two\nlines</b>', '<b>one</b><b>two\nlines</b>'],
  ['A <em>bare</em> word', 'A bare word'],
  ['<b>never closed', '&lt;b&gt;never closed'],
  ['<b class="x">odd</b>', '&lt;b class="x"&gt;odd&lt;/b&gt;'],
  ['<b>out <i>in</i></b>', '<b>out &lt;i&gt;in&lt;/i&gt;</b>'],
  ['<toString>x</toString>', 'x'],
])('%s', (text, html) => {
  expect(render(renderRichText(text, bold)).container.innerHTML).toBe(html)
})
