import type { KeyboardEvent } from 'react'

const ENTERED = 'h2, input:not([type=checkbox], [type=radio], [type=file])'

/** Enter presses the button with the type "submit". There is no form: browsers offer to keep what one submits. */
export function pressOnEnter({ key, target, currentTarget, nativeEvent }: KeyboardEvent<HTMLElement>): void {
  if (key !== 'Enter' || nativeEvent.isComposing || nativeEvent.repeat || !(target instanceof Element)) return
  // A sheet that is open above it has the events of its own fields here, too.
  if (currentTarget.contains(target) && target.matches(ENTERED))
    currentTarget.querySelector<HTMLButtonElement>('[type=submit]')?.click()
}
