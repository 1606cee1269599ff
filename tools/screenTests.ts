// What every screen test stands on. Test files share their modules, so what a library sets up for the first file only is
// done here for each.
import { setTimeout } from 'node:timers'

import { cleanup, configure } from '@testing-library/react'
import { afterEach } from 'vitest'

// A busy machine may take its time; only a real fault uses all of it.
configure({ asyncUtilTimeout: 15_000 })

afterEach(cleanup)

// The motion library keeps asking the window of the first file for its next frame, and that window is closed by the second.
globalThis.requestAnimationFrame = (draw) => Number(setTimeout(() => draw(performance.now()), 16))
