import { prefersReducedMotion } from './prefersReducedMotion.ts'

/** Callers multiply the time that something takes to leave by this. It is 0 for people who want things to keep still. */
export function motionFactor(): number {
  return prefersReducedMotion() ? 0 : 1
}
