let leftOut = (_url: string): boolean => false

/** `serviceFetch` answers requests for these addresses with a 404 at once. They never leave the device. */
export function leaveOut(isLeftOut: (url: string) => boolean): void {
  leftOut = isLeftOut
}

export const isLeftOut = (url: string): boolean => leftOut(url)
