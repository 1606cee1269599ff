import { type PreparedMedia, staysOut } from './PreparedMedia.ts'
import { t } from './texts.ts'
import { withoutMetadata } from './withoutMetadata.ts'

const MOST_PIXELS = 50_000_000
const QUALITY = 0.9
const ENDINGS = { 'image/png': 'png', 'image/jpeg': 'jpg', 'image/webp': 'webp' } as const
type Drawn = keyof typeof ENDINGS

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
    const mime: Drawn = type in ENDINGS ? (type as Drawn) : 'image/webp'
    const drawn = await redraw(file, mime)
    if (cut && cut.file.size <= drawn.size) return cut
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
