// The place that each companion lives in: a night with one light in the upper right, calm where the words stand. A
// landscape is 1000 units high and as wide as the window needs.

import { type BuddyId, skinById } from '#app/settings/core/skins.ts'
import { randomOf } from '#lib/randomOf.ts'

import { blob, flat, line, lit, mixed, type Path } from './shapes.ts'

interface Place {
  readonly w: number
  /** Where the middle of the light is. */
  readonly x: number
  readonly accent: string
  readonly bright: string
  readonly bg: string
  readonly card: string
  readonly line: string
}

const n = (value: number) => String(Math.round(value * 10) / 10)

/** The same numbers every time, so that a picture stays as it is when it is drawn again. */
const dice = (seed: number) => randomOf(seed * 2654435761)

const times = (count: number, draw: (at: number) => string) =>
  Array.from({ length: count }, (_, at) => draw(at)).join('')

function sky({ w, x, bg, bright }: Place, upper: string, horizon: string): string {
  return `<linearGradient id="sky" x2="0" y2="1"><stop stop-color="${upper}"/><stop offset="0.62" stop-color="${horizon}"/><stop offset="1" stop-color="${bg}"/></linearGradient>
<radialGradient id="glow"><stop stop-color="${bright}" stop-opacity="0.34"/><stop offset="0.4" stop-color="${bright}" stop-opacity="0.1"/><stop offset="1" stop-color="${bright}" stop-opacity="0"/></radialGradient>
<rect width="${w}" height="1000" fill="url(#sky)"/><circle cx="${x}" cy="110" r="420" fill="url(#glow)"/>`
}

/** A lit sphere of dots that run together where the light falls. */
function moon({ x }: Place, colour: string, radius = 105, y = 110): string {
  const step = 6.4
  const row = (step * Math.sqrt(3)) / 2
  const dots: string[] = []
  for (let v = -radius, at = 0; v <= radius; v += row, at += 1) {
    for (let u = -radius + (at % 2 ? step / 2 : 0); u <= radius; u += step) {
      const depth = radius * radius - u * u - v * v
      if (depth < 0) continue
      const light = Math.max(0, (u * 0.58 - v * 0.58 + Math.sqrt(depth) * 0.57) / radius)
      const size = step * 0.66 * light ** 0.62
      if (size > 0.4)
        dots.push(
          `M${n(x + u - size)} ${n(y + v)}a${n(size)} ${n(size)} 0 1 0 ${n(size * 2)} 0a${n(size)} ${n(size)} 0 1 0 ${n(-size * 2)} 0`,
        )
    }
  }
  return `<linearGradient id="moon" x1="0.85" y1="0" x2="0.2" y2="1"><stop stop-color="${mixed(colour, '#fff3dc', 0.7)}"/><stop offset="1" stop-color="${colour}"/></linearGradient><path d="${dots.join('')}" fill="url(#moon)"/>`
}

function stars({ w }: Place, seed: number, lowest = 560): string {
  const roll = dice(seed)
  return times(Math.round(w / 14), () => {
    const size = 0.7 + roll() * 1.5
    return `<circle cx="${n(roll() * w)}" cy="${n(roll() ** 1.4 * lowest)}" r="${n(size)}" fill="#fff" fill-opacity="${n(0.25 + roll() * 0.6)}"/>`
  })
}

/** Soft hills from edge to edge. */
function ridge({ w }: Place, y: number, height: number, seed: number, length = 260): Path {
  const roll = dice(seed)
  const [a, b] = [roll() * 6, roll() * 6]
  const at = (x: number) =>
    y - height * (0.6 * Math.sin(x / length + a) + 0.4 * Math.sin((x * 2.3) / length + b))
  let path = `M-20 1010L-20 ${n(at(-20))}`
  for (let x = 0; x <= w + 20; x += 20) path += `L${x} ${n(at(x))}`
  return `${path}L${w + 20} 1010Z`
}

const hills = (place: Place, tones: readonly string[], seed: number, top = 660, height = 46) =>
  tones
    .map((tone, at) => lit(ridge(place, top + at * 95, height, seed + at), tone, { rim: 3, shadow: 0.4 }))
    .join('')

/** Things side by side from edge to edge, each a little different. */
function along(
  { w }: Place,
  gap: number,
  seed: number,
  draw: (x: number, roll: () => number) => string,
): string {
  const roll = dice(seed)
  return times(Math.ceil(w / gap) + 1, (at) => draw(at * gap + (roll() - 0.5) * gap * 0.5, roll))
}

