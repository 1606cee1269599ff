/** Longer than a screen takes that puts the focus where it wants it. */
const SETTLE_MS = 60

/**
 * The next step of a form takes the pressed button away, and with it the keyboard's place. Then that is the closest
 * thing around the button that is still there, and not the top of the page.
 */
export function holdKeyboardPlace(container: HTMLElement, onChange?: () => void): () => void {
  let around: HTMLElement[] = []
  let waiting: ReturnType<typeof setTimeout> | undefined

  const remember = () => {
    around = []
    for (let at = document.activeElement; at && container.contains(at); at = at.parentElement)
      if (at instanceof HTMLElement) around.push(at)
  }
  const settle = () => {
    waiting = undefined
    onChange?.()
    const top = [...document.querySelectorAll('[aria-modal=true]')].at(-1) ?? container
    if (document.activeElement !== document.body || top !== container) return
    const place = around.find(isThere)
    // The person has left a control that is still there.
    if (!place || place === around[0]) return
    if (place.tabIndex < 0) place.tabIndex = -1
    place.focus({ preventScroll: true })
  }

  remember()
  container.addEventListener('focusin', remember)
  const watch = new MutationObserver(() => (waiting ??= setTimeout(settle, SETTLE_MS)))
  watch.observe(container, { childList: true, subtree: true })
  return () => {
    watch.disconnect()
    clearTimeout(waiting)
    container.removeEventListener('focusin', remember)
  }
}

/** A page that makes room for another may stay, unseen. */
const isThere = (element: HTMLElement) => element.isConnected && element.checkVisibility?.() !== false
