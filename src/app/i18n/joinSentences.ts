/** Sentences in a row; what isn't said is left out. A full-width stop brings its own room, so no space follows it. */
export const joinSentences = (...sentences: readonly (string | false | null | undefined)[]): string =>
  sentences
    .filter(Boolean)
    .join(' ')
    .replaceAll(/([。！？](?:<\/\w+>)?) /g, '$1')
