/** A smaller change of height comes from the browser's own bars. */
const LEAST_PX = 120

/**
 * A phone's keyboard lies over the page and covers what stands at its foot. Its height goes to the style sheets, which
 * bring sheets, panels and the way on above it.
 */
export function followKeyboard(): void {
  const view = window.visualViewport
  if (!view) return
  let before = 0
  const place = () => {
    // Pinch zoom shrinks the visual viewport as well.
    const covered = view.scale > 1.01 ? 0 : Math.round(window.innerHeight - view.height - view.offsetTop)
    const height = covered < LEAST_PX ? 0 : covered
    if (height === before) return
    document.documentElement.style.setProperty('--z-keyboard', `${height}px`)
    if (before === 0) document.activeElement?.scrollIntoView({ block: 'nearest' })
    before = height
  }
  view.addEventListener('resize', place)
  view.addEventListener('scroll', place)
}
