/// <reference lib="dom" />
import type { Page } from 'playwright-core'

/** Nameless or tiny controls, and words that are cut or out of sight, also with text at twice the size. */
export async function barriersOn(page: Page): Promise<string[]> {
  const found = await page.evaluate(barriers)
  await page.evaluate(() => document.documentElement.style.setProperty('--text-scale', '2'))
  const large = await page.evaluate(barriers)
  await page.evaluate(() => document.documentElement.style.removeProperty('--text-scale'))
  return [...found, ...large.map((barrier) => `large text: ${barrier}`)]
}

function barriers(): string[] {
  const FINGER = 43.5 // 44 px, and what rounding takes
  const found: string[] = []
  const surface = [...document.querySelectorAll('[aria-modal=true]')].at(-1) ?? document.body
  // What it lies over comes out by scrolling.
  const foot = surface.querySelector('.z-end--stays')
  const isOver = foot && getComputedStyle(foot).position === 'sticky'
  const nameOf = (element: HTMLElement) =>
    (element.ariaLabel ?? (element.innerText || element.title)).trim().replace(/\s+/g, ' ')

  for (const control of surface.querySelectorAll<HTMLElement>(
    'a[href], button, input, select, textarea, summary',
  )) {
    if (!control.checkVisibility({ visibilityProperty: true }) || control.matches('.z-unseen')) continue
    const labels = (control as HTMLInputElement).labels
    const name = nameOf(control) || [...(labels ?? [])].map((label) => label.innerText).join(' ')
    if (!name) found.push(`no name: ${control.outerHTML.slice(0, 80)}`)
    // A link in a sentence is as tall as its line.
    if (control.matches('label a, p a')) continue
    const { x, y, width, height } = (control.closest('.z-input, label') ?? control).getBoundingClientRect()
    const [middle, centre] = [x + width / 2, y + height / 2]
    const end = isOver && !foot.contains(control) ? foot.getBoundingClientRect().top : innerHeight
    if (centre < 22 || centre > Math.min(end, innerHeight) - 22) continue
    const reaches = (dx: number, dy: number) =>
      control.contains(document.elementFromPoint(middle + dx, centre + dy))
    const wide = width >= FINGER || (reaches(-21, 0) && reaches(21, 0))
    const tall = height >= FINGER || (reaches(0, -21) && reaches(0, 21))
    if (!wide || !tall) found.push(`${Math.round(width)} by ${Math.round(height)} px: “${name}”`)
  }

  const texts = document.createTreeWalker(surface, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode.textContent?.trim()
    const element = texts.currentNode.parentElement
    if (!text || !element?.checkVisibility({ visibilityProperty: true })) continue
    if (element.closest('[aria-hidden=true], .z-unseen, .z-chips--scroll, .z-table')) continue
    const range = document.createRange()
    range.selectNodeContents(texts.currentNode)
    const { left, right } = range.getBoundingClientRect()
    if (left < -2 || right > innerWidth + 2) found.push(`out of sight: “${text}”`)
  }
  return found
}
