import type { Palette } from './paletteFromColours.ts'

/** What drifts behind the app. */
export const SKIN_FX = [
  'none',
  'sprinkles',
  'bubbles',
  'fireflies',
  'sakura',
  'rain',
  'motes',
  'snow',
  'embers',
  'stars',
  'code',
] as const
export type SkinFx = (typeof SKIN_FX)[number]

/** How edges and corners of panes are drawn. */
export const SKIN_SURFACES = [
  'glass',
  'candy',
  'doodle',
  'ink',
  'woodblock',
  'emo',
  'abyss',
  'neon',
  'terminal',
  'gilded',
  'frost',
] as const
export type SkinSurface = (typeof SKIN_SURFACES)[number]

/** Skins with a wallpaper and a small companion. */
export const BUDDY_SKIN_IDS = [
  'chog',
  'shramp',
  'molandak',
  'moyaki',
  'emonad',
  'octomon',
  'gochi',
  'james',
  'moe',
  'anago',
  'doge',
  'bonk',
  'wif',
  'popcat',
  'cointroll',
] as const
export type BuddyId = (typeof BUDDY_SKIN_IDS)[number]

/** Skins with a painted scene. */
export const COLOUR_SKIN_IDS = [
  'phosphor',
  'outrun',
  'aurora',
  'forge',
  'bullion',
  'graphite',
  'bloodmoon',
  'tide',
] as const
export type ColourSkinId = (typeof COLOUR_SKIN_IDS)[number]

export type SkinId = BuddyId | ColourSkinId

export interface Skin {
  readonly id: SkinId
  readonly name: string
  /** The coin of the same name; empty when there is none. */
  readonly ticker: string
  readonly tagline: string
  readonly palette: Palette
  readonly fx: SkinFx
  readonly surface: SkinSurface
  /** A grey accent: the filled controls turn white. */
  readonly whiteUi: boolean
}

export function isColourSkin(id: string): id is ColourSkinId {
  return COLOUR_SKIN_IDS.some((known) => known === id)
}

export function skinById(id: string): Skin | undefined {
  return SKINS.find((skin) => skin.id === id)
}

export const skinBuddyPath = (id: BuddyId): string => `/skins/${id}-buddy.webp`
export const skinThumbPath = (id: BuddyId): string => `/skins/${id}-thumb.webp`
export const skinWallpaperPath = (id: BuddyId, landscape: boolean): string =>
  `/skins/${id}-${landscape ? 'l' : 'p'}.webp`

