/** The words of a phrase as it stands on paper: with numbers, commas or line breaks between them. */
export const phraseWords = (written: string): string[] =>
  written
    .normalize('NFKC')
    .toLowerCase()
    .match(/[\p{L}\p{M}]+/gu) ?? []
