import type { Permit2Problem } from '#guard/core/permit2Problem.ts'

import { t } from './permit2Texts.ts'

export function permit2ProblemText({ is, name = '', field = '', type = '', n = 0 }: Permit2Problem): string {
  const isTokenValue = field === 'token' && is.endsWith('Invalid')
  return t(`p2.${is}`, { name, field: isTokenValue ? t('p2.tokenAddress') : field, type, n })
}
