// Some iOS versions have known holes through which a page's memory and storage can be read. There the wallet warns, and
// keeps no password for the next visit.

export interface SystemVersion {
  major: number
  minor: number
  patch: number
}

export type IosExposure =
  | { exposed: false }
  | { exposed: true; version: SystemVersion; label: string; kit: 'darksword' | 'older' }

export interface Device {
  userAgent: string
  maxTouchPoints: number
  /** The browser knows a style feature that came with system 26. */
  anchorNames: boolean
}

export function iosExposure(device: Device | undefined = thisDevice()): IosExposure {
  const version = device && appleTouchVersion(device)
  if (!version || device.anchorNames || isAtLeast(version, 18, 7, 3)) return { exposed: false }
  const { major, minor, patch } = version
  return {
    exposed: true,
    version,
    label: patch === 0 ? `${major}.${minor}` : `${major}.${minor}.${patch}`,
    kit: isAtLeast(version, 18, 4, 0) ? 'darksword' : 'older',
  }
}

export const isIosExposed = (): boolean => iosExposure().exposed

function thisDevice(): Device | undefined {
  try {
    const { userAgent, maxTouchPoints } = navigator
    return { userAgent, maxTouchPoints, anchorNames: CSS.supports('anchor-name: --a') }
  } catch {
    return undefined
  }
}

/** Nothing on other devices. An iPad that asks for desktop pages says it is a Macintosh, but has a touch screen. */
function appleTouchVersion({ userAgent, maxTouchPoints }: Device): SystemVersion | undefined {
  const posing = /\bMacintosh\b/.test(userAgent) && maxTouchPoints > 1
  if (!posing && !/\b(iPhone|iPod|iPad)\b/.test(userAgent)) return undefined
  const browser = /\bVersion\/(\d+)\.(\d+)(?:\.(\d+))?/.exec(userAgent)
  const found = posing ? browser : (/\bOS (\d+)_(\d+)(?:_(\d+))?/.exec(userAgent) ?? browser)
  if (!found) return undefined
  const [, major, minor, patch = '0'] = found
  return { major: Number(major), minor: Number(minor), patch: Number(patch) }
}

function isAtLeast(version: SystemVersion, major: number, minor: number, patch: number): boolean {
  return (version.major - major || version.minor - minor || version.patch - patch) >= 0
}
