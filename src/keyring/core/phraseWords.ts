/** The words of a phrase as it stands on paper: with numbers, commas or line breaks between them. */
export const phraseWords = (written: string): string[] =>
  written
    .normalize('NFKC')
    .toLowerCase()
    .match(/[\p{L}\p{M}]+/gu) ?? []

/**
 * The words in a text that may be a phrase's own: all of those are English. What stands between them in other letters
 * parts nothing, and neither does the "and" before the last one.
 */
export const englishWords = (text: string): string[] =>
  (
    text
      .normalize('NFKC')
      .toLowerCase()
      .match(/[a-z]+/g) ?? []
  ).filter((word) => word !== 'and')
