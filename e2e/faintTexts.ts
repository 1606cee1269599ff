/// <reference lib="dom" />
import type { Page } from 'playwright-core'

interface Word {
  text: string
  /** Red, green and blue, 0 to 255. */
  colour: number[]
  least: number
  box: { x: number; y: number; width: number; height: number }
}

/** Texts below 4.5 to 1 against what really lies behind them, large ones 3 to 1. Switched-off controls and logos don't count. */
export async function faintTexts(page: Page): Promise<string[]> {
  // Playwright's own screenshot spends most of its time on compression.
  const devtools = await page.context().newCDPSession(page)
  for (;;) {
    const words = await page.evaluate(wordsInSight)
    await page.evaluate(drawWords, false)
    const { data: picture } = await devtools.send('Page.captureScreenshot', { optimizeForSpeed: true })
    await page.evaluate(drawWords, true)
    // What moved meanwhile was measured in the wrong place.
    const still = JSON.stringify(words) === JSON.stringify(await page.evaluate(wordsInSight))
    if (!still) continue
    await devtools.detach()
    return page.evaluate(tooFaint, { words, picture })
  }
}

/** Their shadows stay. */
function drawWords(drawn: boolean): void {
  const unseen = new CSSStyleSheet()
  unseen.replaceSync('* { color: transparent !important; transition: none !important }')
  document.adoptedStyleSheets = drawn ? [] : [unseen]
}

function wordsInSight(): Word[] {
  const pen = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })
  if (!pen) throw new Error('The browser has no canvas.')
  const channelsOf = (colour: string) => {
    pen.fillStyle = colour
    pen.fillRect(0, 0, 1, 1)
    return Array.from(pen.getImageData(0, 0, 1, 1).data).slice(0, 3)
  }
  /** Whether a line at this height lies under the foot of something that clips it. */
  const isCutOff = (element: Element | null, y: number): boolean =>
    element !== null &&
    ((getComputedStyle(element).overflowY === 'clip' && y > element.getBoundingClientRect().bottom) ||
      isCutOff(element.parentElement, y))
  const found: Word[] = []
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode.textContent?.trim()
    const element = texts.currentNode.parentElement
    if (!text || !element?.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue
    if (element.closest('[aria-hidden=true], :disabled, [aria-disabled=true], .z-unseen')) continue
    const { color, fontSize, fontWeight } = getComputedStyle(element)
    const size = Number.parseFloat(fontSize)
    const large = size >= 24 || (size >= 18.66 && Number(fontWeight) >= 700)
    const range = document.createRange()
    range.selectNodeContents(texts.currentNode)
    for (const { x, y, width, height } of range.getClientRects()) {
      const middle = document.elementFromPoint(x + width / 2, y + height / 2)
      // Nothing in the way, unless it is blind to the pointer.
      if (!middle || !(middle.contains(element) || element.contains(middle))) continue
      if (isCutOff(element, y)) continue
      found.push({ text, colour: channelsOf(color), least: large ? 3 : 4.5, box: { x, y, width, height } })
    }
  }
  return found
}

async function tooFaint({ words, picture }: { words: Word[]; picture: string }): Promise<string[]> {
  const letters = atob(picture)
  const bytes = new Uint8Array(letters.length)
  for (let at = 0; at < bytes.length; at++) bytes[at] = letters.charCodeAt(at)
  const bitmap = await createImageBitmap(new Blob([bytes], { type: 'image/png' }))
  const pen = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d', { willReadFrequently: true })
  if (!pen) throw new Error('The browser has no canvas.')
  pen.drawImage(bitmap, 0, 0)
  const luminance = (red: number, green: number, blue: number) => {
    const [r = 0, g = 0, b = 0] = [red, green, blue].map((channel) =>
      channel <= 10 ? channel / 255 / 12.92 : ((channel / 255 + 0.055) / 1.055) ** 2.4,
    )
    return 0.2126 * r + 0.7152 * g + 0.0722 * b
  }
  return words.flatMap(({ text, colour: [r = 0, g = 0, b = 0], least, box }) => {
    const own = luminance(r, g, b)
    const { data } = pen.getImageData(box.x, box.y, Math.max(1, box.width), Math.max(1, box.height))
    const ratios: number[] = []
    for (let at = 0; at < data.length; at += 4) {
      const ground = luminance(data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0)
      ratios.push((Math.max(own, ground) + 0.05) / (Math.min(own, ground) + 0.05))
    }
    // A star or a thin line behind one letter hides no word.
    const ratio = ratios.sort((x, y) => x - y)[Math.floor(ratios.length / 20)] ?? 21
    return ratio < least ? [`“${text}” ${ratio.toFixed(2)}`] : []
  })
}
