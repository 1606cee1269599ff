/// <reference lib="dom" />
import type { Locator, Page } from 'playwright-core'

/** Secrets are drawn, never page text. This keeps what is drawn from now on, so that a journey can read it as a person would. */
export async function watchDrawnText(page: Page): Promise<void> {
  await page.evaluate(() => {
    const pen = CanvasRenderingContext2D.prototype
    pen.fillText = new Proxy(pen.fillText, {
      apply(fillText, drawing: CanvasRenderingContext2D, place: Parameters<typeof fillText>) {
        drawing.canvas.dataset['drawn'] = place[0]
        fillText.apply(drawing, place)
      },
    })
  })
}

export function drawnTexts(place: Locator): Promise<string[]> {
  return place.locator('canvas').evaluateAll((drawn) => drawn.map((canvas) => canvas.dataset['drawn'] ?? ''))
}
