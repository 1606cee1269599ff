import { type CanvasType, encodeCanvas } from '#lib/encodeCanvas.ts'

import { type PreparedMedia, staysOut } from './PreparedMedia.ts'
import { t } from './texts.ts'
import { withoutMetadata } from './withoutMetadata.ts'

const MOST_PIXELS = 50_000_000
const QUALITY = 0.9
const ENDINGS: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
} satisfies Record<CanvasType, string>

/**
 * Without the place and device that the file names: drawn anew, or with its metadata cut out, whichever is smaller.
 * Throws with the code `STAYS_OUT` when neither is possible.
 */
export async function cleanImage(file: File): Promise<PreparedMedia> {
  const { type } = file
  const cut = await withMetadataCut(file)
  // Drawn anew, an animation would stand still.
  if (type === 'image/gif') {
    if (!cut) throw staysOut()
    return cut
  }
  try {
    const wanted = type in ENDINGS ? (type as CanvasType) : 'image/webp'
    const drawn = await redraw(file, wanted)
    const mime = drawn.type
    // In another type it may have lost its transparency.
    if (cut && (cut.file.size <= drawn.size || mime !== wanted)) return cut
    return { file: new File([drawn], `picture.${ENDINGS[mime]}`, { type: mime }), mime, compressed: true }
  } catch (error) {
    if (!cut) throw staysOut(error)
    return { ...cut, kept: t('pictureKept') }
  }
}

async function withMetadataCut(file: File): Promise<PreparedMedia | undefined> {
  const { name, type } = file
  const bytes = withoutMetadata(new Uint8Array(await file.arrayBuffer()), type)
  return bytes && { file: new File([bytes], name, { type }), mime: type, compressed: false }
}

async function redraw(file: File, type: CanvasType): Promise<Blob> {
  const bitmap = await createImageBitmap(file, { imageOrientation: 'from-image' })
  try {
    const { width, height } = bitmap
    if (width < 1 || height < 1 || width * height > MOST_PIXELS) throw new RangeError('No size to draw')
    const canvas = document.createElement('canvas')
    Object.assign(canvas, { width, height })
    const surface = canvas.getContext('2d')
    if (!surface) throw new Error('No surface to draw on')
    surface.drawImage(bitmap, 0, 0)
    return await encodeCanvas(canvas, type, QUALITY)
  } finally {
    bitmap.close()
  }
}
