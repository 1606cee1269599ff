// While the page is in the background, the Android app can keep it at work: it watches orders and looks for mail.

import { isRecord } from '#lib/isRecord.ts'

import { refreshWidget } from './homeWidget.ts'
import { askPlugin, callPlugin, isAndroidApp, onPluginEvent } from './nativeShell.ts'

const PLUGIN = 'ZelvarBackground'

type Tick = (event: unknown) => unknown
type Stopped = (reason: unknown) => void

const ticks = new Set<Tick>()
const stops = new Set<Stopped>()
let running = false
let ticking = false
let unfollow: (() => void) | undefined

/** The wallet then stays open though nobody touches it. */
export const isBackgroundServiceRunning = (): boolean => running

/** `work` runs about every 15 seconds while the service does, never twice at once. Returns the way to end that. */
export function onBackgroundTick(work: Tick): () => void {
  ticks.add(work)
  return () => void ticks.delete(work)
}

/** Android ended the service, or the person did. */
export function onBackgroundStopped(hear: Stopped): () => void {
  follow()
  stops.add(hear)
  return () => void stops.delete(hear)
}

export interface BackgroundOptions {
  title?: string
  intervalMs?: number
  /** 0: not by itself. */
  stopAfterMs?: number
}

/** `text` stands in the notification that Android asks for. Nothing outside the Android app. */
export async function startBackgroundService(
  text: string,
  { title = 'ZELVAR', intervalMs = 15_000, stopAfterMs = 0 }: BackgroundOptions = {},
): Promise<unknown> {
  if (!isAndroidApp()) return null
  follow()
  return noted(await callPlugin(PLUGIN, 'start', { title, text, intervalMs, stopAfterMs }))
}

export async function stopBackgroundService(): Promise<void> {
  running = false
  if (isAndroidApp()) await callPlugin(PLUGIN, 'stop')
}

export async function updateBackgroundText(text: string): Promise<void> {
  if (text !== '') await askPlugin(PLUGIN, 'update', { text })
}

/** Nothing when it can't be told. */
export async function backgroundServiceStatus(): Promise<unknown> {
  const status = await askPlugin(PLUGIN, 'status')
  return status === undefined ? null : noted(status)
}

/** Phones that save battery end the service early. */
export const isIgnoringBatteryOptimizations = (): Promise<boolean> =>
  ignores('isIgnoringBatteryOptimizations')
export const requestIgnoreBatteryOptimizations = (): Promise<boolean> =>
  ignores('requestIgnoreBatteryOptimizations')

export function watchingOrdersText(count: number): string {
  if (count <= 0) return 'ZELVAR is watching your orders'
  return `ZELVAR is watching ${count} order${count === 1 ? '' : 's'}`
}

async function ignores(method: string): Promise<boolean> {
  if (!isAndroidApp()) return true
  const answer = await askPlugin(PLUGIN, method)
  return isRecord(answer) && answer['ignoring'] === true
}

function noted(status: unknown): unknown {
  running = isRecord(status) && status['running'] === true
  return status
}

/** Once; and again where the plugin refused. */
function follow(): void {
  if (unfollow || !isAndroidApp()) return
  const failed = () => {
    unfollow?.()
    unfollow = undefined
  }
  const ends = [
    onPluginEvent(PLUGIN, 'tick', (event) => void tick(event), failed),
    onPluginEvent(PLUGIN, 'stopped', tellStopped, failed),
  ]
  unfollow = () => {
    for (const end of ends) end()
  }
}

function tellStopped(event: unknown): void {
  running = false
  for (const hear of stops) void attempt(() => hear(isRecord(event) ? event['reason'] : undefined))
}

async function tick(event: unknown): Promise<void> {
  running = true
  if (ticking) return
  ticking = true
  for (const work of [...ticks, refreshWidget]) await attempt(() => work(event))
  ticking = false
}

/** One task that fails must not stop the others. */
async function attempt(work: () => unknown): Promise<void> {
  try {
    await work()
  } catch {
    // Tried again in 15 seconds.
  }
}
