export type DetectCodes = (video: HTMLVideoElement) => Promise<readonly string[]>

interface PlatformDetector {
  detect: (source: HTMLVideoElement) => Promise<readonly { rawValue: string }[]>
}
type PlatformDetectorClass = new (options: { formats: string[] }) => PlatformDetector

/** Browsers that read codes themselves do it best; for the others a reader is loaded with the first picture. */
export function createDetector(): DetectCodes {
  const platform = platformDetector()
  const own = ownDetector()
  let broken = !platform
  return async (video) => {
    if (platform && !broken) {
      try {
        return (await platform.detect(video)).map(({ rawValue }) => rawValue)
      } catch {
        // Some offer a detector whose service is missing; it refuses every picture that is there.
        broken = video.videoWidth > 0
        return []
      }
    }
    return own(video)
  }
}

function platformDetector(): PlatformDetector | undefined {
  const { BarcodeDetector } = globalThis as { BarcodeDetector?: PlatformDetectorClass }
  try {
    return BarcodeDetector && new BarcodeDetector({ formats: ['qr_code'] })
  } catch {
    return undefined
  }
}

const WIDEST = 960

function ownDetector(): DetectCodes {
  let canvas: HTMLCanvasElement | undefined
  return async (video) => {
    canvas ??= document.createElement('canvas')
    const pen = canvas.getContext('2d', { willReadFrequently: true })
    const { videoWidth, videoHeight } = video
    if (!pen || videoWidth === 0) return []
    const width = Math.min(videoWidth, WIDEST)
    const height = Math.round((videoHeight * width) / videoWidth)
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
    const { default: decodeQR } = await import('qr/decode.js')
    pen.drawImage(video, 0, 0, width, height)
    const { data } = pen.getImageData(0, 0, width, height)
    // It throws where there is no code.
    return [decodeQR({ width, height, data }, { format: 'RGBA' })]
  }
}
