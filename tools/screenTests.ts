// Set-up of every screen test.
import { setTimeout } from 'node:timers'

import { cleanup, configure } from '@testing-library/react'
import { afterAll, afterEach } from 'vitest'

// A busy machine may take its time; only a real fault uses all of it.
configure({ asyncUtilTimeout: 15_000 })

afterEach(cleanup)

// Whoever is asked without a stand-in doesn't answer. The page's own fetch would write each refusal down.
globalThis.fetch = () => Promise.reject(new TypeError('Failed to fetch'))

// The files of a process share the page, and each finds it empty: nothing listens to it that belongs to an earlier one.
const endings: (() => void)[] = []
for (const target of [globalThis, document] as EventTarget[]) {
  const listen = target.addEventListener.bind(target)
  target.addEventListener = (type, listener, options) => {
    listen(type, listener, options)
    // React does this once in a process.
    if (type !== 'selectionchange') endings.push(() => target.removeEventListener(type, listener, options))
  }
  endings.push(() => (target.addEventListener = listen))
}
afterAll(() => {
  for (const end of endings) end()
  localStorage.clear()
  sessionStorage.clear()
  history.replaceState(null, '', '/')
  for (const element of [document.documentElement, document.head, document.body]) {
    for (const name of element.getAttributeNames()) element.removeAttribute(name)
    if (element !== document.documentElement) element.replaceChildren()
  }
})

// gsap keeps the clock and the frame source that it finds when it loads: load it before a test can fake them. Its last frame may
// come when the page is gone.
globalThis.requestAnimationFrame = (draw) =>
  Number(setTimeout(() => 'document' in globalThis && draw(performance.now()), 16))
await import('gsap')
