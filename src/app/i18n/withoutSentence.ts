import { joinSentences } from './joinSentences.ts'

/** What is left to say under a title: `text` without the sentence that the title has said already. */
export const withoutSentence = (text: string, said: string): string =>
  joinSentences(
    ...text.split(/(?<=\.)\s+|(?<=。)/).filter((sentence) => sentence.replace(/[.。]$/, '') !== said),
  )
