import { defineDictionary } from '#app/i18n/defineDictionary.ts'

import { MIN_PASSWORD_LENGTH, passwordScore } from './core/passwordScore.ts'

export { isStrongPassword, MIN_PASSWORD_LENGTH } from './core/passwordScore.ts'

const { t } = defineDictionary({
  en: {
    'password.tooShort': 'At least {min} characters',
    'password.needs': 'The password needs at least {min} characters.',
    'password.easy': 'Easy to guess',
    'password.guessable': 'Could be guessed',
    'password.strong': 'Strong',
    'password.veryStrong': 'Very strong',
  },
  zh: {
    'password.tooShort': '至少 {min} 个字符',
    'password.needs': '密码至少需要 {min} 个字符。',
    'password.easy': '很容易猜到',
    'password.guessable': '有可能猜到',
    'password.strong': '强',
    'password.veryStrong': '非常强',
  },
  ja: {
    'password.tooShort': '{min}文字以上',
    'password.needs': 'パスワードは{min}文字以上必要です。',
    'password.easy': 'すぐに推測されます',
    'password.guessable': '推測されることがあります',
    'password.strong': '強い',
    'password.veryStrong': 'とても強い',
  },
  ko: {
    'password.tooShort': '{min}자 이상',
    'password.needs': '비밀번호는 {min}자 이상이어야 해요.',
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
  if (password === '') return { level: 0, label: '' }
  if (password.length < MIN_PASSWORD_LENGTH) {
    return { level: 1, label: t('password.tooShort', { min: MIN_PASSWORD_LENGTH }) }
  }
  const score = passwordScore(password)
  if (score < 40) return { level: 1, label: t('password.easy') }
  if (score < 60) return { level: 2, label: t('password.guessable') }
  if (score < 80) return { level: 3, label: t('password.strong') }
  return { level: 4, label: t('password.veryStrong') }
}

/** Under the button that waits for a new password. It keeps its line, so that the button stays where it is. */
export const shortPasswordNote = (password: string): string =>
  password.length < MIN_PASSWORD_LENGTH ? t('password.needs', { min: MIN_PASSWORD_LENGTH }) : '\u00a0'
