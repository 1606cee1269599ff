type Leave = (then: () => void) => void

let leave: Leave | undefined

/** While the everyday shell shows a sheet: closes it, then goes on. */
export function setSheetInFront(next: Leave | undefined): void {
  leave = next
}

/** A panel that something outside the sheet opens, such as a conditional order, would be drawn behind it. */
export function afterSheet(then: () => void): void {
  if (leave) leave(then)
  else then()
}