const cloud = (x: number, y: number, size: number, colour: string) =>
  [
    [-1.5, 0.15, 0.62],
    [1.45, 0.2, 0.58],
    [-0.55, -0.25, 0.95],
    [0.6, -0.1, 0.85],
  ]
    .map(([dx = 0, dy = 0, r = 1]) =>
      lit(blob(x + dx * size, y + dy * size, r * size, r * size), colour, { rim: 4, shadow: 0.45 }),
    )
    .join('')

const pine = (x: number, y: number, size: number, colour: string) =>
  [1, 0.78, 0.54]
    .map((width, at) => {
      const top = y - size * (1 + at * 0.55)
      const half = size * 0.46 * width
      return lit(
        `M${n(x)} ${n(top - size * 0.3)}L${n(x + half)} ${n(top + size * 0.62)}Q${n(x)} ${n(top + size * 0.78)} ${n(x - half)} ${n(top + size * 0.62)}Z`,
        colour,
        { rim: 3, shadow: 0.45 },
      )
    })
    .join('')

let glows = 0

/** The air around a lamp. */
function glow(x: number, y: number, radius: number, colour: string): string {
  const id = `glow${(glows += 1)}`
  return `<radialGradient id="${id}"><stop stop-color="${colour}" stop-opacity="0.22"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></radialGradient><circle cx="${n(x)}" cy="${n(y)}" r="${radius}" fill="url(#${id})"/>`
}

const arch = (x: number) =>
  lit(
    `M${n(x - 160)} 700L${n(x + 160)} 700L${n(x + 160)} 900L${n(x + 116)} 900C${n(x + 116)} 760 ${n(x - 116)} 760 ${n(x - 116)} 900L${n(x - 160)} 900Z`,
    '#5a4478',
    { rim: 4 },
  )

const box = (x: number, y: number, width: number, height: number): Path =>
  `M${n(x)} ${n(y)}L${n(x + width)} ${n(y)}L${n(x + width)} ${n(y + height)}L${n(x)} ${n(y + height)}Z`

