/** Safari on an iPhone or iPad: it installs the app only by hand. Chrome and Firefox there can't. */
export function isIosSafari(userAgent: string = navigator.userAgent): boolean {
  return /iphone|ipad|ipod/i.test(userAgent) && !/crios|fxios/i.test(userAgent)
}
