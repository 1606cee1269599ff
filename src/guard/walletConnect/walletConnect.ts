// Downloaded on first use. It runs in one tab at a time: two would each show the same request, and each pay it.

import { onWipe } from '#app/session/sessionHooks.ts'
import { WALLETCONNECT_PROJECT_ID } from '#config/deployment/connections.ts'
import { guardKeys } from '#config/storageKeys/guard.ts'
import { readLocalFlag } from '#lib/localFlag.ts'
import { pause } from '#lib/pause.ts'
import { UserError } from '#lib/UserError.ts'
import { isLockHeld, takeOverLock, withLock } from '#lib/withLock.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import type { RunningKit } from './runKit.ts'
import { t } from './texts.ts'
import { clearError, useWalletConnect } from './useWalletConnect.ts'

const KIT_LOCK = 'zelvar-walletconnect'
/** The kit itself keeps trying a silent relay for a minute. */
const RELAY_MS = 20_000
/** Before the kit of a tab that went, or that didn't start, is replaced. */
const RESUME_MS = 10_000
/** Less than a wipe waits for its hooks. */
const FAREWELL_MS = 1_800

const { setState } = useWalletConnect

interface Run {
  readonly kit: Promise<RunningKit>
  /** From then on the kit stores nothing. */
  readonly mute: () => void
  readonly isMuted: () => boolean
  readonly stop: () => void
}

let run: Run | undefined

/** Starts the kit unless it runs. Never throws. */
export async function init(): Promise<void> {
  if (!WALLETCONNECT_PROJECT_ID) return setState({ status: 'stopped', error: t('wc.err.unavailable') })
  await (run ??= start()).kit.catch(() => undefined)
}

let isListening = false

/** While an account is open its sites are heard: by the tab that was opened last, and when that one goes, by another. */
export function listenForSites(): () => void {
  isListening = true
  void init()
  return () => void (isListening = false)
}

async function resumeListening(): Promise<void> {
  await pause(RESUME_MS)
  // Until no tab has the kit.
  await withLock(KIT_LOCK, async () => undefined)
  if (isListening && !run && hasSessions()) await init()
}

/** Takes a "wc:" link; the site's proposal then arrives by itself. A failure is left in `error`. */
export async function pair(uri: string): Promise<void> {
  if (!run) throw new UserError('WalletConnect not ready')
  clearError()
  if (!(await succeeds(run.kit.then((kit) => kit.pair(uri.trim()))))) setState({ error: t('wc.err.pairing') })
}

/** When the site can't be told, nothing changes and `error` says so. */
export async function disconnect(topic: string): Promise<void> {
  if (!run && !hasSessions()) return
  clearError()
  const { kit } = (run ??= start())
  if (!(await succeeds(kit.then((one) => one.disconnect(topic))))) setState({ error: t('wc.err.disconnect') })
}

/** For a wipe. The sessions' keys go with the wallet anyway; this tells the sites, as far as the relay answers in time. */
export async function endAllSessions(): Promise<void> {
  // A tab that has the kit hears of the wipe too.
  if (!run && hasSessions() && !(await isLockHeld(KIT_LOCK))) run ??= start()
  if (!run) return
  const { kit, mute, stop, isMuted } = run
  if (isMuted()) return
  mute()
  await withTimeout(
    kit.then((one) => one.disconnectAll()),
    FAREWELL_MS,
  )
  stop()
  setState({ status: 'starting', error: null })
}

const hasSessions = () => readLocalFlag(guardKeys.hasWcSessions)

const succeeds = (work: Promise<unknown>) =>
  withTimeout(
    work.then(() => true),
    RELAY_MS,
    false,
  )

function start(): Run {
  let mayWrite = true
  const mute = () => void (mayWrite = false)
  const stop = (error: string | null = null) => {
    if (run !== mine) return
    run = undefined
    mute()
    releaseLock()
    mine.kit.then(
      (kit) => kit.stop(),
      () => undefined,
    )
    setState({ status: 'stopped', sessions: [], error })
    if (isListening) void resumeListening()
  }
  const releaseLock = takeOverLock(KIT_LOCK, () => stop(t('wc.err.otherTab')))
  const kit = import('./runKit.ts').then((file) => file.runKit(() => mayWrite))
  const mine: Run = { kit, mute, stop, isMuted: () => !mayWrite }
  kit.then(
    () => run === mine && setState({ status: 'ready' }),
    () => stop(t('wc.err.start')),
  )
  onWipe(endAllSessions)
  setState({ status: 'starting', error: null })
  return mine
}
