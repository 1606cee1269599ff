/**
 * Holds the options of each layout field, their labels, two base layouts and the presets built on
 * them. The option lists are the source of the types: a spec takes its allowed values from them,
 * and the labels are keyed by those values. A new option is therefore valid in a spec at once but,
 * except for a shell, does not compile until it has a label. Presets state only what differs from
 * a base, so a change to a base reaches the presets that do not override that field.
 */
export const LAYOUT_OPTIONS = {
  shell: ['simple', 'power'],
  nav: ['pill', 'dock', 'top', 'rail'],
  density: ['compact', 'comfy', 'roomy'],
  textScale: [0.9, 1, 1.15, 1.3],
  holdings: ['list', 'grid', 'table'],
  home: ['full', 'focus', 'actions-first', 'dashboard'],
  actions: ['buttons', 'icons', 'thumb'],
  trade: ['grid', 'list'],
} as const

export type LayoutField = keyof typeof LAYOUT_OPTIONS
/**
 * One value per field, drawn from its option list. The lists must stay 'as const', or the text
 * fields would accept any string and the scale any number.
 */
export type LayoutSpec = { readonly [Field in LayoutField]: (typeof LAYOUT_OPTIONS)[Field][number] }
export type Shell = LayoutSpec['shell']

/**
 * Only the shell has no labels here. The scales are numbers used as keys, so looking up 1.15 gives
 * 'Bigger'.
 */
export const LAYOUT_LABELS: {
  readonly [Field in Exclude<LayoutField, 'shell'>]: Readonly<Record<LayoutSpec[Field], string>>
} = {
  nav: { pill: 'Floating bar', dock: 'Bottom bar', top: 'Tabs on top', rail: 'Side strip' },
  density: { compact: 'Tight', comfy: 'Normal', roomy: 'Roomy' },
  textScale: { 0.9: 'Smaller', 1: 'Normal', 1.15: 'Bigger', 1.3: 'Biggest' },
  holdings: { list: 'List', grid: 'Cards', table: 'Table' },
  home: { full: 'Everything', focus: 'Focus', 'actions-first': 'Buttons first', dashboard: 'Columns' },
  actions: { buttons: 'Buttons', icons: 'Round icons', thumb: 'Bar at the bottom' },
  trade: { grid: 'Grid', list: 'Grouped list' },
}

export const POWER_LAYOUT: LayoutSpec = {
  shell: 'power',
  nav: 'pill',
  density: 'comfy',
  textScale: 1,
  holdings: 'list',
  home: 'full',
  actions: 'buttons',
  trade: 'grid',
}
/**
 * Differs from the power layout in its shell alone, so edits there carry over. The bar must remain
 * 'pill' or 'dock', the two that the simple shell allows.
 */
export const SIMPLE_LAYOUT: LayoutSpec = { ...POWER_LAYOUT, shell: 'simple' }

/**
 * An id added here also needs an entry in the preset list, or the lookup finds nothing for it.
 */
export type LayoutPresetId =
  | 'simple'
  | 'simple-large'
  | 'classic'
  | 'compact'
  | 'focus'
  | 'cards'
  | 'onehand'
  | 'dashboard'
  | 'sidebar'
  | 'large'

export interface LayoutPreset {
  readonly id: LayoutPresetId
  readonly name: string
  readonly blurb: string
  readonly spec: LayoutSpec
}

/**
 * Ids must be unique, since the lookup returns the first match. They are also what a stored choice
 * refers to: after a rename, the old id is no longer recognised and the choice falls back.
 */
export const LAYOUT_PRESETS: readonly LayoutPreset[] = [
  {
    id: 'simple',
    name: 'Simple',
    blurb: 'Money, not tokens. Four tabs and an Ask button.',
    spec: SIMPLE_LAYOUT,
  },
  {
    id: 'simple-large',
    name: 'Simple, large',
    blurb: 'Simple with bigger text and bigger buttons.',
    spec: { ...SIMPLE_LAYOUT, density: 'roomy', textScale: 1.3 },
  },
  {
    id: 'classic',
    name: 'Classic',
    blurb: 'Every screen and every dial, the way ZELVAR has always looked.',
    spec: POWER_LAYOUT,
  },
  {
    id: 'compact',
    name: 'Compact',
    blurb: 'For traders: more on screen, a dense table, a bar at the bottom.',
    spec: {
      ...POWER_LAYOUT,
      nav: 'dock',
      density: 'compact',
      textScale: 0.9,
      holdings: 'table',
      actions: 'icons',
      trade: 'list',
    },
  },
  {
    id: 'focus',
    name: 'Focus',
    blurb: 'Just your balance, the main buttons and what you hold. The rest is under More.',
    spec: { ...POWER_LAYOUT, home: 'focus' },
  },
  {
    id: 'cards',
    name: 'Cards',
    blurb: 'Your coins as big cards, with room to breathe.',
    spec: { ...POWER_LAYOUT, density: 'roomy', holdings: 'grid', home: 'actions-first', actions: 'icons' },
  },
  {
    id: 'onehand',
    name: 'One-hand',
    blurb: 'Everything you tap sits low, within reach of your thumb.',
    spec: { ...POWER_LAYOUT, nav: 'dock', actions: 'thumb', trade: 'list' },
  },
  {
    id: 'dashboard',
    name: 'Dashboard',
    blurb: 'For big screens: three columns side by side. One column on a phone.',
    spec: { ...POWER_LAYOUT, nav: 'top', holdings: 'table', home: 'dashboard' },
  },
  {
    id: 'sidebar',
    name: 'Sidebar',
    blurb: 'A slim strip of icons down the left side, on every screen size.',
    spec: { ...POWER_LAYOUT, nav: 'rail' },
  },
  {
    id: 'large',
    name: 'Large',
    blurb: 'Every screen, with bigger text and bigger buttons.',
    spec: { ...POWER_LAYOUT, nav: 'dock', density: 'roomy', textScale: 1.3, home: 'focus', trade: 'list' },
  },
]

/**
 * Takes any string. 'custom' is not a preset and gives undefined, so callers need a fallback of
 * their own.
 */
export function layoutPresetById(id: string): LayoutPreset | undefined {
  return LAYOUT_PRESETS.find((preset) => preset.id === id)
}
