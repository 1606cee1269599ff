import type { KeyboardEvent } from 'react'

/** Enter ends the field, but not while it only confirms a word of Chinese, Japanese or Korean. */
export function onEnterKey(act: (() => void) | undefined): ((event: KeyboardEvent) => void) | undefined {
  if (!act) return undefined
  return (event) => {
    if (event.key === 'Enter' && !event.nativeEvent.isComposing) act()
  }
}
