import { useEffect, useRef, useState, type FocusEvent, type PointerEvent } from 'react'

/** A finger leaves before its tap becomes a click, and the click goes to whatever stands there by then. */
const TAP_MS = 400

/**
 * Whether a pointer or the keyboard is on the element that got `holders`. `forPress`: for buttons that act at one
 * press. There a finger counts until it has tapped something else, and the keyboard doesn't, since its place goes with
 * the button.
 */
export function useHolding(forPress = false) {
  const [pointer, setPointer] = useState<'on' | 'lifted' | 'off'>('off')
  const [keyboard, setKeyboard] = useState(false)
  const touched = useRef<Element>(undefined)
  useEffect(() => {
    if (pointer !== 'lifted') return undefined
    let timer: ReturnType<typeof setTimeout> | undefined
    const leave = () => {
      clearTimeout(timer)
      timer = setTimeout(() => setPointer('off'), TAP_MS)
    }
    const tap = ({ target }: Event) => {
      if (!touched.current?.contains(target as Node)) leave()
    }
    if (forPress) document.addEventListener('pointerdown', tap)
    else leave()
    return () => {
      clearTimeout(timer)
      document.removeEventListener('pointerdown', tap)
    }
  }, [pointer, forPress])
  return {
    holding: pointer !== 'off' || (keyboard && !forPress),
    holders: {
      onPointerEnter: () => setPointer('on'),
      onPointerLeave: ({ pointerType, currentTarget }: PointerEvent) => {
        touched.current = currentTarget
        setPointer(pointerType === 'touch' ? 'lifted' : 'off')
      },
      onFocus: (event: FocusEvent) => setKeyboard(event.target.matches(':focus-visible')),
      onBlur: () => setKeyboard(false),
    },
  }
}
