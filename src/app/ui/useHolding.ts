import { useEffect, useState, type FocusEvent, type PointerEvent } from 'react'

/** A finger leaves before its tap becomes a click, and the click goes to whatever stands there by then. */
const TAP_MS = 400

/**
 * Whether a pointer or the keyboard is on the element that got `holders`. `forPress`: for buttons that act at one press. A
 * finger counts as there until it has tapped something else, and the keyboard doesn't, since its place goes with the button.
 */
export function useHolding(forPress = false) {
  const [pointer, setPointer] = useState<'on' | 'lifted' | 'off'>('off')
  const [keyboard, setKeyboard] = useState(false)
  useEffect(() => {
    if (pointer !== 'lifted') return undefined
    let timer: ReturnType<typeof setTimeout> | undefined
    const leave = () => (timer = setTimeout(() => setPointer('off'), TAP_MS))
    if (forPress) document.addEventListener('pointerdown', leave, { once: true })
    else leave()
    return () => {
      clearTimeout(timer)
      document.removeEventListener('pointerdown', leave)
    }
  }, [pointer, forPress])
  return {
    holding: pointer !== 'off' || (keyboard && !forPress),
    holders: {
      onPointerEnter: () => setPointer('on'),
      onPointerLeave: (event: PointerEvent) => setPointer(event.pointerType === 'touch' ? 'lifted' : 'off'),
      onFocus: (event: FocusEvent) => setKeyboard(event.target.matches(':focus-visible')),
      onBlur: () => setKeyboard(false),
    },
  }
}
