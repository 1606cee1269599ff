/*
 * Checks the path from colours, pictures, stored values and shared codes to the look that is
 * applied. Expected colours are written out as exact hex values, so a change to a mixing step or a
 * threshold shows up here. The theme and skin cases start from the defaults and name only what
 * should differ.
 */
import { expect, test } from 'vitest'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { type Colour, contrast, isWhiteishColour, luminance } from './colour.ts'
import { DEFAULT_CUSTOM_THEME, normalizeCustomTheme } from './customTheme.ts'
import { dominantColours } from './dominantColours.ts'
import { paletteFromColours } from './paletteFromColours.ts'
import { DEFAULT_SKIN_CHOICE, normalizeSkinChoice, resolveSkin } from './skinChoice.ts'
import { decodeThemeCode, encodeThemeCode } from './themeCode.ts'

test('two colours give a whole palette', () => {
  expect(paletteFromColours('#836ef9', '#050409')).toEqual({
    accent: '#836ef9',
    accentHi: '#a292fb',
    bg: '#050409',
    card: '#120f21',
    line: '#262047',
    dim: '#8f8c9c',
  })
  // Letter case makes no difference, and a value that is no hex colour is replaced by the default
  // for its place.
  expect(paletteFromColours('purple', '')).toEqual(paletteFromColours('#836EF9', '#050409'))
})

test.each<[Colour, Colour]>([
  ['#fff3b0', '#050409'],
  ['#000000', '#ffffff'],
  ['#00ff00', '#ff0000'],
  ['#101010', '#101010'],
])('words stay readable with accent %s on %s', (accent, bg) => {
  // The pairs are awkward ones, such as an accent equal to its background, so the palette has to
  // move the colours to reach these limits.
  const palette = paletteFromColours(accent, bg)
  expect(luminance(palette.bg)).toBeLessThanOrEqual(0.03)
  expect(contrast('#ffffff', palette.accent)).toBeGreaterThanOrEqual(3)
  expect(contrast(palette.accentHi, palette.bg)).toBeGreaterThanOrEqual(4.5)
  expect(contrast(palette.dim, palette.card)).toBeGreaterThanOrEqual(4.5)
})

test('a white background is darkened no further than needed', () => {
  // Luminance may be at most 0.03: #303030 has about 0.0296, while #313131 would already have
  // 0.0307.
  expect(paletteFromColours('#836ef9', '#ffffff').bg).toBe('#303030')
})

// #FFF8F0 passes with a spread of 15 between its channels, below the limit of 30. #ffffc0 has a
// spread of 63, and #c0c0c0 is too dark with a luminance of about 0.53.
test.each([
  ['#fafafa', true],
  ['#FFF8F0', true],
  ['#ffffc0', false],
  ['#c0c0c0', false],
  ['white', false],
])('%s counts as white: %s', (colour, whiteish) => {
  expect(isWhiteishColour(colour)).toBe(whiteish)
})

test('a picture gives its strongest colour, not its most common one', () => {
  const pixels = [
    ...Array<number[]>(6).fill([90, 90, 90, 255]),
    ...Array<number[]>(3).fill([220, 40, 40, 255]),
  ]
  // An alpha of 127 is just under the limit of 128, so these blue pixels must not count, although
  // they are as many as the others together.
  const clear = Array<number[]>(9).fill([0, 0, 255, 127])
  // The mean red is (6 × 90 + 3 × 220) / 9, about 133, and 18 percent of that is 24, or 18 in hex.
  expect(dominantColours([...pixels, ...clear].flat())).toEqual({ accent: '#dc2828', bg: '#180d0d' })
  expect(dominantColours(clear.flat())).toEqual({ accent: '#836ef9', bg: '#050409' })
  // Grey fills no bucket, so the accent is the mean moved 30 percent towards white: 100 becomes
  // 146.5, rounded to 147, or 93 in hex.
  expect(dominantColours([100, 100, 100, 255])).toEqual({ accent: '#939393', bg: '#121212' })
})

test('whatever was stored becomes a valid theme', () => {
  const name = 'The quick brown fox jumps over a dog'
  // The name is trimmed before it is cut to 24 characters. A blur given as a string is refused
  // rather than converted, and a buddy that is not offered becomes 'none'.
  expect(
    normalizeCustomTheme({ name: `  ${name}  `, accent: '#ABCDEF', dim: 120, blur: '5', buddy: 'cat' }),
  ).toEqual({
    ...DEFAULT_CUSTOM_THEME,
    name: 'The quick brown fox jump',
    accent: '#abcdef',
    dim: 90,
  })
  expect(normalizeCustomTheme(null)).toEqual(DEFAULT_CUSTOM_THEME)
  // The number 0 is not read as false, so this switch keeps its default.
  expect(normalizeSkinChoice({ id: 'unknown', fxOn: 0, buddyOn: false })).toEqual({
    ...DEFAULT_SKIN_CHOICE,
    buddyOn: false,
  })
})

test.each([
  ['mode', {}, { palette: null, surface: 'glass', fx: 'none', scene: null, wallpaper: null }],
  ['outrun', {}, { fx: 'stars', scene: 'outrun', buddy: null, wallpaper: null, surface: 'neon' }],
  ['graphite', {}, { whiteUi: true, scene: 'graphite' }],
  ['moyaki', { buddyOn: false }, { wallpaper: 'moyaki', buddy: null, fx: 'sakura' }],
  ['moyaki', { fxOn: false }, { wallpaper: 'moyaki', buddy: 'moyaki', fx: 'none' }],
  ['custom', {}, { custom: true, dim: 45, buddy: null, wallpaper: null, scene: null }],
] as const)('the skin %s with %o', (id, switches, look) => {
  // Only the fields named in a row are compared; others in the result may have any value.
  expect(resolveSkin({ ...DEFAULT_SKIN_CHOICE, id, ...switches })).toMatchObject(look)
})

test('a theme travels as a code, and nothing else is taken for one', () => {
  const theme = { ...DEFAULT_CUSTOM_THEME, name: '夜の月 🌙', accent: '#12ab9f', blur: 7 } as const
  const code = encodeThemeCode(theme)
  // Spaces and line breaks around a pasted code are ignored, and the name with its emoji comes
  // back intact.
  expect(decodeThemeCode(`\n ${code} `)).toEqual(theme)

  const codeOf = (value: unknown) => `zelvar-theme:${bytesToBase64(utf8ToBytes(JSON.stringify(value)))}`
  // An accent is enough: missing fields take their defaults and unknown ones are dropped.
  expect(decodeThemeCode(codeOf({ accent: '#12ab9f', script: 'x' }))).toEqual({
    ...DEFAULT_CUSTOM_THEME,
    accent: '#12ab9f',
  })
  // Without an accent the value is not accepted as a theme.
  expect(decodeThemeCode(codeOf({ bg: '#12ab9f' }))).toBeNull()
  // An unknown field alone did no harm above, so here it is the length that leads to the refusal.
  expect(decodeThemeCode(codeOf({ ...theme, more: 'x'.repeat(500) }))).toBeNull()
  expect(decodeThemeCode(code.slice('zelvar-theme:'.length))).toBeNull()
  expect(decodeThemeCode('zelvar-theme:{}')).toBeNull()
})
