import { isWhiteishColour } from './colour.ts'
import { type CustomTheme, DEFAULT_CUSTOM_THEME, normalizeCustomTheme } from './customTheme.ts'
import { type Palette, paletteFromColours } from './paletteFromColours.ts'
import {
  BUDDY_SKIN_IDS,
  type BuddyId,
  COLOUR_SKIN_IDS,
  type ColourSkinId,
  isColourSkin,
  skinById,
  type SkinFx,
  type SkinId,
  type SkinSurface,
} from './skins.ts'
import { pick, recordOf } from './storedValue.ts'

/** The person's choice: "mode" is no skin, so the colours of the home network apply. */
export interface SkinChoice {
  readonly id: 'mode' | 'custom' | SkinId
  readonly fxOn: boolean
  readonly buddyOn: boolean
  readonly custom: CustomTheme
}

export const DEFAULT_SKIN_CHOICE: SkinChoice = {
  id: 'mode',
  fxOn: true,
  buddyOn: true,
  custom: DEFAULT_CUSTOM_THEME,
}

/** What a choice comes to on the screen. */
export interface SkinLook {
  /** Null leaves the colours to the home network. */
  readonly palette: Palette | null
  readonly surface: SkinSurface
  readonly fx: SkinFx
  readonly buddy: BuddyId | null
  readonly wallpaper: BuddyId | null
  readonly scene: ColourSkinId | null
  /** The person's own picture is shown, if there is one. */
  readonly custom: boolean
  readonly whiteUi: boolean
  readonly dim: number
  readonly blur: number
}

export function normalizeSkinChoice(value: unknown): SkinChoice {
  const stored = recordOf(value)
  return {
    id: pick(['mode', 'custom', ...BUDDY_SKIN_IDS, ...COLOUR_SKIN_IDS], stored['id'], 'mode'),
    fxOn: stored['fxOn'] !== false,
    buddyOn: stored['buddyOn'] !== false,
    custom: normalizeCustomTheme(stored['custom']),
  }
}

const PLAIN: SkinLook = {
  palette: null,
  surface: 'glass',
  fx: 'none',
  buddy: null,
  wallpaper: null,
  scene: null,
  custom: false,
  whiteUi: false,
  dim: 0,
  blur: 0,
}

export function resolveSkin({ id, fxOn, buddyOn, custom }: SkinChoice): SkinLook {
  if (id === 'custom') {
    return {
      ...PLAIN,
      palette: paletteFromColours(custom.accent, custom.bg),
      surface: custom.surface,
      fx: fxOn ? custom.fx : 'none',
      buddy: buddyOn && custom.buddy !== 'none' ? custom.buddy : null,
      custom: true,
      whiteUi: isWhiteishColour(custom.accent),
      dim: custom.dim,
      blur: custom.blur,
    }
  }
  const skin = skinById(id)
  if (!skin) return PLAIN
  const look = {
    ...PLAIN,
    palette: skin.palette,
    surface: skin.surface,
    fx: fxOn ? skin.fx : 'none',
    whiteUi: skin.whiteUi,
  }
  return isColourSkin(skin.id)
    ? { ...look, scene: skin.id }
    : { ...look, wallpaper: skin.id, buddy: buddyOn ? skin.id : null }
}
