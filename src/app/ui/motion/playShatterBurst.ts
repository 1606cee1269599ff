import { crackPaths, type Point, randomBetween } from './crackPaths.ts'
import { loadMotion, type Motion } from './loadMotion.ts'
import { motionFactor } from './motionFactor.ts'

const CRACKS = 8
const SMALLEST_SIDE = 40
const SVG = 'http://www.w3.org/2000/svg'

/** The glass over a closing panel cracks and falls apart. `origin` is where it was hit, in the window. */
export async function playShatterBurst(
  element: Element | null,
  strength = 1,
  origin?: { x: number; y: number },
): Promise<void> {
  const motion = element && (await loadMotion())
  if (!element || !motion) return
  const box = element.getBoundingClientRect()
  if (box.width < SMALLEST_SIDE || box.height < SMALLEST_SIDE) return

  const x = origin ? origin.x - box.left : box.width * randomBetween(0.35, 0.65)
  const y = origin ? origin.y - box.top : box.height * randomBetween(0.3, 0.6)
  const cracks = crackPaths(x, y, 0.75 * Math.max(box.width, box.height), CRACKS)
  const glass = overGlass(box)
  const shards = cracks.map((crack, k) => shard(crack, cracks[(k + 1) % CRACKS] ?? crack, k))
  const drawing = document.createElementNS(SVG, 'svg')
  drawing.setAttribute('width', String(box.width))
  drawing.setAttribute('height', String(box.height))
  Object.assign(drawing.style, { position: 'absolute', inset: '0', overflow: 'visible' })
  glass.append(...shards, drawing)
  document.body.append(glass)

  const cracksDrawn = cracks.map((crack) => stroke(drawing, crack, 1.6 * strength, 0.9))
  const connectorsDrawn = cracks.map((crack, k) =>
    stroke(drawing, connector(crack, cracks[(k + 1) % CRACKS] ?? crack), strength, 0.6),
  )
  try {
    await play(motion, cracksDrawn, connectorsDrawn, shards, strength)
  } finally {
    glass.remove()
  }
}

function overGlass(box: DOMRect): HTMLElement {
  const glass = document.createElement('div')
  glass.ariaHidden = 'true'
  Object.assign(glass.style, {
    position: 'fixed',
    left: `${box.left}px`,
    top: `${box.top}px`,
    width: `${box.width}px`,
    height: `${box.height}px`,
    zIndex: '120',
    pointerEvents: 'none',
    overflow: 'visible',
  })
  return glass
}

/** A glow under a white core, as two lines. */
function stroke(drawing: SVGSVGElement, points: readonly Point[], width: number, opacity: number) {
  return [
    { color: brightAccent(), width: width * 4, opacity: opacity * 0.28 },
    { color: '#fff', width, opacity },
  ].map((look) => {
    const line = document.createElementNS(SVG, 'polyline')
    line.setAttribute('points', points.map((point) => point.join(',')).join(' '))
    Object.assign(line.style, {
      fill: 'none',
      stroke: look.color,
      strokeWidth: String(look.width),
      strokeLinecap: 'round',
      strokeLinejoin: 'round',
      opacity: String(look.opacity),
    })
    drawing.append(line)
    return line
  })
}

function brightAccent(): string {
  const accent = getComputedStyle(document.documentElement).getPropertyValue('--color-zelvar-accent-hi')
  return accent.trim() || '#a495ff'
}

/** A bent line between two neighbouring cracks. */
function connector(crack: readonly Point[], next: readonly Point[]): Point[] {
  const [from, to] = [anyOuter(crack), anyOuter(next)]
  const bend = (a: number, b: number) => (a + b) / 2 + randomBetween(-8, 8)
  return [from, [bend(from[0], to[0]), bend(from[1], to[1])], to]
}

function anyOuter(crack: readonly Point[]): Point {
  return crack[1 + Math.floor(Math.random() * (crack.length - 1))] ?? [0, 0]
}

/** The piece of glass between two cracks. */
function shard(crack: readonly Point[], next: readonly Point[], k: number): HTMLElement {
  const middle = (points: readonly Point[]) => points[Math.floor(points.length / 2)]
  const corners = [crack[0], middle(crack), crack.at(-1), next.at(-1), middle(next)]
  const piece = document.createElement('div')
  Object.assign(piece.style, {
    position: 'absolute',
    inset: '0',
    clipPath: `polygon(${corners.map((point) => (point ?? [0, 0]).map((side) => `${side}px`).join(' ')).join(', ')})`,
    background: `linear-gradient(${(45 * k + 20) % 360}deg, rgb(255 255 255 / 0.22), rgb(255 255 255 / 0.05) 45%, color-mix(in srgb, ${brightAccent()} 30%, transparent))`,
    boxShadow: 'inset 0 0 0 1px rgb(255 255 255 / 0.12)',
  })
  return piece
}

async function play(
  { gsap }: Motion,
  cracks: readonly SVGPolylineElement[][],
  connectors: readonly SVGPolylineElement[][],
  shards: readonly HTMLElement[],
  strength: number,
): Promise<void> {
  const f = motionFactor()
  const timeline = gsap.timeline()
  const strokes = [...cracks, ...connectors].flat()
  strokes.forEach((line, number) => {
    const length = line.getTotalLength()
    const startsAt = number < 2 * CRACKS ? 0.012 * Math.floor(number / 2) : 0.1
    timeline.fromTo(
      line,
      { strokeDasharray: length, strokeDashoffset: length },
      { strokeDashoffset: 0, duration: (0.16 + 0.03 * (number % 3)) * f },
      startsAt * f,
    )
  })
  timeline.to(strokes, { opacity: 0, duration: 0.35 * f, ease: 'power2.in' }, 0.28 * f)
  shards.forEach((piece, k) => {
    const angle = ((k + 0.5) / CRACKS) * 2 * Math.PI
    const distance = randomBetween(36, 90) * strength
    timeline.to(
      piece,
      {
        x: Math.cos(angle) * distance,
        y: Math.sin(angle) * distance + 18,
        rotation: randomBetween(-22, 22),
        opacity: 0,
        duration: 0.55 * f,
        ease: 'power2.out',
      },
      (0.2 + 0.012 * k) * f,
    )
  })
  await timeline
}
