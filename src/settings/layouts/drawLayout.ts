// The screen that a layout makes, as a few shapes. Everything grows with the text size, so fewer rows fit.

import type { LayoutSpec } from '#app/settings/core/layouts.ts'

/**
 * The thumbnail appends this word to a class name, so a new paint needs a style of its own there.
 */
export type Paint = 'card' | 'line' | 'dim' | 'accent' | 'bright'

/**
 * A rectangle is placed by its top left corner, a circle by its centre.
 */
export type Shape =
  | { is: 'rect'; paint: Paint; x: number; y: number; width: number; height: number; round: number }
  | { is: 'circle'; paint: Paint; x: number; y: number; r: number }

/**
 * Sizes are in units of the drawing, not pixels, and `y` grows downwards. Shapes are listed from
 * the bottom to the top, so a later one covers an earlier one.
 */
export interface LayoutDrawing {
  width: number
  height: number
  shapes: readonly Shape[]
}

/** Where the home column stands, and the line below which nothing is drawn. */
interface Column {
  left: number
  right: number
  floor: number
}

/**
 * Space left below a block before the next one starts.
 */
const GAPS = { compact: 2.2, comfy: 3.2, roomy: 4.2 } as const

export function drawLayout(spec: LayoutSpec): LayoutDrawing {
  // Both conditions count: a simple shell stays narrow even if its spec still says 'dashboard' for
  // `home`.
  const wide = spec.shell === 'power' && spec.home === 'dashboard'
  const [width, height] = wide ? [100, 64] : [60, 100]
  const pen = createPen()
  // The bars come first, because they decide how much room is left for the rest.
  const { left, right, top, floor } = drawNavigation(pen, spec, width, height)
  if (wide) {
    // The 6 stands for two gaps of 3. The columns take 1.2, 0.95 and 0.85 thirds, which make three
    // again. Between 5 and 95 a third is 28, so they span 5 to 38.6, 41.6 to 68.2 and 71.2 to 95.
    const third = (right - left - 6) / 3
    drawHome(pen, spec, { left, right: left + 1.2 * third, floor }, top)
    // These cards aren't measured against the floor, so their sizes must fit by themselves. The
    // four end 34 below `top`. With the top bar and the widest gap `top` is 22.2, so they end at
    // 56.2, above the floor at 59.
    for (let at = 0; at < 4; at += 1) {
      pen.rect('card', left + 1.2 * third + 3, top + 9 * at, 0.95 * third, 7, 1.5)
    }
    for (let at = 0; at < 3; at += 1) {
      pen.rect('card', left + 2.15 * third + 6, top + 11 * at, 0.85 * third, 9, 1.5)
    }
  } else drawHome(pen, spec, { left, right, floor }, top)
  // Drawn last, so the bar lies over whatever home put at the bottom. `drawActions` draws nothing
  // for 'thumb', which leaves the keys to this place.
  if (spec.shell === 'power' && spec.actions === 'thumb') {
    pen.rect('card', left, floor - 7, right - left, 7, 3)
    // Half of the bar's height of 7, which centres the keys in it.
    drawFifths(pen, left, right, floor - 3.5, 2, 'dim')
  }
  return { width, height, shapes: pen.shapes }
}

/**
 * Collects the shapes in the order of the calls. `shapes` is the very list that the drawing
 * returns.
 */
function createPen() {
  const shapes: Shape[] = []
  return {
    shapes,
    rect: (paint: Paint, x: number, y: number, width: number, height: number, round: number) =>
      void shapes.push({ is: 'rect', paint, x, y, width, height, round }),
    circle: (paint: Paint, x: number, y: number, r: number) =>
      void shapes.push({ is: 'circle', paint, x, y, r }),
  }
}
type Pen = ReturnType<typeof createPen>

