import { shuffled } from '#lib/shuffled.ts'

export interface QuizQuestion {
  /** Position of the asked word in the phrase, from 0. */
  position: number
  /** The right word and two others of the phrase. */
  choices: readonly string[]
}

export function phraseQuiz(words: readonly string[]): QuizQuestion[] {
  const positions = shuffled([...words.keys()])
    .slice(0, 3)
    .toSorted((a, b) => a - b)
  const asked = new Set(positions.map((position) => words[position]))
  const offered = new Set<string>()
  return positions.map((position) => {
    const right = words[position] as string
    const others = shuffled([...new Set(words)].filter((word) => word !== right))
    const fresh = (word: string) => !asked.has(word) && !offered.has(word)
    const decoys = [...others.filter(fresh), ...others.filter((word) => !fresh(word))].slice(0, 2)
    for (const decoy of decoys) offered.add(decoy)
    return { position, choices: shuffled([right, ...decoys]) }
  })
}

/** Compares words, so one that stands twice in the phrase is right at both places. */
export function quizState(
  words: readonly string[],
  quiz: readonly QuizQuestion[],
  answers: ReadonlyMap<number, string>,
): 'open' | 'wrong' | 'right' {
  if (quiz.some(({ position }) => !answers.has(position))) return 'open'
  return quiz.every(({ position }) => answers.get(position) === words[position]) ? 'right' : 'wrong'
}
