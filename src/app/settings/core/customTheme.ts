import { type Colour, parseColour } from './colour.ts'
import { DEFAULT_COLOURS } from './paletteFromColours.ts'
import {
  BUDDY_SKIN_IDS,
  type BuddyId,
  SKIN_FX,
  SKIN_SURFACES,
  type SkinFx,
  type SkinSurface,
} from './skins.ts'
import { clampWhole, pick, recordOf } from './storedValue.ts'

/** Its picture is stored apart. */
export interface CustomTheme {
  /** At most 24 characters. */
  readonly name: string
  readonly accent: Colour
  readonly bg: Colour
  readonly fx: SkinFx
  readonly surface: SkinSurface
  readonly buddy: BuddyId | 'none'
  /** How far the picture is darkened, in percent, 0 to 90. */
  readonly dim: number
  /** How far the picture is blurred, in pixels, 0 to 24. */
  readonly blur: number
}

export const DEFAULT_CUSTOM_THEME: CustomTheme = {
  name: 'My theme',
  ...DEFAULT_COLOURS,
  fx: 'none',
  surface: 'glass',
  buddy: 'none',
  dim: 45,
  blur: 0,
}

/** Turns whatever was stored or shared into a valid theme. */
export function normalizeCustomTheme(value: unknown): CustomTheme {
  const stored = recordOf(value)
  const name =
    typeof stored['name'] === 'string' ? Array.from(stored['name'].trim()).slice(0, 24).join('') : ''
  return {
    name: name || DEFAULT_CUSTOM_THEME.name,
    accent: parseColour(stored['accent']) ?? DEFAULT_CUSTOM_THEME.accent,
    bg: parseColour(stored['bg']) ?? DEFAULT_CUSTOM_THEME.bg,
    fx: pick(SKIN_FX, stored['fx'], DEFAULT_CUSTOM_THEME.fx),
    surface: pick(SKIN_SURFACES, stored['surface'], DEFAULT_CUSTOM_THEME.surface),
    buddy: pick(['none', ...BUDDY_SKIN_IDS], stored['buddy'], DEFAULT_CUSTOM_THEME.buddy),
    dim: clampWhole(stored['dim'], 90, DEFAULT_CUSTOM_THEME.dim),
    blur: clampWhole(stored['blur'], 24, DEFAULT_CUSTOM_THEME.blur),
  }
}
