// Drawings are made of shapes on a square of 400 units. Light falls from the upper right, as on every moon of the app, and
// where it ends a shape turns into dots.

export type Path = string

let shapes = 0

/** Corners are absolute: M, L, Q, C and Z only, so that a shape's box can be read from its path. */
function boxOf(path: Path) {
  const numbers = [...path.matchAll(/-?\d+(?:\.\d+)?/g)].map(Number)
  const xs = numbers.filter((_, at) => at % 2 === 0)
  const ys = numbers.filter((_, at) => at % 2 === 1)
  const [left, top] = [Math.min(...xs), Math.min(...ys)]
  return { left, top, width: Math.max(...xs) - left, height: Math.max(...ys) - top }
}

const n = (value: number) => String(Math.round(value * 10) / 10)

export function mixed(from: string, to: string, share: number): string {
  const channels = [1, 3, 5].map((at) => {
    const [a, b] = [from, to].map((colour) => Number.parseInt(colour.slice(at, at + 2), 16)) as [
      number,
      number,
    ]
    return Math.round(a + (b - a) * share)
      .toString(16)
      .padStart(2, '0')
  })
  return `#${channels.join('')}`
}

const MOONLIGHT = '#fff3dc'
const NIGHT = '#0b0720'

export interface Lit {
  /** How deep the shadow side is, 0 to 1. */
  shadow?: number
  /** The width of the bright edge towards the light. */
  rim?: number
  /** Drawn on the shape and cut off at its edge: stripes, a belly, spots. */
  inside?: string
}

/** A soft body: a bright edge, its colour, and a shadow of dots. */
export function lit(path: Path, colour: string, { shadow = 0.55, rim = 7, inside = '' }: Lit = {}): string {
  const id = `s${(shapes += 1)}`
  const { left, top, width, height } = boxOf(path)
  const dots: string[] = []
  const step = 6.4
  const row = (step * Math.sqrt(3)) / 2
  for (let y = top, line = 0; y <= top + height; y += row, line += 1) {
    for (let x = left + (line % 2 ? step / 2 : 0); x <= left + width; x += step) {
      const [u, v] = [(x - left) / width, (y - top) / height]
      const dark = Math.min(1, Math.max(0, ((1 - u) * 0.75 + v * 0.95 - 0.62) / 0.95))
      const size = step * 0.62 * Math.sqrt(dark) * shadow
      if (size > 0.35)
        dots.push(
          `M${n(x - size)} ${n(y)}a${n(size)} ${n(size)} 0 1 0 ${n(2 * size)} 0a${n(size)} ${n(size)} 0 1 0 ${n(-2 * size)} 0`,
        )
    }
  }
  return `<clipPath id="${id}"><path d="${path}"/></clipPath>
<linearGradient id="${id}g" x1="0.82" y1="0" x2="0.3" y2="1">
<stop stop-color="${mixed(colour, MOONLIGHT, 0.3)}"/><stop offset="0.42" stop-color="${colour}"/><stop offset="1" stop-color="${mixed(colour, NIGHT, 0.26)}"/>
</linearGradient>
<g clip-path="url(#${id})">
<path d="${path}" fill="${mixed(colour, MOONLIGHT, 0.72)}"/>
<path d="${path}" fill="url(#${id}g)" transform="translate(${-rim * 0.75} ${rim})"/>
${inside}
<path d="${dots.join('')}" fill="${mixed(colour, NIGHT, 0.62)}" fill-opacity="0.5"/>
</g>`
}

/** A plain shape without light, as small parts are. */
export const flat = (path: Path, colour: string, opacity = 1): string =>
  `<path d="${path}" fill="${colour}"${opacity < 1 ? ` fill-opacity="${opacity}"` : ''}/>`

export const line = (path: Path, colour: string, width: number, opacity = 1): string =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"${opacity < 1 ? ` stroke-opacity="${opacity}"` : ''}/>`

/** A circle or an egg that is a little squarer than it should be: `square` from 0.55 (round) to 0.8. */
export function blob(x: number, y: number, rx: number, ry: number, square = 0.552): Path {
  const [cx, cy] = [rx * square, ry * square]
  return (
    `M${n(x)} ${n(y - ry)}C${n(x + cx)} ${n(y - ry)} ${n(x + rx)} ${n(y - cy)} ${n(x + rx)} ${n(y)}` +
    `C${n(x + rx)} ${n(y + cy)} ${n(x + cx)} ${n(y + ry)} ${n(x)} ${n(y + ry)}` +
    `C${n(x - cx)} ${n(y + ry)} ${n(x - rx)} ${n(y + cy)} ${n(x - rx)} ${n(y)}` +
    `C${n(x - rx)} ${n(y - cy)} ${n(x - cx)} ${n(y - ry)} ${n(x)} ${n(y - ry)}Z`
  )
}

/** The same shape on the other side. */
export const mirrored = (drawing: string): string => `<g transform="matrix(-1 0 0 1 400 0)">${drawing}</g>`
export const turned = (drawing: string, degrees: number, x: number, y: number): string =>
  `<g transform="rotate(${degrees} ${x} ${y})">${drawing}</g>`
/** The path on the other side, so that light still falls from the right. */
export function flipped(path: Path): Path {
  let at = 0
  return path.replace(/-?\d+(?:\.\d+)?/g, (value) => (at++ % 2 === 0 ? n(400 - Number(value)) : value))
}

export const INK = '#130d24'

/** Two eyes with a point of light, like every icon of the app that has a heart. */
export function eyes(y: number, apart: number, size = 13, colour = INK, x = 200): string {
  return [-1, 1]
    .map((side) => {
      const cx = x + side * apart
      return (
        flat(blob(cx, y, size * 0.86, size), colour) +
        flat(blob(cx + size * 0.28, y - size * 0.38, size * 0.3, size * 0.3), '#fff')
      )
    })
    .join('')
}

/** Half-closed: it has seen your trades. `tilt` lowers the inner ends. */
export function halfEyes(y: number, apart: number, size: number, tilt: number): string {
  return [-1, 1]
    .map((side) => {
      const cx = 200 + side * apart
      const [inner, outer] = [y + tilt, y - tilt]
      const [left, right] = side < 0 ? [outer, inner] : [inner, outer]
      const s = size * 0.95
      return (
        flat(
          `M${cx - s} ${left}L${cx + s} ${right}C${cx + s} ${y + size * 1.25} ${cx - s} ${y + size * 1.25} ${cx - s} ${left}Z`,
          INK,
        ) +
        flat(blob(cx + size * 0.35, y + size * 0.32, size * 0.24, size * 0.24), '#fff') +
        line(`M${cx - size * 1.3} ${left}L${cx + size * 1.3} ${right}`, INK, 6)
      )
    })
    .join('')
}

/** Closed and content. */
export function happyEyes(y: number, apart: number, size: number): string {
  return [-1, 1]
    .map((side) =>
      line(
        `M${200 + side * apart - size} ${y + 4}Q${200 + side * apart} ${y - size} ${200 + side * apart + size} ${y + 4}`,
        INK,
        6,
      ),
    )
    .join('')
}

export function cheeks(y: number, apart: number, colour = '#ff7fa8', size = 13, x = 200): string {
  return [-1, 1].map((side) => flat(blob(x + side * apart, y, size, size * 0.62), colour, 0.5)).join('')
}

export const smile = (y: number, width: number, depth: number): string =>
  line(`M${200 - width} ${y}Q200 ${y + depth} ${200 + width} ${y}`, INK, 5)

/** The shadow that everything stands on. */
export const ground = (width = 110, y = 386): string => flat(blob(200, y, width, 9), '#000', 0.28)
