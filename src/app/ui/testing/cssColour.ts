// The few kinds of CSS colours that tokens.css uses, computed as a browser computes them.

/** Lightness, a and b of the Oklab space. */
export type Lab = readonly [lightness: number, a: number, b: number]
type Properties = ReadonlyMap<string, string>

export function parseRules(css: string) {
  const clean = css.replace(/\/\*[^]*?\*\//g, '')
  const declared = (selector: RegExp) =>
    [...clean.matchAll(selector)].flatMap(([, body = '']) =>
      [...body.matchAll(/(--[\w-]+):\s*([^;]+);/g)].map(
        ([, name = '', value = '']) => [name, value] as const,
      ),
    )
  return {
    root: declared(/:root,\s*\.z-scope \{([^}]*)\}/g),
    whiteUi: declared(/\[data-skin-ui='white'\] \{([^}]*)\}/g),
  }
}

export function resolveColour(value: string, properties: Properties): Lab {
  const text = value.trim()
  const property = /^var\((--[\w-]+)\)$/.exec(text)?.[1]
  if (property) return resolveColour(properties.get(property) ?? `no ${property}`, properties)
  if (text.startsWith('#')) return labOfHex(text)
  if (text === 'black') return [0, 0, 0]
  if (text === 'white') return [1, 0, 0]

  const [, name, inside = ''] = /^([\w-]+)\(([^]*)\)$/.exec(text) ?? []
  if (name === 'color-mix') {
    const [, first = '', second = ''] = splitAtCommas(inside)
    const [, colour = '', percent] = /^([^]+?)(?:\s+([\d.]+)%)?$/.exec(first.trim()) ?? []
    const share = percent === undefined ? 0.5 : Number(percent) / 100
    const [from, to] = [resolveColour(colour, properties), resolveColour(second, properties)]
    return blend(from, to, share)
  }
  if (name === 'oklab') {
    const relative = /^from ([^]+) (min|max)\(l, ([\d.]+)\) a b$/.exec(inside.trim())
    const [, origin = '', bound, edge] = relative ?? []
    const [lightness, a, b] = resolveColour(origin, properties)
    return [bound === 'min' ? Math.min(lightness, Number(edge)) : Math.max(lightness, Number(edge)), a, b]
  }
  if (name === 'oklch') {
    const [lightness = 0, chroma = 0, hue = 0] = inside.split(/\s+/).map(Number)
    const angle = (hue * Math.PI) / 180
    return [lightness, chroma * Math.cos(angle), chroma * Math.sin(angle)]
  }
  throw new Error(`No colour that this reads: ${text}`)
}

/** The contrast ratio of two opaque colours as the accessibility guidelines define it. */
export function contrastOf(a: Lab, b: Lab): number {
  const [darker = 0, lighter = 0] = [luminanceOf(a), luminanceOf(b)].sort((x, y) => x - y)
  return (lighter + 0.05) / (darker + 0.05)
}

const blend = (from: Lab, to: Lab, share: number): Lab => [
  from[0] * share + to[0] * (1 - share),
  from[1] * share + to[1] * (1 - share),
  from[2] * share + to[2] * (1 - share),
]

function splitAtCommas(text: string): string[] {
  const pieces = ['']
  let depth = 0
  for (const letter of text) {
    if (letter === '(') depth += 1
    if (letter === ')') depth -= 1
    if (letter === ',' && depth === 0) pieces.push('')
    else pieces[pieces.length - 1] += letter
  }
  return pieces
}

function labOfHex(hex: string): Lab {
  const digits = hex.length === 4 ? hex.replace(/\w/g, '$&$&') : hex
  const [r = 0, g = 0, b = 0] = [1, 3, 5].map((at) => {
    const part = Number.parseInt(digits.slice(at, at + 2), 16) / 255
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  })
  const long = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b)
  const medium = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b)
  const short = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b)
  return [
    0.2104542553 * long + 0.793617785 * medium - 0.0040720468 * short,
    1.9779984951 * long - 2.428592205 * medium + 0.4505937099 * short,
    0.0259040371 * long + 0.7827717662 * medium - 0.808675766 * short,
  ]
}

function luminanceOf([lightness, a, b]: Lab): number {
  const long = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3
  const medium = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3
  const short = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3
  const channels = [
    4.0767416621 * long - 3.3077115913 * medium + 0.2309699292 * short,
    -1.2684380046 * long + 2.6097574011 * medium - 0.3413193965 * short,
    -0.0041960863 * long - 0.7034186147 * medium + 1.707614701 * short,
  ].map((channel) => Math.min(1, Math.max(0, channel)))
  const [r = 0, g = 0, blue = 0] = channels
  return 0.2126 * r + 0.7152 * g + 0.0722 * blue
}
