// The pages of the mission and the pitch come alive while one reads. They are whole without this script: every movement
// ends in what the page says already, and nothing starts hidden when a library is missing or motion isn't wanted.

import type { gsap as Gsap } from 'gsap'

type Library = typeof Gsap

const STROKES = 'path, line, polyline, circle, ellipse, rect'
/** A drawing of more strokes would take too long to draw. */
const MOST_STROKES = 90

const { gsap, ScrollTrigger, DrawSVGPlugin, SplitText } = window as unknown as {
  gsap?: Library
  ScrollTrigger?: object
  DrawSVGPlugin?: object
  SplitText?: new (element: Element, options: object) => { words: Element[] }
}

if (gsap && ScrollTrigger) {
  gsap.registerPlugin(...[ScrollTrigger, DrawSVGPlugin, SplitText].filter((plugin) => plugin !== undefined))
  if (!matchMedia('(prefers-reduced-motion: reduce)').matches) start(gsap)
}

function start(library: Library) {
  library.defaults({ ease: 'power3.out' })
  raiseHead(library)
  for (const part of document.querySelectorAll('section .wrap > :is(h2, p, .grid, ul, ol, table)'))
    library.from(part, { y: 22, opacity: 0, duration: 0.65, scrollTrigger: once(part, 'top 88%') })
  for (const figure of document.querySelectorAll('.fig:has(svg)')) drawFigure(library, figure)
  for (const number of document.querySelectorAll<HTMLElement>('[data-count]')) countUp(library, number)
  const hero = document.querySelector('.hero')
  if (hero)
    library.to(hero, {
      backgroundPositionY: '30%',
      ease: 'none',
      scrollTrigger: { trigger: hero, start: 'top top', end: 'bottom top', scrub: 0.6 },
    })
}

function once(trigger: Element, start: string) {
  return { trigger, start, once: true }
}

function raiseHead(library: Library) {
  const headline = document.querySelector('.hero h1')
  // Cut into words, a gradient would begin anew in each.
  if (headline && SplitText && !headline.querySelector('.grad')) {
    const { words } = new SplitText(headline, { type: 'lines,words', linesClass: 'sl' })
    library.from(words, { yPercent: 115, opacity: 0, duration: 0.8, stagger: 0.045, delay: 0.15 })
  } else if (headline) {
    library.from(headline, { y: 26, opacity: 0, duration: 0.85, delay: 0.1 })
  }
  const rise = (selector: string, how: object) => {
    const found = document.querySelectorAll(selector)
    if (found.length > 0) library.from(found, { opacity: 0, ...how })
  }
  rise('.hero .eyebrow', { y: 12, duration: 0.6 })
  rise('.hero .lede', { y: 18, duration: 0.7, delay: 0.35 })
  rise('.hero .cta .btn', { y: 14, duration: 0.5, stagger: 0.08, delay: 0.5 })
}

function drawFigure(library: Library, figure: Element) {
  const moves = library.timeline({ scrollTrigger: once(figure, 'top 78%') })
  const add = (elements: readonly Element[], how: object, at: number) => {
    if (elements.length > 0) moves.from(elements, how, at)
  }
  const inside = (selector: string) => [...figure.querySelectorAll(selector)]
  add(inside('.figcap'), { x: -10, opacity: 0, duration: 0.4 }, 0)
  const strokes = inside('svg')
    .flatMap((drawing) => [...drawing.querySelectorAll(STROKES)])
    .filter((shape) => {
      const { stroke, strokeWidth } = getComputedStyle(shape)
      return stroke !== 'none' && stroke !== '' && parseFloat(strokeWidth) > 0
    })
  if (DrawSVGPlugin && strokes.length < MOST_STROKES) {
    const amount = Math.min(1.1, 0.035 * strokes.length)
    add(strokes, { drawSVG: '0%', duration: 0.9, stagger: { amount } }, 0.1)
  }
  add(inside('svg text'), { opacity: 0, duration: 0.5, stagger: 0.012 }, 0.35)
  const growing = { scaleY: 0, transformOrigin: '50% 100%', duration: 0.7, stagger: 0.06 }
  add(inside('rect[data-bar], .bar'), growing, 0.2)
}

function countUp(library: Library, element: HTMLElement) {
  const { count = '', suffix = '' } = element.dataset
  const end = count.trim() === '' ? NaN : Number(count)
  if (!Number.isFinite(end)) return
  const show = (value: number) => {
    element.textContent = value.toLocaleString('en-US', { maximumFractionDigits: 20 }) + suffix
  }
  const present = { value: 0 }
  library.to(present, {
    value: end,
    duration: 1.2,
    ease: 'power2.out',
    scrollTrigger: once(element, 'top 90%'),
    onUpdate: () => show(Math.round(present.value)),
    onComplete: () => show(end),
  })
}
