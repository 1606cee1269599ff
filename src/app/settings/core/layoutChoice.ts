/*
 * Turns untyped stored values into a layout choice and resolves that choice to a full spec.
 * Loading builds a fallback from the stored mode, normalises the layout against it field by field,
 * then resolves the result to compare its shell with the mode. Switching the shell makes the same
 * comparison. The custom arrangement is carried through these steps, so choosing a preset does not
 * lose it.
 */
import {
  LAYOUT_OPTIONS,
  LAYOUT_PRESETS,
  layoutPresetById,
  type LayoutPresetId,
  type LayoutSpec,
  POWER_LAYOUT,
  type Shell,
  SIMPLE_LAYOUT,
} from './layouts.ts'
import { pick, recordOf } from './storedValue.ts'

export interface LayoutChoice {
  readonly id: LayoutPresetId | 'custom'
  /** The person's own arrangement, kept while a preset is chosen. */
  readonly custom: LayoutSpec
}

export const DEFAULT_LAYOUT_CHOICE: LayoutChoice = { id: 'simple', custom: POWER_LAYOUT }

export function normalizeLayoutSpec(value: unknown, base: LayoutSpec = POWER_LAYOUT): LayoutSpec {
  const stored = recordOf(value)
  const shell = pick(LAYOUT_OPTIONS.shell, stored['shell'], base.shell)
  const nav = pick(LAYOUT_OPTIONS.nav, stored['nav'], base.nav)
  // The simple shell takes only 'pill' and 'dock', so 'rail' or 'top' becomes 'pill', even when it
  // came from the base.
  return {
    shell,
    nav: shell === 'simple' && nav !== 'dock' ? 'pill' : nav,
    density: pick(LAYOUT_OPTIONS.density, stored['density'], base.density),
    textScale: pick(LAYOUT_OPTIONS.textScale, stored['textScale'], base.textScale),
    holdings: pick(LAYOUT_OPTIONS.holdings, stored['holdings'], base.holdings),
    home: pick(LAYOUT_OPTIONS.home, stored['home'], base.home),
    actions: pick(LAYOUT_OPTIONS.actions, stored['actions'], base.actions),
    trade: pick(LAYOUT_OPTIONS.trade, stored['trade'], base.trade),
  }
}

export function normalizeLayoutChoice(
  value: unknown,
  base: LayoutChoice = DEFAULT_LAYOUT_CHOICE,
): LayoutChoice {
  // The copy is shallow: its custom spec is still the object of the base.
  if (typeof value !== 'object' || value === null) return { ...base }
  const stored = recordOf(value)
  return {
    id: pick(['custom', ...LAYOUT_PRESETS.map(({ id }) => id)], stored['id'], base.id),
    custom: normalizeLayoutSpec(stored['custom'], base.custom),
  }
}

export function layoutSpecOf({ id, custom }: LayoutChoice): LayoutSpec {
  // A custom spec is normalised again because its type alone would allow a simple shell with tabs
  // on top.
  return id === 'custom' ? normalizeLayoutSpec(custom) : (layoutPresetById(id)?.spec ?? SIMPLE_LAYOUT)
}

/** The stored layout, except where the stored mode names the other shell: then the mode wins. */
export function loadLayoutChoice(storedLayout: unknown, storedMode: unknown): LayoutChoice {
  // Any mode other than 'power', a missing one included, counts as simple here.
  const ofMode: LayoutChoice = { id: storedMode === 'power' ? 'classic' : 'simple', custom: POWER_LAYOUT }
  if (storedLayout === undefined || storedLayout === null) return ofMode
  const choice = normalizeLayoutChoice(storedLayout, ofMode)
  // A missing or unknown mode overrules nothing, so a stored 'sidebar' stays. With the mode
  // 'simple', a stored 'dashboard' has the power shell and gives way to 'simple'.
  const modeDiffers =
    (storedMode === 'power' || storedMode === 'simple') && layoutSpecOf(choice).shell !== storedMode
  return modeDiffers ? { ...ofMode, custom: choice.custom } : choice
}

/** Keeps the layout when it already has that shell, else takes the shell's plain preset. */
export function layoutForShell(choice: LayoutChoice, shell: Shell): LayoutChoice {
  if (layoutSpecOf(choice).shell === shell) return choice
  return { id: shell === 'simple' ? 'simple' : 'classic', custom: choice.custom }
}

/** The `data-*` attributes of the root element, without their prefix. */
export function layoutDataAttributes(spec: LayoutSpec, id: LayoutChoice['id']): Record<string, string> {
  // Spreading false adds no keys, which leaves out the 'comfy' density and, in the simple shell,
  // the four power fields. The text scale is not passed on here.
  return {
    layout: id,
    shell: spec.shell,
    nav: spec.nav,
    ...(spec.density !== 'comfy' && { density: spec.density }),
    ...(spec.shell === 'power' && {
      holdings: spec.holdings,
      homeView: spec.home,
      actions: spec.actions,
      trade: spec.trade,
    }),
  }
}