export const SKINS: readonly Skin[] = [
  {
    id: 'chog',
    name: 'Chog',
    ticker: '$CHOG',
    tagline: 'Candy clouds. Sprinkles. Unreasonable optimism.',
    palette: {
      accent: '#7c78a0',
      accentHi: '#ffffff',
      bg: '#0d0735',
      card: '#1a1050',
      line: '#3a2a8a',
      dim: '#a9a0dc',
    },
    fx: 'sprinkles',
    surface: 'candy',
    whiteUi: true,
  },
  {
    id: 'shramp',
    name: 'Shramp',
    ticker: '$SHRAMP',
    tagline: 'Drawn in one take. Fully underwater.',
    palette: {
      accent: '#b86e00',
      accentHi: '#ffc21f',
      bg: '#021417',
      card: '#07262b',
      line: '#114a50',
      dim: '#84aeb0',
    },
    fx: 'bubbles',
    surface: 'doodle',
    whiteUi: false,
  },
  {
    id: 'molandak',
    name: 'Molandak',
    ticker: '$MOLANDAK',
    tagline: 'Sits on a log. Judges your entries.',
    palette: {
      accent: '#7e8a82',
      accentHi: '#ffffff',
      bg: '#050c07',
      card: '#0e1b11',
      line: '#223a25',
      dim: '#8fa68f',
    },
    fx: 'fireflies',
    surface: 'ink',
    whiteUi: true,
  },
  {
    id: 'moyaki',
    name: 'Moyaki',
    ticker: '$MOYAKI',
    tagline: 'Half cat, half pastry, all festival.',
    palette: {
      accent: '#c8336f',
      accentHi: '#ff9dbd',
      bg: '#12040d',
      card: '#240a1a',
      line: '#47152f',
      dim: '#b48ea1',
    },
    fx: 'sakura',
    surface: 'woodblock',
    whiteUi: false,
  },
  {
    id: 'emonad',
    name: 'Emonad',
    ticker: '$EMO',
    tagline: 'Lost it all on day 1. Still here.',
    palette: {
      accent: '#77737b',
      accentHi: '#ffffff',
      bg: '#040306',
      card: '#120b14',
      line: '#2b1a2e',
      dim: '#94869a',
    },
    fx: 'rain',
    surface: 'emo',
    whiteUi: true,
  },
  {
    id: 'octomon',
    name: 'Octomon',
    ticker: '$OCTOMON',
    tagline: 'Holds every bag at once.',
    palette: {
      accent: '#9a3df2',
      accentHi: '#ff7ae0',
      bg: '#07021a',
      card: '#150733',
      line: '#351463',
      dim: '#a692cf',
    },
    fx: 'motes',
    surface: 'abyss',
    whiteUi: false,
  },
  {
    id: 'gochi',
    name: 'Gochi',
    ticker: '$GOCHI',
    tagline: 'Smug. Pink. Regenerates after every dip.',
    palette: {
      accent: '#c2337a',
      accentHi: '#ff9ecb',
      bg: '#12040e',
      card: '#240a1c',
      line: '#4a1638',
      dim: '#b890a6',
    },
    fx: 'bubbles',
    surface: 'candy',
    whiteUi: false,
  },
  {
    id: 'james',
    name: 'James',
    ticker: '$JAMES',
    tagline: 'The busy bull. Never not working.',
    palette: {
      accent: '#8a5a3c',
      accentHi: '#ffd9a8',
      bg: '#0c0705',
      card: '#1c120c',
      line: '#45301f',
      dim: '#b8a290',
    },
    fx: 'fireflies',
    surface: 'candy',
    whiteUi: false,
  },
  {
    id: 'moe',
    name: 'Moe',
    ticker: '$MOE',
    tagline: 'Headband on. Tongue out. Warmed up.',
    palette: {
      accent: '#7b4fd6',
      accentHi: '#b8f25a',
      bg: '#0a0518',
      card: '#170c30',
      line: '#35206a',
      dim: '#a99ad0',
    },
    fx: 'motes',
    surface: 'neon',
    whiteUi: false,
  },
  {
    id: 'anago',
    name: 'Anago',
    ticker: '$ANAGO',
    tagline: 'Small dog, big hat, late night.',
    palette: {
      accent: '#2348d8',
      accentHi: '#7fa2ff',
      bg: '#04060f',
      card: '#0b1024',
      line: '#1c2a5c',
      dim: '#96a2c8',
    },
    fx: 'rain',
    surface: 'ink',
    whiteUi: false,
  },
  {
    id: 'doge',
    name: 'Doge',
    ticker: '$DOGE',
    tagline: 'Much wallet. Very moon. Wow.',
    palette: {
      accent: '#b07a12',
      accentHi: '#ffd77a',
      bg: '#06081a',
      card: '#10142e',
      line: '#2a3160',
      dim: '#a3a8c8',
    },
    fx: 'stars',
    surface: 'candy',
    whiteUi: false,
  },
  {
    id: 'bonk',
    name: 'Bonk',
    ticker: '$BONK',
    tagline: 'Brought a bat to a chart fight.',
    palette: {
      accent: '#d2560f',
      accentHi: '#ffb03b',
      bg: '#100614',
      card: '#200d26',
      line: '#4a1d4a',
      dim: '#bc9bb4',
    },
    fx: 'sprinkles',
    surface: 'doodle',
    whiteUi: false,
  },
  {
    id: 'wif',
    name: 'Wif',
    ticker: '$WIF',
    tagline: "It's a dog. It has a hat. That's the pitch.",
    palette: {
      accent: '#c2477f',
      accentHi: '#ffb3d1',
      bg: '#050b12',
      card: '#0c1924',
      line: '#1d3a4c',
      dim: '#94aebb',
    },
    fx: 'snow',
    surface: 'frost',
    whiteUi: false,
  },
  {
    id: 'popcat',
    name: 'Popcat',
    ticker: '$POPCAT',
    tagline: 'Pop. Pop. Pop. Pop.',
    palette: {
      accent: '#0e8f86',
      accentHi: '#7ff0d9',
      bg: '#03101a',
      card: '#082030',
      line: '#144458',
      dim: '#8fb6c2',
    },
    fx: 'bubbles',
    surface: 'candy',
    whiteUi: false,
  },
  {
    id: 'cointroll',
    name: 'Cointroll',
    ticker: '',
    tagline: 'Arms crossed. Not impressed by your entry.',
    palette: {
      accent: '#7a3fc4',
      accentHi: '#ffa257',
      bg: '#0a0512',
      card: '#180c26',
      line: '#382058',
      dim: '#a898c4',
    },
    fx: 'sakura',
    surface: 'abyss',
    whiteUi: false,
  },
  {
    id: 'phosphor',
    name: 'Phosphor',
    ticker: '',
    tagline: 'Green on black. The way the first wallets looked.',
    palette: {
      accent: '#1f8a3b',
      accentHi: '#4dff88',
      bg: '#020a04',
      card: '#07160b',
      line: '#134a22',
      dim: '#86b894',
    },
    fx: 'code',
    surface: 'terminal',
    whiteUi: false,
  },
  {
    id: 'outrun',
    name: 'Outrun',
    ticker: '',
    tagline: 'A sunset that never finishes setting.',
    palette: {
      accent: '#d6249f',
      accentHi: '#37e8ff',
      bg: '#0b0320',
      card: '#180a38',
      line: '#3a1670',
      dim: '#b09ad6',
    },
    fx: 'stars',
    surface: 'neon',
    whiteUi: false,
  },
  {
    id: 'aurora',
    name: 'Aurora',
    ticker: '',
    tagline: 'Cold air, slow light.',
    palette: {
      accent: '#0f8f7a',
      accentHi: '#6ff5d0',
      bg: '#020b12',
      card: '#071a24',
      line: '#12404c',
      dim: '#8fb5bd',
    },
    fx: 'snow',
    surface: 'frost',
    whiteUi: false,
  },
  {
    id: 'forge',
    name: 'Forge',
    ticker: '',
    tagline: 'Warm, loud, slightly on fire.',
    palette: {
      accent: '#c2410c',
      accentHi: '#ffa94d',
      bg: '#0d0503',
      card: '#1d0c07',
      line: '#4a1e0e',
      dim: '#c09a8a',
    },
    fx: 'embers',
    surface: 'abyss',
    whiteUi: false,
  },
  {
    id: 'bullion',
    name: 'Bullion',
    ticker: '',
    tagline: 'Black lacquer and gold leaf.',
    palette: {
      accent: '#9a6b00',
      accentHi: '#ffd76a',
      bg: '#0a0802',
      card: '#1a1406',
      line: '#4a3a10',
      dim: '#b8a880',
    },
    fx: 'motes',
    surface: 'gilded',
    whiteUi: false,
  },
  {
    id: 'graphite',
    name: 'Graphite',
    ticker: '',
    tagline: 'No colour, no weather, no opinions.',
    palette: {
      accent: '#6f7480',
      accentHi: '#ffffff',
      bg: '#070809',
      card: '#121417',
      line: '#2a2e35',
      dim: '#9aa0ab',
    },
    fx: 'none',
    surface: 'ink',
    whiteUi: true,
  },
  {
    id: 'bloodmoon',
    name: 'Blood Moon',
    ticker: '',
    tagline: 'Red sky at night.',
    palette: {
      accent: '#b3152d',
      accentHi: '#ff6b7d',
      bg: '#0c0204',
      card: '#1c070b',
      line: '#4a1019',
      dim: '#c0949b',
    },
    fx: 'stars',
    surface: 'ink',
    whiteUi: false,
  },
  {
    id: 'tide',
    name: 'Tide',
    ticker: '',
    tagline: 'Deep water, clear head.',
    palette: {
      accent: '#1d5fd6',
      accentHi: '#7fc4ff',
      bg: '#020818',
      card: '#081530',
      line: '#163466',
      dim: '#93a9cf',
    },
    fx: 'bubbles',
    surface: 'frost',
    whiteUi: false,
  },
]
