import { BLACK, type Colour, luminance, mix, parseColour, WHITE, withContrast } from './colour.ts'

export interface Palette {
  readonly accent: Colour
  readonly accentHi: Colour
  readonly bg: Colour
  readonly card: Colour
  readonly line: Colour
  readonly dim: Colour
}

export interface ThemeColours {
  readonly accent: Colour
  readonly bg: Colour
}

export const DEFAULT_COLOURS: ThemeColours = { accent: '#836ef9', bg: '#050409' }

/** Makes a readable palette of any two colours: the background becomes dark, the words light enough. */
export function paletteFromColours(accentText: string, bgText: string): Palette {
  const chosen = parseColour(accentText) ?? DEFAULT_COLOURS.accent
  let bg = parseColour(bgText) ?? DEFAULT_COLOURS.bg
  for (let step = 0; step < 40 && luminance(bg) > 0.03; step += 1) bg = mix(bg, BLACK, 0.12)
  const card = mix(bg, chosen, 0.1)
  return {
    accent: withContrast(chosen, BLACK, WHITE, 3),
    accentHi: withContrast(mix(chosen, WHITE, 0.25), WHITE, bg, 4.5),
    bg,
    card,
    line: mix(bg, chosen, 0.26),
    dim: withContrast(mix(mix(bg, chosen, 0.2), WHITE, 0.5), WHITE, card, 4.5),
  }
}
