import { type PreparedMedia, staysOut } from './PreparedMedia.ts'
import { t } from './texts.ts'
import { withoutMetadata } from './withoutMetadata.ts'

const MOST_PIXELS = 50_000_000
const QUALITY = 0.9
const ENDINGS = { 'image/png': 'png', 'image/jpeg': 'jpg', 'image/webp': 'webp' } as const
type Drawn = keyof typeof ENDINGS

/**
 * Draws a picture anew, upright and without the place and device that its file names. One that can't be drawn keeps its
 * pixels and loses its metadata. Throws with the code `STAYS_OUT` when neither is possible.
 */
export async function cleanImage(file: File): Promise<PreparedMedia> {
  // Drawn anew, an animation would stand still.
  if (file.type === 'image/gif') return stripped(file)
  try {
    const mime: Drawn = file.type in ENDINGS ? (file.type as Drawn) : 'image/webp'
    const drawn = await redraw(file, mime)
    return { file: new File([drawn], `picture.${ENDINGS[mime]}`, { type: mime }), mime, compressed: true }
  } catch (error) {
    return { ...(await stripped(file, error)), kept: t('pictureKept') }
  }
}

async function stripped(file: File, cause?: unknown): Promise<PreparedMedia> {
  const { name, type } = file
  const bytes = withoutMetadata(new Uint8Array(await file.arrayBuffer()), type)
  if (!bytes) throw staysOut(cause)
  return { file: new File([bytes], name, { type }), mime: type, compressed: false }
}

async function redraw(file: File, type: Drawn): Promise<Blob> {
  const bitmap = await createImageBitmap(file, { imageOrientation: 'from-image' })
  try {
    const { width, height } = bitmap
    if (width < 1 || height < 1 || width * height > MOST_PIXELS) throw new RangeError('No size to draw')
    const canvas = document.createElement('canvas')
    Object.assign(canvas, { width, height })
    const surface = canvas.getContext('2d')
    if (!surface) throw new Error('No surface to draw on')
    surface.drawImage(bitmap, 0, 0)
    const drawn = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, QUALITY))
    // A browser that can't write a type writes PNG.
    if (!drawn?.size || drawn.type !== type) throw new Error(`No ${type} came out`)
    return drawn
  } finally {
    bitmap.close()
  }
}
