/** What a canvas can be asked for. Safari reads WebP, but doesn't write it. */
export type CanvasType = 'image/png' | 'image/jpeg' | 'image/webp'

/** The canvas as a file of this type, or as a JPEG where the browser doesn't write it: the result's own `type` says which. */
export async function encodeCanvas(
  canvas: HTMLCanvasElement,
  type: CanvasType,
  quality: number,
): Promise<Blob> {
  const write = (as: CanvasType) => new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, as, quality))
  let file = await write(type)
  // An unknown type comes back as PNG, in which a photo is many times as large.
  if (file && file.type !== type) file = await write('image/jpeg')
  if (!file?.size) throw new Error('The canvas gave no picture.')
  return file
}
