import { Tag } from '#app/ui/Tag.tsx'
import type { Verification } from '#chains/algorand/algorandAssets.ts'

import { useChainPartsT } from './texts.ts'

const TONES = { verified: 'good', trusted: 'good', unverified: 'wait', suspicious: 'bad' } as const

export function VerificationBadge({ verification }: { verification: Verification }) {
  const t = useChainPartsT()
  return <Tag tone={TONES[verification]}>{t(`tok.${verification}`)}</Tag>
}
