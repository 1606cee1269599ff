/** For the scanner of a field that takes one kind of code. */
export const startsWith =
  (prefix: string) =>
  (text: string): boolean =>
    text.trim().toLowerCase().startsWith(prefix)
