/*
 * Turns a picked image file into a data URL of a scaled-down copy and the colours found in it.
 * Type and size are checked before anything is decoded. One bitmap is then drawn twice: at the
 * size to keep, and squeezed into a small square for counting colours. The refusals thrown here
 * are `UserError`s with a translated sentence.
 */
import { dominantColours } from '#app/settings/core/dominantColours.ts'
import type { ThemeColours } from '#app/settings/core/paletteFromColours.ts'
import { encodeCanvas } from '#lib/encodeCanvas.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { UserError } from '#lib/UserError.ts'

import { sceneT } from './texts.ts'

const SKIN_IMAGE_MAX_BYTES = 30 * 1024 * 1024
const SKIN_IMAGE_MAX_SIDE = 1600
const QUALITY = 0.82
/** Small enough to count every pixel, large enough to find the picture's colours. */
const SAMPLE_SIDE = 48

/** Makes a picked file small enough to keep, and finds two colours that suit it. Its refusals are for people to read. */
export async function prepareSkinImage(file: File): Promise<{ dataUrl: string; colors: ThemeColours }> {
  // SVG also begins with `image/`, so it needs its own condition. A file whose type the browser
  // doesn't know has an empty one and is refused too.
  if (!file.type.startsWith('image/') || file.type === 'image/svg+xml')
    throw new UserError(sceneT('picture.kind'))
  if (file.size > SKIN_IMAGE_MAX_BYTES) throw new UserError(sceneT('picture.tooLarge'))
  // `file.type` is a label, not a look at the bytes: a damaged or mislabelled file shows itself
  // only here.
  const bitmap = await createImageBitmap(file).catch(() => {
    throw new UserError(sceneT('picture.unreadable'))
  })
  try {
    const { width, height } = fittedSize(bitmap.width, bitmap.height)
    const picture = draw(bitmap, width, height)
    // The square ignores the picture's proportions, which counting colours doesn't need.
    const sample = draw(bitmap, SAMPLE_SIDE, SAMPLE_SIDE)
    return {
      dataUrl: await dataUrlOf(picture.canvas),
      colors: dominantColours(sample.getImageData(0, 0, SAMPLE_SIDE, SAMPLE_SIDE).data),
    }
  } finally {
    // Frees the decoded pixels at once, also when drawing or encoding throws.
    bitmap.close()
  }
}

export function fittedSize(width: number, height: number): { width: number; height: number } {
  // Never above 1, so a small picture isn't enlarged. 4000 × 3000 gives 1600 / 4000 = 0.4 and
  // becomes 1600 × 1200.
  const factor = Math.min(1, SKIN_IMAGE_MAX_SIDE / Math.max(width, height))
  // A very flat picture would round to nothing: 50000 × 4 has the factor 0.032, and 4 × 0.032 =
  // 0.128 rounds to 0. A canvas needs at least one pixel.
  const fit = (side: number) => Math.max(1, Math.round(side * factor))
  return { width: fit(width), height: fit(height) }
}

function draw(bitmap: ImageBitmap, width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const context = canvas.getContext('2d')
  if (!context) throw new UserError(sceneT('picture.noCanvas'))
  context.drawImage(bitmap, 0, 0, width, height)
  return context
}

async function dataUrlOf(canvas: HTMLCanvasElement): Promise<string> {
  const file = await encodeCanvas(canvas, 'image/webp', QUALITY)
  // The type is taken from the result, as browsers that can't encode WebP from a canvas give PNG
  // instead.
  return `data:${file.type};base64,${bytesToBase64(new Uint8Array(await file.arrayBuffer()))}`
}
