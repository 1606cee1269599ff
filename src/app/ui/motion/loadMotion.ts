// Motion is decoration: every screen is complete without it. The library comes after start-up, once for the page, and not
// at all for people who want things to keep still.

import type { gsap } from 'gsap'
import type { Flip } from 'gsap/Flip'

import { prefersReducedMotion } from './prefersReducedMotion.ts'

export interface Motion {
  readonly gsap: typeof gsap
  readonly Flip: typeof Flip
}

let loading: Promise<Motion | undefined> | undefined
let loaded: Motion | undefined

/** Nothing when motion isn't wanted or the library didn't load. */
export async function loadMotion(): Promise<Motion | undefined> {
  if (prefersReducedMotion()) return undefined
  loading ??= load().catch(() => undefined)
  return loading
}

/** The library when it is already here, for what can't wait. */
export function motionNow(): Motion | undefined {
  return prefersReducedMotion() ? undefined : loaded
}

async function load(): Promise<Motion> {
  const [{ gsap }, { Flip }, { ScrambleTextPlugin }] = await Promise.all([
    import('gsap'),
    import('gsap/Flip'),
    import('gsap/ScrambleTextPlugin'),
  ])
  gsap.registerPlugin(Flip, ScrambleTextPlugin)
  gsap.defaults({ ease: 'power3.out', duration: 0.5 })
  loaded = { gsap, Flip }
  return loaded
}

/** Fetches the library when the browser has nothing better to do. Called once at start-up. */
export function preloadMotion(): void {
  if (prefersReducedMotion()) return
  const start = () => void loadMotion()
  // Safari has no idle callback.
  if ('requestIdleCallback' in window) requestIdleCallback(start, { timeout: 3000 })
  else setTimeout(start, 1200)
}
