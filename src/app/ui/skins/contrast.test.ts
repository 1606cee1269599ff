// Every colour of the look is derived from six. This computes them as a browser does, straight from tokens.css, for every
// palette there is and for many that a person could make.

import { readFileSync } from 'node:fs'

import { expect, test } from 'vitest'

import { CHAIN_PALETTES } from '#app/settings/core/chainPalettes.ts'
import { type Palette, paletteFromColours } from '#app/settings/core/paletteFromColours.ts'
import { SKINS } from '#app/settings/core/skins.ts'
import { contrastOf, parseRules, resolveColour } from '#app/ui/testing/cssColour.ts'

/**
 * The path is relative to the working directory, so the tests have to run from the project root.
 */
const rules = parseRules(readFileSync('src/app/ui/tokens.css', 'utf8'))

const SURFACES = ['ground', 'pane', 'sheet', 'sheet-pane', 'sheet-key', 'key', 'well']
/**
 * Each row reads: the least ratio, a colour, then the surfaces it is measured on. A colour may
 * have two rows with different floors: light needs 4.5 on ground but only 3 on key.
 */
const PAIRS: readonly (readonly [least: number, colour: string, ...on: string[]])[] = [
  [4.5, 'ink', ...SURFACES],
  [4.5, 'ink-2', ...SURFACES],
  [4.5, 'ink-3', ...SURFACES],
  [4.5, 'light', 'ground', 'pane', 'sheet', 'sheet-pane', 'well'],
  [4.5, 'light-ink', 'key', 'sheet-key'],
  [4.5, 'on-fill', 'fill', 'fill-top'],
  [4.5, 'good', ...SURFACES],
  [4.5, 'bad', ...SURFACES],
  [4.5, 'wait', ...SURFACES],
  // Edges of fields and the ring of focus
  [3, 'outline', 'ground', 'pane', 'sheet', 'sheet-pane', 'well'],
  [3, 'light', 'key', 'sheet-key'],
]

function coloursOf(palette: Palette, whiteUi: boolean) {
  const names = { accent: 'accent', accentHi: 'accent-hi', bg: 'bg', card: 'card', line: 'line', dim: 'dim' }
  const given = Object.entries(names).map(
    ([field, name]) => [`--color-zelvar-${name}`, palette[field as keyof Palette]] as const,
  )
  // A later entry of the same name wins in a Map, so the white look overrides the root, and the
  // given palette overrides both.
  const properties = new Map([...rules.root, ...(whiteUi ? rules.whiteUi : []), ...given])
  return (value: string) => resolveColour(value, properties)
}

function tooFaint(palette: Palette, whiteUi: boolean): string[] {
  const colours = coloursOf(palette, whiteUi)
  const colour = (name: string) => colours(`var(--z-${name})`)
  return PAIRS.flatMap(([least, name, ...surfaces]) =>
    surfaces.flatMap((surface) => {
      const ratio = contrastOf(colour(name), colour(surface))
      // A pair that passes gives an empty array, which flatMap drops. One at 4.31 where 4.5 is
      // needed gives “ink on key: 4.31”, so a failing test names each faint pair.
      return ratio < least ? [`${name} on ${surface}: ${ratio.toFixed(2)}`] : []
    }),
  )
}

test.each([
  ...SKINS.map(({ id, palette, whiteUi }) => ({ id, palette, whiteUi })),
  ...Object.entries(CHAIN_PALETTES).map(([id, palette]) => ({ id, palette, whiteUi: false })),
])('everything is readable in $id', ({ palette, whiteUi }) => {
  expect(tooFaint(palette, whiteUi)).toEqual([])
})

test.each(SKINS)('a switch stands out while it is on in $id', ({ palette, whiteUi }) => {
  const css = readFileSync('src/app/ui/kit/choices.css', 'utf8')
  // Cuts the stylesheet at each selector and takes the first background after it. The match is on
  // plain text, so the spaces and quotes of these selectors have to stay as they are in the
  // stylesheet.
  const [off = '', on = ''] = ['  .z-switch {', ".z-switch[aria-checked='true'] {"].map(
    (rule) => /background: ([^;]+);/.exec(css.slice(css.indexOf(rule)))?.[1],
  )
  const colour = coloursOf(palette, whiteUi)
  expect(contrastOf(colour(on), colour(off))).toBeGreaterThan(2.8)
})

test('everything is readable in a theme of any two colours', () => {
  // Four steps on three channels make 64 accents, and with six backgrounds 384 palettes.
  const steps = ['00', '55', 'aa', 'ff']
  const colours = steps.flatMap((r) => steps.flatMap((g) => steps.map((b) => `#${r}${g}${b}`)))
  const faint = colours.flatMap((accent) =>
    ['#000000', '#ffffff', '#ff0000', '#00ff00', '#0000ff', '#7f7f7f'].flatMap((bg) =>
      tooFaint(paletteFromColours(accent, bg), false).map((pair) => `${accent} with ${bg}: ${pair}`),
    ),
  )
  expect(faint).toEqual([])
})
