import { Recover } from '#security/smartAccount/screens/Recover.tsx'
import { usePageRecipient } from '#send/rules/usePageRecipient.ts'

export function RecoverPage() {
  return <Recover useRecipient={usePageRecipient} />
}
