// Set-up of every screen test.
import { setTimeout } from 'node:timers'

import { cleanup, configure } from '@testing-library/react'
import { afterEach } from 'vitest'

// A busy machine may take its time; only a real fault uses all of it.
configure({ asyncUtilTimeout: 15_000 })

afterEach(cleanup)

// gsap keeps the clock and the frame source that it finds when it loads: load it before a test can fake them. Its last frame may
// come when the page is gone.
globalThis.requestAnimationFrame = (draw) =>
  Number(setTimeout(() => 'document' in globalThis && draw(performance.now()), 16))
await import('gsap')
