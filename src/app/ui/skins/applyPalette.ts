/*
 * Writes a palette as inline custom properties on the root element, then gives its background to
 * the page itself and to the browser's theme-color tag. Inline values stay until the next call
 * overwrites them.
 */
import { CHAIN_PALETTES } from '#app/settings/core/chainPalettes.ts'
import type { Palette } from '#app/settings/core/paletteFromColours.ts'
import type { SettlementChainId } from '#app/settings/settlementChains.ts'

/**
 * The satisfies clause makes a new field of Palette a type error until it has a property here.
 */
const PROPERTIES = {
  accent: '--color-zelvar-accent',
  accentHi: '--color-zelvar-accent-hi',
  bg: '--color-zelvar-bg',
  card: '--color-zelvar-card',
  line: '--color-zelvar-line',
  dim: '--color-zelvar-dim',
} as const satisfies Record<keyof Palette, string>

/** Gives the whole page its six colours: those of the skin, else those of the home network. */
export function applyPalette(chain: SettlementChainId, skin: Palette | null): void {
  const palette = skin ?? CHAIN_PALETTES[chain]
  const page = document.documentElement
  for (const [name, property] of Object.entries(PROPERTIES)) {
    page.style.setProperty(property, palette[name as keyof Palette])
  }
  page.style.backgroundColor = palette.bg
  document.querySelector('meta[name="theme-color"]')?.setAttribute('content', palette.bg)
}
