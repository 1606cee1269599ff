import { useState } from 'react'

import { useKovra } from '#passwords/screens/KovraContext.ts'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'
import { pinFault } from '#passwords/session/access/pinFault.ts'
import type { UnlockMethod } from '#passwords/session/KovraState.ts'
import { localizeKovraText } from '#passwords/session/localizeKovraText.ts'

import { useAccessT } from './texts.ts'
import { useUntilLock } from './useUntilLock.ts'

export type UnlockChoice = ReturnType<typeof useUnlockChoice>

/** How this device is to unlock every day, and the PIN if that needs one. `only` leaves no choice. */
export function useUnlockChoice(only?: UnlockMethod) {
  const { state, platform } = useKovra()
  const t = useAccessT()
  const [method, setMethod] = useState<UnlockMethod>(only ?? (state.passkeysSupported ? 'passkey' : 'device'))
  const [pins, setPins] = useUntilLock({ pin: '', again: '' })
  const asksPin = method === 'device' && platform.deviceKey.needsPin
  const check = () => {
    const broken = pinFault(pins.pin)
    if (broken) return kovraErrorText(broken)
    return pins.pin === pins.again ? undefined : t('pin.differ')
  }
  return {
    method,
    setMethod,
    pins,
    setPins,
    asksPin,
    request: { unlock: method, pin: asksPin ? pins.pin : undefined },
    fault: asksPin ? check() : undefined,
  }
}

/** What keeps the device key, for "kept by …", where no English word but a name begins with a capital. */
export const useProtection = () => ({
  protection: localizeKovraText(useKovra().platform.deviceKey.protection).replace(/^Your /, 'your '),
})