/** Answers with the room that the bars leave. */
function drawNavigation(pen: Pen, { nav, shell, density }: LayoutSpec, width: number, height: number) {
  const gap = GAPS[density]
  // The cases below narrow this room to what their bar leaves free.
  const room = { left: 5, right: width - 5, top: 6, floor: height - 5 }
  // Counts for the dock only; the rail and the top bar draw six keys under either shell.
  const tabs = shell === 'simple' ? 3 : 6
  const firstLit = (at: number): Paint => (at === 0 ? 'bright' : 'dim')
  switch (nav) {
    case 'rail':
      pen.rect('card', 0, 0, 9, height, 0)
      for (let at = 0; at < 6; at += 1) pen.circle(firstLit(at), 4.5, 10 + 8 * at, 1.8)
      room.left = 13
      break
    case 'top': {
      pen.rect('dim', room.left, room.top, 14, 3, 1.5)
      room.top += 6
      const bar = room.right - room.left
      pen.rect('card', room.left, room.top, bar, 6, 2.5)
      for (let at = 0; at < 6; at += 1) {
        // The keys keep 2 away from both ends of the bar. A bar of 50 gives slots of 46 / 6, about
        // 7.67, and keys about 6.17 wide.
        const slot = (bar - 4) / 6
        pen.rect(firstLit(at), room.left + 2 + at * slot, room.top + 2, slot - 1.5, 2, 1)
      }
      room.top += 6 + gap
      // Returns early, because the title already stands above the bar; leaving the switch would
      // draw a second one.
      return room
    }
    case 'dock':
      pen.rect('card', 0, height - 9, width, 9, 0)
      for (let at = 0; at < tabs; at += 1) {
        // The half step centres a key in its share: three keys on a width of 60 stand at 10, 30
        // and 50.
        pen.circle(firstLit(at), ((at + 0.5) * width) / tabs, height - 4.5, 1.8)
      }
      room.floor = height - 11
      break
    case 'pill': {
      const long = shell === 'simple' ? 36 : 44
      pen.rect('card', (width - long) / 2, height - 11, long, 7, 3.5)
      // Larger than the bar is high: it reaches 2.2 above its upper edge.
      if (shell === 'simple') pen.circle('accent', width / 2, height - 9, 4.2)
      room.floor = height - 13
      break
    }
  }
  // The title for the rail, the dock and the pill, moved right when the rail has taken the left
  // side.
  pen.rect('dim', room.left, room.top, 14, 3, 1.5)
  room.top += 3 + gap
  return room
}

/**
 * Fills the column from `top` downwards; `y` is the next free height and is handed from block to
 * block.
 */
function drawHome(pen: Pen, spec: LayoutSpec, column: Column, top: number): void {
  const { shell, home, textScale: scale, density } = spec
  const { left, right, floor } = column
  const gap = GAPS[density]
  const width = right - left
  // Height of the balance block. Text scales above 1.2 count as 1.2 here, so a power shell with
  // 'focus' gets at most 11 * 1.2 * 1.2 = 15.84.
  const balance =
    (shell === 'simple' ? 13 : 11) * (shell === 'power' && home === 'focus' ? 1.2 : 1) * Math.min(scale, 1.2)
  if (shell === 'simple') {
    pen.rect('bright', (left + right - 28 * scale) / 2, top + 2, 28 * scale, 5 * scale, 1.5)
    let y = top + balance + gap
    const slot = width / 5
    for (let at = 0; at < 5; at += 1) {
      const paint = at === 0 ? 'accent' : 'card'
      // The height stops growing at a scale of 1.15, while the step below uses the full scale, so
      // larger text leaves more space under the keys.
      pen.rect(paint, left + at * slot + 0.6, y, slot - 1.2, 7 * Math.min(scale, 1.15), 2)
    }
    y += 7 * scale + gap
    // At most four rows, fewer when the floor comes near. The check uses the unscaled row height
    // of 6.
    for (let at = 0; at < 4 && y + 6 < floor; at += 1) {
      pen.rect('card', left, y, width, 6 * scale, 1.5)
      y += 6 * scale + 1
    }
    // What follows belongs to the power shell.
    return
  }
  pen.rect('card', left, top, width, balance, 2.5)
  pen.rect('bright', left + 3, top + balance / 2 - 1.5 * scale, width / 2, 3 * scale, 1.5)
  let y = top + balance + gap
  // The actions stand above the holdings, except for 'full', where they follow them.
  if (home !== 'full') y = drawActions(pen, spec, column, y)
  y = drawHoldings(pen, spec, column, y)
  if (home === 'full') y = drawActions(pen, spec, column, y)
  if (home === 'focus' && y + 4 < floor) pen.rect('line', left, y, width, 4, 2)
}

