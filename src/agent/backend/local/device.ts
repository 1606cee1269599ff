/**
 * Reads the device's abilities from navigator; where deviceMemory isn't reported it counts as
 * infinite, so only iOS is then low on memory.
 */
export function isIosDevice(): boolean {
  const { userAgent, maxTouchPoints } = navigator
  // An iPad calls itself a Macintosh.
  return /iPad|iPhone|iPod/.test(userAgent) || (userAgent.includes('Macintosh') && maxTouchPoints > 1)
}

export function isLowMemoryDevice(): boolean {
  const { deviceMemory = Infinity } = navigator as { deviceMemory?: number }
  return isIosDevice() || deviceMemory <= 4
}

export const hasWebGpu = (): boolean => 'gpu' in navigator
