/*
 * Gives a panel the state of the Android service that watches orders in the background, and the
 * controls to turn it on or off. Turning it on goes through biometrics, the start itself and a
 * wait until the service reports that it runs. `useRun` wraps both directions, so an error that is
 * thrown on the way ends up in `problem`. While the service runs, its text follows the number of
 * orders.
 */
import { useEffect, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import {
  backgroundServiceStatus,
  isIgnoringBatteryOptimizations,
  onBackgroundStopped,
  requestIgnoreBatteryOptimizations,
  startBackgroundService,
  stopBackgroundService,
  updateBackgroundText,
  watchingOrdersText,
} from '#app/session/platform/backgroundService.ts'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'
import { ordersKeys } from '#config/storageKeys/orders.ts'
import { asRecord } from '#lib/asValue.ts'
import { readLocalFlag, writeLocalFlag } from '#lib/localFlag.ts'
import { pause } from '#lib/pause.ts'

import { confirmWithBiometrics } from './confirmWithBiometrics.ts'
import { ordersT as t } from './texts.ts'

/**
 * Reasons that share a text point to the same key; one that isn't listed falls back to the default
 * text.
 */
const STOP_TEXTS = new Map<unknown, 'user' | 'window' | 'timeout' | 'taskRemoved' | 'resume'>([
  ['user', 'user'],
  ['window', 'window'],
  ['timeout', 'timeout'],
  ['task-removed', 'taskRemoved'],
  ['webview-gone', 'resume'],
  ['system', 'resume'],
])
/**
 * 15 looks with 200 ms before each give the service about 3 seconds to come up.
 */
const START_LOOKS = 15
const START_LOOK_MS = 200

/**
 * An answer without fields, as from `statusOf(null)`, reads as stopped and not muted: only an
 * explicit false counts as notifications being off.
 */
function statusOf(answer: unknown) {
  const { running, stopAt, notificationsEnabled } = asRecord(answer)
  return {
    running: running === true,
    /** 0: when the person stops it. */
    stopAtMs: typeof stopAt === 'number' ? stopAt : 0,
    isMuted: notificationsEnabled === false,
  }
}

/** Android starts the service a moment after it has answered. */
async function startAndWait(text: string, stopAfterMs: number) {
  let status = statusOf(await startBackgroundService(text, { stopAfterMs }))
  // Ends at the first look that finds it running. After the last one the status is returned as it
  // is, and `start` reports the failure.
  for (let look = 0; look < START_LOOKS && !status.running; look++) {
    await pause(START_LOOK_MS)
    status = statusOf(await backgroundServiceStatus())
  }
  return status
}

export function useBackgroundWatcher(orderCount: number) {
  const [status, setStatus] = useState(() => statusOf(null))
  // Taken as exempt until the first reading arrives, so that nobody is nudged on a guess.
  const [isExempt, setExempt] = useState(true)
  const [isNudging, setNudging] = useState(false)
  const [problem, setProblem] = useState<string>()
  const { busy, run } = useRun({
    onStart: () => setProblem(undefined),
    onError: (error) => setProblem(humanizeError(error, t('bg.startFailed'))),
  })

  useEffect(() => {
    const readExemption = () => void isIgnoringBatteryOptimizations().then(setExempt)
    void backgroundServiceStatus().then((answer) => setStatus(statusOf(answer)))
    readExemption()
    // The exemption can change while the app is hidden, so it is read again when visibility
    // changes.
    document.addEventListener('visibilitychange', readExemption)
    const unfollow = onBackgroundStopped((reason) => {
      setStatus(statusOf(null))
      toast(t(`bg.stop.${STOP_TEXTS.get(reason) ?? 'default'}`), reason === 'user' ? 'info' : 'alert', 4000)
    })
    return () => {
      unfollow()
      document.removeEventListener('visibilitychange', readExemption)
    }
  }, [])
  useEffect(() => {
    if (status.running) void updateBackgroundText(watchingOrdersText(orderCount))
  }, [status.running, orderCount])

  const start = async (stopAfterMs: number) => {
    // A cancelled prompt isn't an error: the service stays as it was and no problem is shown.
    if (!(await confirmWithBiometrics(t('bg.bioPrompt')))) return
    const started = await startAndWait(watchingOrdersText(orderCount), stopAfterMs)
    setStatus(started)
    if (!started.running) return setProblem(t('bg.startFailed'))
    if (started.isMuted) toast(t('bg.notifOff'), 'alert', 4500)
    setNudging(!isExempt && !readLocalFlag(ordersKeys.batteryNudged))
  }
  const stop = async () => {
    await stopBackgroundService()
    setStatus(statusOf(null))
  }
  const answerNudge = (allow: boolean) => {
    // Written for a yes and a no alike, so the nudge doesn't return after either answer.
    writeLocalFlag(ordersKeys.batteryNudged, true)
    setNudging(false)
    if (allow) void requestIgnoreBatteryOptimizations().then(setExempt)
  }
  const turn = (on: boolean, stopAfterMs: number) => void run(on ? () => start(stopAfterMs) : stop)
  return { ...status, isExempt, isNudging, problem, busy, turn, answerNudge }
}
