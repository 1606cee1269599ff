/// <reference lib="dom" />
import type { Locator, Page } from 'playwright-core'

/** Secrets are drawn, never page text. This keeps what is drawn from now on, so that a journey can read it as a person would. */
export async function watchDrawnText(page: Page): Promise<void> {
  await page.evaluate(() => {
    const pen = CanvasRenderingContext2D.prototype
    // oxlint-disable-next-line typescript/unbound-method -- it is called with its drawing below
    const draw = pen.fillText
    pen.fillText = function (text, ...place) {
      this.canvas.dataset['drawn'] = text
      draw.call(this, text, ...place)
    }
  })
}

export function drawnTexts(place: Locator): Promise<string[]> {
  return place.locator('canvas').evaluateAll((drawn) => drawn.map((canvas) => canvas.dataset['drawn'] ?? ''))
}
