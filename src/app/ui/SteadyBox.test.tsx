import { render, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'

import { BottomSheet } from './BottomSheet.tsx'
import { Panel } from './Panel.tsx'
import { SteadyBox } from './SteadyBox.tsx'

/** Tells at once that what it watches is in sight. */
class Observer {
  constructor(tell: (changes: object[]) => void) {
    this.observe = () => tell([{ isIntersecting: true }])
  }
  observe: () => void
  disconnect() {}
}

beforeEach(() => {
  vi.stubGlobal('ResizeObserver', Observer)
  vi.stubGlobal('IntersectionObserver', Observer)
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(80)
})

test('it holds its height on the page and in a panel, until something lies over it', () => {
  const box = <SteadyBox>notice</SteadyBox>
  const isHeld = () => screen.getByText('notice').hasAttribute('data-held')
  const { rerender } = render(box)
  expect(isHeld()).toBe(true)
  const panel = (above?: boolean) => (
    <Panel>
      {box}
      {above && <BottomSheet onClose={() => undefined}>question</BottomSheet>}
    </Panel>
  )
  rerender(panel())
  expect(isHeld()).toBe(true)
  rerender(panel(true))
  expect(isHeld()).toBe(false)
  rerender(panel())
  expect(isHeld()).toBe(true)
})
