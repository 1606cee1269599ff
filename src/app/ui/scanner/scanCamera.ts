import type { DetectCodes } from './detectCodes.ts'

/**
 * Looks at every picture until `found` takes a text. Returns the function that stops the camera. `refused`: there is
 * none to be had.
 */
export function scanCamera(
  video: HTMLVideoElement,
  detect: DetectCodes,
  on: { found: (text: string) => boolean; refused: () => void },
): () => void {
  let frame = 0
  let stream: MediaStream | undefined
  let open = true

  const look = async () => {
    const texts = await detect(video).catch(() => [])
    if (open && !texts.some(on.found)) frame = requestAnimationFrame(() => void look())
  }
  const start = async () => {
    stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } })
    // Closed while the browser was still asking.
    if (!open) return release(stream)
    video.srcObject = stream
    await video.play()
    if (open) frame = requestAnimationFrame(() => void look())
  }
  const stop = () => {
    open = false
    cancelAnimationFrame(frame)
    if (stream) release(stream)
  }
  start().catch(() => {
    if (open) on.refused()
    stop()
  })
  return stop
}

function release(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}
