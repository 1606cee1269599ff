import { type RefObject, useEffect } from 'react'

import { prefersReducedMotion } from '#app/ui/motion/prefersReducedMotion.ts'

/**
 * Writes how far the mouse or the tilted device is from the middle to `--px` and `--py` of a layer, −1 to 1. Not of the page:
 * all of it would be styled anew with every move.
 */
export function useParallax(layer: RefObject<HTMLElement | null>, enabled = true): void {
  useEffect(() => {
    const element = layer.current
    if (!enabled || !element || prefersReducedMotion()) return
    const { style } = element
    let frame = 0
    const move = (x: number, y: number) => {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(() => {
        style.setProperty('--px', clamp(x).toFixed(3))
        style.setProperty('--py', clamp(y).toFixed(3))
      })
    }
    const point = (event: PointerEvent) => {
      if (event.pointerType !== 'mouse') return
      move((2 * event.clientX) / innerWidth - 1, (2 * event.clientY) / innerHeight - 1)
    }
    // A phone in the hand leans back by about 45 degrees.
    const tilt = ({ gamma, beta }: DeviceOrientationEvent) => {
      // A hand is never quite still.
      if (element.hasAttribute('data-still')) return
      if (gamma !== null && beta !== null) move(gamma / 25, (beta - 45) / 25)
    }
    window.addEventListener('pointermove', point, { passive: true })
    window.addEventListener('deviceorientation', tilt, { passive: true })
    return () => {
      cancelAnimationFrame(frame)
      window.removeEventListener('pointermove', point)
      window.removeEventListener('deviceorientation', tilt)
      style.removeProperty('--px')
      style.removeProperty('--py')
    }
  }, [layer, enabled])
}

const clamp = (value: number) => Math.min(1, Math.max(-1, value))