/**
 * Answers with the height at which the next block may begin.
 */
function drawActions(pen: Pen, spec: LayoutSpec, { left, right }: Column, y: number): number {
  const { actions, textScale: scale, density } = spec
  switch (actions) {
    case 'icons':
      // The block is 5.6 high at scale 1, so its middle is at 2.8 and circles of 2.6 leave 0.2
      // above and below.
      drawFifths(pen, left, right, y + 2.8 * scale, 2.6 * Math.min(scale, 1.15), 'card')
      return y + 5.6 * scale + GAPS[density]
    case 'buttons': {
      // Each button gives up 1 at the middle: between 5 and 55 they span 5 to 29 and 31 to 55.
      const half = (right - left) / 2
      pen.rect('accent', left, y, half - 1, 4.5 * scale, 1.5)
      pen.rect('accent', left + half + 1, y, half - 1, 4.5 * scale, 1.5)
      return y + 4.5 * scale + GAPS[density]
    }
    case 'thumb':
      // Takes no room here, so the holdings move up.
      return y
  }
}

function drawHoldings(pen: Pen, spec: LayoutSpec, { left, right, floor }: Column, top: number): number {
  const { holdings, home, textScale: scale, density } = spec
  const width = right - left
  // A table shows three more than this, since its rows are lower: 6 or 7.
  const rows = home === 'focus' ? 3 : 4
  let y = top
  switch (holdings) {
    case 'grid':
      for (let at = 0; at < 4 && y + 10 < floor; at += 1) {
        // Even cells go left and odd ones right. In a width of 50 starting at 5 they span 5 to
        // 29.2 and 30.8 to 55.
        const x = left + (at % 2) * (width / 2)
        pen.rect('card', x + (at % 2) * 0.8, y, width / 2 - 0.8, 10 * scale, 2)
        pen.circle('dim', x + 3.5, y + 3.5, 1.8)
        // Moves down only after the right cell. Both cells of a row thus meet the same floor
        // check, and a row is drawn whole or not at all.
        if (at % 2 === 1) y += 10 * scale + 1
      }
      return y
    case 'table':
      for (let at = 0; at < rows + 3 && y + 3 < floor; at += 1) {
        pen.rect(at % 2 === 0 ? 'card' : 'line', left, y, width, 3 * scale, 0.6)
        y += 3 * scale + 0.4
      }
      return y + GAPS[density]
    case 'list':
      for (let at = 0; at < rows && y + 5 < floor; at += 1) {
        pen.rect('card', left, y, width, 5.5 * scale, 1.5)
        pen.circle('dim', left + 3, y + 2.75 * scale, 1.6)
        y += 5.5 * scale + 1
      }
      return y + GAPS[density]
  }
}

/** Five round keys in a line, the first one lit. */
function drawFifths(pen: Pen, left: number, right: number, y: number, r: number, others: Paint): void {
  // Keys stand in the middle of their fifths: between 5 and 55 at 10, 20, 30, 40 and 50.
  const slot = (right - left) / 5
  for (let at = 0; at < 5; at += 1) pen.circle(at === 0 ? 'accent' : others, left + (at + 0.5) * slot, y, r)
}