const PLACES: Readonly<Record<BuddyId, (place: Place) => string>> = {
  // Candy clouds
  chog: (p) =>
    sky(p, '#150a4a', '#4a2a9e') +
    stars(p, 3) +
    moon(p, '#c9b4ff') +
    along(p, 210, 5, (x, roll) => cloud(x, 640 + roll() * 40, 62, '#7a5ae0')) +
    along(p, 240, 6, (x, roll) => cloud(x + 90, 770 + roll() * 30, 84, '#b25fc0')) +
    along(p, 270, 8, (x, roll) => cloud(x, 920 + roll() * 30, 108, '#5a3cc0')),

  // Under water: light from above, plants from below
  shramp: (p) =>
    sky(p, '#0b4a55', '#06323a') +
    [0.9, 0.55, 0.25]
      .map((far, at) =>
        flat(
          `M${p.x + 30 * at} -20L${p.x + 70 + 40 * at} -20L${n(p.x - p.w * far * 0.8)} 900L${n(p.x - p.w * far * 0.8 - 130)} 900Z`,
          '#8ff0e6',
          0.04,
        ),
      )
      .join('') +
    moon(p, '#ffc860', 84, 96) +
    hills(p, ['#0d4f55', '#0a3d43'], 4, 800, 26) +
    along(p, 92, 9, (x, roll) => {
      const tall = 120 + roll() * 190
      const sway = (roll() - 0.5) * 60
      return line(
        `M${n(x)} 1000Q${n(x + sway)} ${n(1000 - tall * 0.5)} ${n(x - sway * 0.4)} ${n(1000 - tall)}`,
        roll() > 0.6 ? '#b5651a' : '#12666b',
        13,
        0.9,
      )
    }),

  // Trunks, and something that watches
  molandak: (p) =>
    sky(p, '#0a1a10', '#1c3a25') +
    stars(p, 2, 300) +
    moon(p, '#dbe8c8') +
    along(p, 118, 12, (x, roll) => flat(box(x, -10, 20 + roll() * 18, 900), '#15291b', 0.85)) +
    hills(p, ['#1d3a26'], 8, 760, 26) +
    along(p, 260, 14, (x, roll) => {
      const width = 44 + roll() * 26
      return lit(
        `M${n(x)} -10L${n(x + width)} -10L${n(x + width + 6)} 820Q${n(x + width + 20)} 880 ${n(x + width + 46)} 900L${n(x - 40)} 900Q${n(x - 8)} 880 ${n(x - 4)} 820Z`,
        '#16220f',
        { rim: 2, shadow: 0.5 },
      )
    }) +
    hills(p, ['#14291a', '#0e1f13'], 5, 880, 20),

  // Lanterns of a festival
  moyaki: (p) =>
    sky(p, '#2a0a20', '#5c1c3c') +
    stars(p, 7, 420) +
    moon(p, '#ffb3c6') +
    hills(p, ['#4a1734', '#38102a'], 2, 720, 40) +
    [470, 620]
      .map((y, rope) => {
        const sag = (x: number) => y + 46 * Math.sin((x / 250) * Math.PI) ** 2
        return (
          line(
            `M-20 ${sag(-20)}${times(Math.ceil(p.w / 20) + 2, (at) => `L${at * 20} ${n(sag(at * 20))}`)}`,
            '#1c0814',
            3,
          ) +
          along(
            p,
            125,
            20 + rope,
            (x) =>
              glow(x, sag(x) + 34, 86, '#ff8a4c') +
              lit(blob(x, sag(x) + 34, 27, 31, 0.62), rope ? '#a8322c' : '#b4602a', {
                shadow: 0.4,
                rim: 4,
                inside: line(
                  `M${n(x - 26)} ${n(sag(x) + 26)}L${n(x + 26)} ${n(sag(x) + 26)}M${n(x - 26)} ${n(sag(x) + 42)}L${n(x + 26)} ${n(sag(x) + 42)}`,
                  '#7a1f1a',
                  2,
                  0.6,
                ),
              }),
          )
        )
      })
      .join('') +
    hills(p, ['#260a1c'], 6, 900, 24),

  emonad: (p) =>
    sky(p, '#0c0a12', '#2a2236') +
    moon(p, '#b9aec6', 92) +
    [
      { gap: 74, top: 470, colour: '#1d1827', seed: 4 },
      { gap: 108, top: 600, colour: '#141019', seed: 9 },
    ]
      .map(({ gap, top, colour, seed }) =>
        along(p, gap, seed, (x, roll) => {
          const [width, y] = [gap * (0.72 + roll() * 0.4), top + roll() * 190]
          const windows = times(12, (at) => {
            const [left, down] = [x + 12 + (at % 3) * (width / 3.4), y + 22 + Math.floor(at / 3) * 34]
            return roll() > 0.66
              ? flat(box(left, down, 8, 13), roll() > 0.5 ? '#f0b5cf' : '#d9cfa8', 0.75)
              : ''
          })
          return lit(box(x, y, width, 1010 - y), colour, { rim: 2, shadow: 0.35 }) + windows
        }),
      )
      .join('') +
    along(p, 33, 30, (x, roll) =>
      line(`M${n(x)} ${n(roll() * 800)}l-6 ${n(40 + roll() * 50)}`, '#cfc6dc', 1.2, 0.22),
    ),

  octomon: (p) =>
    sky(p, '#1a0a4a', '#2a0f63') +
    stars(p, 5, 900) +
    moon(p, '#ff9ae8', 88) +
    hills(p, ['#2c1268'], 3, 800, 36) +
    along(p, 215, 17, (x, roll) => {
      const [tall, lean] = [220 + roll() * 190, roll() > 0.5 ? 1 : -1]
      const top = 1000 - tall
      // The same arm, seen from either side
      const at = (along: number, y: number) => `${n(x + lean * along)} ${n(y)}`
      return lit(
        `M${at(-44, 1010)}C${at(-50, top + tall * 0.5)} ${at(-6, top + 60)} ${at(96, top + 4)}C${at(138, top - 16)} ${at(168, top + 22)} ${at(146, top + 50)}C${at(134, top + 66)} ${at(112, top + 62)} ${at(104, top + 50)}C${at(50, top + 90)} ${at(40, top + tall * 0.6)} ${at(54, 1010)}Z`,
        '#5a24b8',
        { rim: 5 },
      )
    }) +
    hills(p, ['#1d0b4c'], 7, 930, 18),

  // A pond at night
  gochi: (p) =>
    sky(p, '#2c0d24', '#6a2450') +
    stars(p, 9, 380) +
    moon(p, '#ffc0d8') +
    hills(p, ['#541c40', '#40142f'], 5, 560, 40) +
    flat(box(0, 690, p.w, 320), '#2c0d26') +
    along(p, 46, 11, (x, roll) =>
      line(`M${n(x)} ${n(708 + roll() * 270)}l${n(40 + roll() * 90)} 0`, '#ff9ecb', 2.5, 0.16),
    ) +
    along(p, 190, 14, (x, roll) => {
      const [y, size] = [745 + roll() * 190, 44 + roll() * 34]
      return (
        lit(blob(x, y, size, size * 0.34), '#3f7a5c', { rim: 3 }) +
        (roll() > 0.45 ? lit(blob(x + 8, y - 12, 17, 13), '#ffb3d1', { rim: 3, shadow: 0.4 }) : '')
      )
    }),

  james: (p) =>
    sky(p, '#26160d', '#7a4520') +
    moon(p, '#ffc070', 130, 130) +
    hills(p, ['#5c3a20', '#48301b', '#33210f'], 3, 620, 44) +
    along(p, 96, 22, (x) => lit(box(x, 800, 17, 120), '#6b4426', { rim: 3 })) +
    lit(box(-10, 826, p.w + 20, 15), '#7d5230', { rim: 2, shadow: 0.3 }) +
    lit(box(-10, 870, p.w + 20, 15), '#7d5230', { rim: 2, shadow: 0.3 }) +
    hills(p, ['#241709'], 9, 930, 14),

  moe: (p) =>
    sky(p, '#160a38', '#35206a') +
    stars(p, 4, 400) +
    moon(p, '#c9f58a', 88) +
    lit(ridge(p, 640, 12, 2, 500), '#241250', { rim: 3 }) +
    times(7, (at) => {
      const spread = (at - 3) * 0.42
      return line(
        `M${n(p.w / 2 + spread * 120)} 664L${n(p.w / 2 + spread * p.w * 1.9)} 1010`,
        '#b8f25a',
        5,
        0.5,
      )
    }) +
    along(
      p,
      240,
      8,
      (x) =>
        line(`M${n(x)} 650L${n(x)} 440`, '#120830', 8) +
        glow(x, 424, 130, '#b8f25a') +
        lit(box(x - 42, 404, 84, 42), '#3a2378', {
          rim: 3,
          inside: times(6, (at) =>
            flat(blob(x - 28 + (at % 3) * 28, 416 + Math.floor(at / 3) * 18, 6, 6), '#7f9c52'),
          ),
        }),
    ),

  anago: (p) =>
    sky(p, '#050a20', '#15266a') +
    stars(p, 6, 420) +
    moon(p, '#b8ccff') +
    along(p, 150, 5, (x, roll) => {
      const [width, y] = [118 + roll() * 34, 640 + roll() * 70]
      return (
        lit(
          `M${n(x - 12)} ${n(y)}L${n(x + width / 2)} ${n(y - 74)}L${n(x + width + 12)} ${n(y)}Z`,
          '#22367c',
          { rim: 4 },
        ) +
        lit(box(x, y, width, 1010 - y), '#18275c', { rim: 3, shadow: 0.4 }) +
        (roll() > 0.35
          ? flat(box(x + width * 0.36, y + 34, 32, 40), '#ffc870', 0.85) +
            line(
              `M${n(x + width * 0.36 + 16)} ${n(y + 34)}l0 40M${n(x + width * 0.36)} ${n(y + 54)}l32 0`,
              '#18275c',
              4,
            )
          : '')
      )
    }) +
    hills(p, ['#0c1538'], 4, 890, 8) +
    along(
      p,
      330,
      41,
      (x) =>
        flat(`M${n(x)} 640L${n(x - 110)} 960L${n(x + 110)} 960Z`, '#ffd890', 0.07) +
        line(`M${n(x)} 960L${n(x)} 640`, '#060b20', 9) +
        flat(blob(x, 636, 17, 17), '#ffe6b0'),
    ),

  doge: (p) =>
    sky(p, '#06081a', '#182250') +
    stars(p, 8, 800) +
    moon(p, '#7fb4ff', 96) +
    hills(p, ['#8a7850', '#a08a58'], 11, 720, 34) +
    along(p, 170, 13, (x, roll) => {
      const [y, size] = [860 + roll() * 110, 34 + roll() * 40]
      return (
        flat(blob(x, y, size, size * 0.34), '#5c4e30', 0.85) +
        line(
          `M${n(x - size)} ${n(y)}Q${n(x)} ${n(y + size * 0.62)} ${n(x + size)} ${n(y)}`,
          '#d9c48a',
          3,
          0.7,
        )
      )
    }),

  bonk: (p) =>
    sky(p, '#1c0a24', '#4a1d4a') +
    moon(p, '#ffb870') +
    [0.25, 0.5, 0.75]
      .map((at) => line(`M0 ${420 + at * 560}L${p.w} ${420 + at * 560}`, '#ffb03b', 1.5, 0.12))
      .join('') +
    along(p, 54, 19, (x, roll) => {
      const trend = 780 - (x / p.w) * 240
      const [top, tall] = [trend + (roll() - 0.5) * 130, 60 + roll() * 110]
      const up = roll() > 0.4
      return (
        line(`M${n(x + 15)} ${n(top - 34)}l0 ${n(tall + 68)}`, up ? '#ffb870' : '#8a3a6a', 4, 0.8) +
        lit(box(x, top, 30, tall), up ? '#f07a24' : '#7a2f62', { rim: 4 })
      )
    }),

  wif: (p) =>
    sky(p, '#081826', '#24506a') +
    stars(p, 12, 460) +
    moon(p, '#ffd9e6') +
    hills(p, ['#2c5670'], 3, 640, 50) +
    along(p, 74, 15, (x, roll) => pine(x, 800 + roll() * 40, 62 + roll() * 34, '#1f4a58')) +
    hills(p, ['#7fa3b8'], 6, 800, 26) +
    along(p, 190, 18, (x, roll) => pine(x + 40, 930 + roll() * 30, 104 + roll() * 40, '#285f66')) +
    hills(p, ['#9dbccb'], 8, 930, 18),

  popcat: (p) =>
    sky(p, '#062a3c', '#0e5560') +
    moon(p, '#b5f7e8') +
    hills(p, ['#0f5a66', '#0b4450'], 9, 720, 34) +
    along(p, 92, 23, (x, roll) => {
      const [y, size] = [380 + roll() * 560, 16 + roll() * 52]
      return (
        flat(blob(x, y, size, size), '#7ff0d9', 0.1) +
        line(blob(x, y, size, size), '#b5f7e8', 2.5, 0.5) +
        line(
          `M${n(x + size * 0.2)} ${n(y - size * 0.68)}Q${n(x + size * 0.62)} ${n(y - size * 0.6)} ${n(x + size * 0.7)} ${n(y - size * 0.16)}`,
          '#fff',
          4,
          0.75,
        )
      )
    }),

  cointroll: (p) =>
    sky(p, '#120a24', '#42246e') +
    stars(p, 10, 400) +
    moon(p, '#ffc79a') +
    hills(p, ['#341c5c'], 4, 640, 40) +
    times(Math.ceil(p.w / 300) + 1, (at) => arch(at * 300)) +
    lit(box(-10, 672, p.w + 20, 36), '#6c5490', { rim: 4, shadow: 0.3 }) +
    flat(box(0, 893, p.w, 120), '#1c1038') +
    along(p, 52, 16, (x, roll) =>
      line(`M${n(x)} ${n(912 + roll() * 80)}l${n(30 + roll() * 80)} 0`, '#ffa257', 2.5, 0.2),
    ),
}

/** The inside of a drawing that is `w` units wide and 1000 high. `dusk` darkens what lies below the moon, 0 to 1. */
export function wallpaper(id: BuddyId, w: number, dusk = 0): string {
  const palette = skinById(id)?.palette
  if (!palette) throw new Error(`No skin ${id}`)
  const place = PLACES[id]({ ...palette, bright: palette.accentHi, w, x: w - (w > 1000 ? 190 : 95) })
  return `${place}<linearGradient id="dusk" x2="0" y2="1"><stop offset="0.2" stop-color="${palette.bg}" stop-opacity="0"/><stop offset="0.45" stop-color="${palette.bg}" stop-opacity="${dusk}"/></linearGradient><rect width="${w}" height="1000" fill="url(#dusk)"/>`
}
