/*
 * Draws every combination of the layout options and checks that no shape leaves the drawing, then
 * checks which of the presets is drawn wide.
 */
import { expect, test } from 'vitest'

import { LAYOUT_OPTIONS, LAYOUT_PRESETS, type LayoutSpec } from '#app/settings/core/layouts.ts'

import { drawLayout } from './drawLayout.ts'

/** Every layout that a person can put together. */
function everyLayout(): LayoutSpec[] {
  // The single empty spec gives the first field something to extend. Each field multiplies the
  // list: 2 values, then 4, make 8 specs.
  let specs: object[] = [{}]
  for (const [field, values] of Object.entries(LAYOUT_OPTIONS)) {
    specs = specs.flatMap((spec) => values.map((value) => ({ ...spec, [field]: value })))
  }
  return specs as LayoutSpec[]
}

test('whatever is put together stays inside the screen', () => {
  const outside = everyLayout().filter((spec) => {
    const { width, height, shapes } = drawLayout(spec)
    return shapes.some((shape) => {
      const [left, top, right, bottom] =
        shape.is === 'rect'
          ? [shape.x, shape.y, shape.x + shape.width, shape.y + shape.height]
          : [shape.x - shape.r, shape.y - shape.r, shape.x + shape.r, shape.y + shape.r]
      // The right edge has a small allowance, since adding up fractions of the width can end a
      // hair beyond it.
      return left < 0 || top < 0 || right > width + 0.001 || bottom > height
    })
  })
  expect(outside).toEqual([])
})

test('only the dashboard is a wide screen', () => {
  const wide = LAYOUT_PRESETS.filter(({ spec }) => drawLayout(spec).width === 100)
  expect(wide.map(({ id }) => id)).toEqual(['dashboard'])
})
