import { extensionRuntime } from '#app/session/platform/extensionRuntime.ts'
import { inNativeShell } from '#app/session/platform/nativeShell.ts'
import { installs } from '#config/deployment/installs.ts'

import { useInstallT } from './texts.ts'

/** The way to the Android app. Nothing inside that app, in the extension, and on Apple's phones. */
export function StoreBadge() {
  const t = useInstallT()
  const address = installs.android
  if (!address || inNativeShell() || extensionRuntime() || /iphone|ipad|ipod/i.test(navigator.userAgent))
    return null
  return (
    <a className="z-store" href={address} target="_blank" rel="noopener noreferrer">
      <svg viewBox="0 0 24 24" width="24" height="24" aria-hidden="true">
        <path fill="#00c3ff" d="M4 2.6v18.8l9.4-9.4z" />
        <path fill="#00e676" d="m4 2.6 9.4 9.4 3-3z" />
        <path fill="#ffce00" d="m16.4 9-3 3 3 3 4.2-2.3c.6-.4.6-1 0-1.4z" />
        <path fill="#ff3a44" d="m4 21.4 9.4-9.4 3 3z" />
      </svg>
      <span>
        <small>{t('play.getItOn')}</small>
        Google Play
      </span>
    </a>
  )
}
