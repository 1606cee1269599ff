import type { Palette } from './paletteFromColours.ts'

/** Without a skin of its own the app wears the colours of the person's home network. */
export const CHAIN_PALETTES = {
  monad: {
    accent: '#836ef9',
    accentHi: '#a495ff',
    bg: '#050409',
    card: '#0f0b18',
    line: '#221a36',
    dim: '#8d84a5',
  },
  solana: {
    accent: '#9945ff',
    accentHi: '#19fb9b',
    bg: '#0a0812',
    card: '#14101f',
    line: '#2a2140',
    dim: '#9a90b0',
  },
  base: {
    accent: '#0052ff',
    accentHi: '#5b8cff',
    bg: '#03060f',
    card: '#0a1020',
    line: '#16224a',
    dim: '#7d88a8',
  },
  robinhood: {
    accent: '#00a838',
    accentHi: '#35d873',
    bg: '#030a06',
    card: '#0a140e',
    line: '#16281d',
    dim: '#7e9a88',
  },
  bnb: {
    accent: '#c99400',
    accentHi: '#f0b90b',
    bg: '#0a0702',
    card: '#161105',
    line: '#2c2109',
    dim: '#9a9078',
  },
} as const satisfies Readonly<Record<string, Palette>>
