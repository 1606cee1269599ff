/*
 * Turns a password into what the user reads about it: a level with a label, and a note on what a
 * new password still lacks. Both check the length first; after that the level comes from the score
 * and the note from the number of missing words. The texts are looked up when a function is
 * called, so the results are plain strings.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'

import { MIN_PASSWORD_LENGTH, passwordScore, wordsMissing } from './core/passwordScore.ts'

export { isStrongPassword, MIN_PASSWORD_LENGTH } from './core/passwordScore.ts'

/**
 * Each language needs the same keys and the same placeholders, because callers fill in `min` and
 * `n` by name. `newPasswordNote` picks between `.one` and `.other` itself, so both must exist even
 * where the grammar has no plural.
 */
const { t } = defineDictionary({
  en: {
    'password.tooShort': 'At least {min} characters',
    'password.needs': 'The password needs at least {min} characters.',
    'password.wants.one': 'One more word makes it strong.',
    'password.wants.other': '{n} more words make it strong.',
    'password.easy': 'Easy to guess',
    'password.guessable': 'Could be guessed',
    'password.strong': 'Strong',
    'password.veryStrong': 'Very strong',
  },
  zh: {
    'password.tooShort': '至少 {min} 个字符',
    'password.needs': '密码至少需要 {min} 个字符。',
    'password.wants.one': '再加 1 个单词就够强了。',
    'password.wants.other': '再加 {n} 个单词就够强了。',
    'password.easy': '很容易猜到',
    'password.guessable': '有可能猜到',
    'password.strong': '强',
    'password.veryStrong': '非常强',
  },
  ja: {
    'password.tooShort': '{min}文字以上',
    'password.needs': 'パスワードは{min}文字以上必要です。',
    'password.wants.one': '単語をあと1つ足すと強くなります。',
    'password.wants.other': '単語をあと{n}つ足すと強くなります。',
    'password.easy': 'すぐに推測されます',
    'password.guessable': '推測されることがあります',
    'password.strong': '強い',
    'password.veryStrong': 'とても強い',
  },
  ko: {
    'password.tooShort': '{min}자 이상',
    'password.needs': '비밀번호는 {min}자 이상이어야 해요.',
    'password.wants.one': '단어를 1개 더하면 강해져요.',
    'password.wants.other': '단어를 {n}개 더하면 강해져요.',
    'password.easy': '쉽게 추측할 수 있어요',
    'password.guessable': '추측할 수도 있어요',
    'password.strong': '강해요',
    'password.veryStrong': '아주 강해요',
  },
})

export interface PasswordStrength {
  /** 0 for no password yet; from 3 on it is strong. */
  readonly level: 0 | 1 | 2 | 3 | 4
  readonly label: string
}

export function passwordStrength(password: string): PasswordStrength {
  // Empty is kept apart from too short, so a field nobody has typed in gets no complaint.
  if (password === '') return { level: 0, label: '' }
  if (password.length < MIN_PASSWORD_LENGTH) {
    // Too short is level 1 without being scored, however varied the characters are.
    return { level: 1, label: t('password.tooShort', { min: MIN_PASSWORD_LENGTH }) }
  }
  const score = passwordScore(password)
  // Each bound belongs to the level above it: 39 is level 1, 40 and 59 are level 2, 60 and 79 are
  // level 3, and 80 is level 4.
  if (score < 40) return { level: 1, label: t('password.easy') }
  if (score < 60) return { level: 2, label: t('password.guessable') }
  if (score < 80) return { level: 3, label: t('password.strong') }
  return { level: 4, label: t('password.veryStrong') }
}

/** What a new password still wants, under the button that waits for it. It keeps its line, so that the button stays where it is. */
export function newPasswordNote(password: string): string {
  // An empty password gets this note too, though its label above is blank.
  if (password.length < MIN_PASSWORD_LENGTH) return t('password.needs', { min: MIN_PASSWORD_LENGTH })
  const n = wordsMissing(password)
  // A non-breaking space takes up a line in HTML, where an empty string would let it collapse.
  if (n === 0) return '\u00a0'
  return n === 1 ? t('password.wants.one') : t('password.wants.other', { n })
}
