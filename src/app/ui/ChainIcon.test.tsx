/*
 * Renders network marks to static HTML and checks that the expected letters stand as text between
 * two tags.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'

import { ChainIcon } from './ChainIcon.tsx'

test.each([
  ['osmosis', 'OSMO'],
  ['dydx', 'DYDX'],
  ['midnight', 'NIGHT'],
  ['xrp', 'XRP'],
])('the mark of %s reads %s', (chainId, letters) => {
  expect(renderToStaticMarkup(<ChainIcon chainId={chainId} />)).toContain(`>${letters}<`)
})
