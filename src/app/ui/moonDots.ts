// The moon is drawn in dots on a six-sided grid. These functions only compute; the parts draw.

export interface DotSize {
  width: number
  /** How much of the warm side of the light a dot has, 0 to 1. */
  warmth: number
  path: string
}

/** Every point of a six-sided grid inside a circle that `keep` wants, as one path of dots, 128 units wide. */
export function dotGrid(radius: number, step: number, keep: (x: number, y: number) => boolean): string {
  let path = ''
  for (const [x, y] of gridPoints(radius, step)) {
    if (keep(x, y)) path += `M${round(64 + x)} ${round(64 + y)}h0`
  }
  return path
}

/** A lit sphere, 200 units wide: its dots grow towards the light, which falls from the upper right. */
export function sphereDots(): DotSize[] {
  const radius = 99
  const light = { x: 0.579, y: -0.579, z: 0.574 }
  const sizes = new Map<number, string>()
  for (const [x, y] of gridPoints(radius, 5)) {
    const depth = Math.sqrt(Math.max(0, radius * radius - x * x - y * y))
    const lit = Math.max(0, (x * light.x + y * light.y + depth * light.z) / radius)
    const width = Math.round((0.8 + 3.8 * lit ** 1.6) * 5) / 5
    sizes.set(width, `${sizes.get(width) ?? ''}M${round(100 + x)} ${round(100 + y)}h0`)
  }
  return [...sizes]
    .sort(([a], [b]) => a - b)
    .map(([width, path]) => ({ width, path, warmth: ((width - 0.4) / 4.2) ** 1.9 }))
}

function* gridPoints(radius: number, step: number): Generator<[number, number]> {
  const rowHeight = (step * Math.sqrt(3)) / 2
  const rows = Math.floor(radius / rowHeight)
  for (let row = -rows; row <= rows; row++) {
    const y = row * rowHeight
    const shift = row % 2 === 0 ? 0 : step / 2
    const columns = Math.ceil(radius / step)
    for (let column = -columns; column <= columns; column++) {
      const x = column * step + shift
      if (x * x + y * y <= radius * radius) yield [x, y]
    }
  }
}

const round = (value: number) => Math.round(value * 10) / 10
