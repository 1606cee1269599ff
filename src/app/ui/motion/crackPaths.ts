export type Point = readonly [x: number, y: number]

export function randomBetween(low: number, high: number): number {
  return low + Math.random() * (high - low)
}

/** Cracks that run outwards from one point, evenly around it. Each starts at that point and has three more. */
export function crackPaths(x: number, y: number, reach: number, count: number): Point[][] {
  return Array.from({ length: count }, (_, crack) => {
    const direction = (crack / count) * 2 * Math.PI
    const along = [0.3, 0.65, 1].map((share): Point => {
      const angle = direction + randomBetween(-0.16, 0.16)
      const distance = reach * share * randomBetween(0.88, 1.08)
      return [x + Math.cos(angle) * distance, y + Math.sin(angle) * distance]
    })
    return [[x, y], ...along]
  })
}
