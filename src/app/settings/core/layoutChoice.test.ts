/*
 * Checks how stored or partly valid layout values become usable ones, how a stored mode and a
 * stored layout are reconciled, and which attributes the page receives. Many cases share one
 * custom arrangement that differs from the defaults, so a result shows whether it was kept or
 * replaced.
 */
import { expect, test } from 'vitest'
import {
  layoutDataAttributes,
  layoutForShell,
  layoutSpecOf,
  loadLayoutChoice,
  normalizeLayoutChoice,
  normalizeLayoutSpec,
} from './layoutChoice.ts'
import { layoutPresetById, POWER_LAYOUT, SIMPLE_LAYOUT } from './layouts.ts'

const own = { ...POWER_LAYOUT, holdings: 'grid', textScale: 1.15 } as const

test('the simple shell has no room for tabs on top or a side strip', () => {
  expect(normalizeLayoutSpec({ shell: 'simple', nav: 'rail' }).nav).toBe('pill')
  expect(normalizeLayoutSpec({ shell: 'simple', nav: 'dock' }).nav).toBe('dock')
  expect(layoutSpecOf({ id: 'custom', custom: { ...SIMPLE_LAYOUT, nav: 'top' } }).nav).toBe('pill')
})

test('fields that are not offered take the base', () => {
  // The scale is refused because it is a string: 1.3 is offered only as a number. The density is
  // on offer and replaces that of the base.
  expect(normalizeLayoutSpec({ textScale: '1.3', density: 'roomy', home: 'attic' }, own)).toEqual({
    ...own,
    density: 'roomy',
  })
  // An unknown id falls back to the default, while the custom arrangement beside it survives.
  expect(normalizeLayoutChoice({ id: 'loft', custom: own })).toEqual({ id: 'simple', custom: own })
})

test.each([
  ['nothing stored', undefined, undefined, 'simple', POWER_LAYOUT],
  ['only the power mode', undefined, 'power', 'classic', POWER_LAYOUT],
  ['a layout of the stored mode', { id: 'compact', custom: own }, 'power', 'compact', own],
  ['a layout against the stored mode', { id: 'dashboard', custom: own }, 'simple', 'simple', own],
  ['a simple layout in power mode', { id: 'simple-large', custom: own }, 'power', 'classic', own],
  ['a layout without a mode', { id: 'sidebar' }, undefined, 'sidebar', POWER_LAYOUT],
])('loading %s', (_, layout, mode, id, custom) => {
  // Where layout and mode disagree, the mode picks the preset but the custom arrangement is
  // carried over.
  expect(loadLayoutChoice(layout, mode)).toEqual({ id, custom })
})

test('a change of shell keeps what already fits', () => {
  // The preset already has the power shell, so it is not reset to 'classic'.
  expect(layoutForShell({ id: 'focus', custom: own }, 'power').id).toBe('focus')
  expect(layoutForShell({ id: 'focus', custom: own }, 'simple')).toEqual({ id: 'simple', custom: own })
  expect(layoutForShell({ id: 'simple', custom: own }, 'power')).toEqual({ id: 'classic', custom: own })
})

test('the page is told only what differs from its plain form', () => {
  expect(layoutDataAttributes(SIMPLE_LAYOUT, 'simple')).toEqual({
    layout: 'simple',
    shell: 'simple',
    nav: 'pill',
  })
  // The text scale of 0.9 in this preset has no attribute, so it is absent below.
  expect(layoutDataAttributes(layoutPresetById('compact')?.spec ?? POWER_LAYOUT, 'compact')).toEqual({
    layout: 'compact',
    shell: 'power',
    nav: 'dock',
    density: 'compact',
    holdings: 'table',
    homeView: 'full',
    actions: 'icons',
    trade: 'list',
  })
})
