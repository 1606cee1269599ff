import { useCallback, useEffect, useState } from 'react'

import type { Fetch } from '#lib/http/serviceFetch.ts'

import { type Update, type UpdatePlatform, checkForUpdate, isUpdateCheckSupported } from './checkForUpdate.ts'

export interface UpdateCheck {
  readonly supported: boolean
  readonly off: boolean
  readonly update: Update | null
  readonly dismissed: boolean
  readonly checking: boolean
  readonly checkNow: () => Promise<void>
  /** Until a newer version is published. */
  readonly dismiss: () => void
  readonly setOff: (off: boolean) => void
}

const OFF_NAME = 'kovra.update.off'
const DISMISSED_NAME = 'kovra.update.dismissed'
const ignore = () => undefined

export function useUpdateCheck(platform: UpdatePlatform, fetchFn?: Fetch): UpdateCheck {
  const { storage } = platform
  const supported = isUpdateCheckSupported(platform)
  const [off, setIsOff] = useState(false)
  const [found, setFound] = useState<Update>()
  const [dismissedVersion, setDismissedVersion] = useState<string | null>()
  const [checking, setChecking] = useState(false)

  const check = useCallback(
    async (force: boolean) => {
      setChecking(true)
      setFound(await checkForUpdate(platform, { force, fetchFn }))
      setChecking(false)
    },
    [platform, fetchFn],
  )

  useEffect(() => {
    if (!supported) return undefined
    let isShown = true
    const start = async () => {
      const [flag, version] = await Promise.all(
        [OFF_NAME, DISMISSED_NAME].map((name) => storage.get(name).catch(ignore)),
      )
      if (!isShown) return
      setIsOff(flag === '1')
      setDismissedVersion(version)
      if (flag !== '1') await check(false)
    }
    void start()
    return () => void (isShown = false)
  }, [supported, storage, check])

  const update = off ? null : (found ?? null)
  return {
    supported,
    off,
    update,
    dismissed: update !== null && update.version === dismissedVersion,
    checking,
    checkNow: () => check(true),
    dismiss: () => {
      if (!update) return
      setDismissedVersion(update.version)
      storage.set(DISMISSED_NAME, update.version).catch(ignore)
    },
    setOff: (isOff) => {
      setIsOff(isOff)
      ;(isOff ? storage.set(OFF_NAME, '1') : storage.del(OFF_NAME)).catch(ignore)
      if (!isOff) void check(true)
    },
  }
}
