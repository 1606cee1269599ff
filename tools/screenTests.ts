// What every screen test stands on. Test files share their modules, so what a library sets up for the first file only is
// done here for each.
import { setTimeout } from 'node:timers'

import { cleanup, configure } from '@testing-library/react'
import { afterEach } from 'vitest'

// A busy machine may take its time; only a real fault uses all of it.
configure({ asyncUtilTimeout: 15_000 })

afterEach(cleanup)

// The motion library keeps the clock and the frames that it finds first. They must not be the false clock of some test,
// nor the frames of a window that closes with its file.
globalThis.requestAnimationFrame = (draw) => Number(setTimeout(() => draw(performance.now()), 16))
await import('gsap')
