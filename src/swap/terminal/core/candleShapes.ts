/*
 * Turns candles into ready coordinates for a chart, prices above and volumes below.
 */
import type { Candle } from '#portfolio/pools/core/discoverRow.ts'

const MARGIN = 2
const WIDTH = 316
const PRICE_HEIGHT = 74
const VOLUME_HEIGHT = 22
const BOTTOM = 100

/** A line of closes over bars of volume, in a box of 320 by 100. Nothing for fewer than two candles. */
export function candleShapes(candles: readonly Candle[]) {
  const [first, last] = [candles[0], candles.at(-1)]
  if (!first || !last || candles.length < 2) return undefined
  const closes = candles.map(({ c }) => c)
  const [lowest, highest] = [Math.min(...closes), Math.max(...closes)]
  // Equal closes would give a span of 0. Dividing by the price instead, or by 1 if that is 0 too,
  // puts a flat line at y = 2 + 74 = 76.
  const span = highest - lowest || highest || 1
  // At least 1, so candles without volume give bars of height 0 instead of NaN.
  const mostVolume = Math.max(1, ...candles.map(({ v }) => v))
  const xOf = (at: number) => MARGIN + (at / (candles.length - 1)) * WIDTH
  const line = closes
    .map((close, at) => `${xOf(at)},${MARGIN + (1 - (close - lowest) / span) * PRICE_HEIGHT}`)
    .join(' ')
  const floor = BOTTOM - VOLUME_HEIGHT
  const width = Math.max(1, WIDTH / candles.length - 0.6)
  return {
    line,
    area: `${MARGIN},${floor} ${line} ${MARGIN + WIDTH},${floor}`,
    rising: last.c >= first.c,
    bars: candles.map(({ o, c, v }, at) => {
      const height = (v / mostVolume) * VOLUME_HEIGHT
      return { x: xOf(at) - width / 2, y: BOTTOM - height, width, height, rising: c >= o }
    }),
  }
}
