import { expect, test } from 'vitest'

import { memoryLocalStorage } from '#guard/testing/memoryLocalStorage.ts'

import { addBrowserRecent, loadBrowserRecents } from './browserRecents.ts'
import { normaliseBrowserInput } from './normaliseBrowserInput.ts'

test.each([
  ['  ', undefined],
  ['HTTPS://Kuru.io/a', 'HTTPS://Kuru.io/a'],
  ['Http://kuru.io/trade', 'https://kuru.io/trade'],
  [' app.uniswap.org/swap?x=1 ', 'https://app.uniswap.org/swap?x=1'],
  ['uniswap', 'https://duckduckgo.com/?q=uniswap'],
  ['what is nad.fun', 'https://duckduckgo.com/?q=what%20is%20nad.fun'],
  ['javascript:location.href', 'https://duckduckgo.com/?q=javascript%3Alocation.href'],
  ['ipfs://bafy', 'https://duckduckgo.com/?q=ipfs%3A%2F%2Fbafy'],
])('%j opens %s', (typed, address) => expect(normaliseBrowserInput(typed)).toBe(address))

test('recents keep the last page of the last eight hosts', () => {
  memoryLocalStorage().items.set('zelvar-browser-recents', '[null,7]')
  for (const host of 'abcdefghi') addBrowserRecent(`https://${host}.example`)
  addBrowserRecent('https://e.example/again')
  addBrowserRecent('no address')
  const [newest, ...others] = loadBrowserRecents().map(({ url }) => url)
  expect(newest).toBe('https://e.example/again')
  expect(others.map((url) => new URL(url).host[0]).join('')).toBe('ihgfdcb')
})
