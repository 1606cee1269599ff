import { expect, test } from 'vitest'

import { phraseQuiz, quizState } from './phraseQuiz.ts'

const PHRASE = 'orbit velvet harbor quiet lemon drift anchor maple signal copper window story'.split(' ')
// The fewest different words that a real phrase of twelve can have is one; two leave a single decoy.
const REPEATING =
  'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about'

test('three words are asked, each among two others of the phrase', () => {
  for (let run = 0; run < 200; run += 1) {
    const quiz = phraseQuiz(PHRASE)
    expect(new Set(quiz.map(({ position }) => position)).size).toBe(3)
    for (const { position, choices } of quiz) {
      expect(new Set(choices).size).toBe(3)
      expect(choices).toContain(PHRASE[position])
    }
    const choices = quiz.flatMap((question) => question.choices)
    expect(new Set(choices).size).toBe(9)
  }
})

test('only the right three words open the way on', () => {
  const words = REPEATING.split(' ')
  const quiz = [0, 1, 11].map((position) => ({ position, choices: ['abandon', 'about'] }))
  const answers = new Map([[0, 'abandon']])
  expect(quizState(words, quiz, answers)).toBe('open')
  answers.set(1, 'abandon').set(11, 'abandon')
  expect(quizState(words, quiz, answers)).toBe('wrong')
  answers.set(11, 'about')
  expect(quizState(words, quiz, answers)).toBe('right')
})
