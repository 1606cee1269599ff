/*
 * Says that the balance doesn't cover the cost, giving both amounts, and for a persona adds a link
 * that opens it to add money.
 */
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { formatMon } from '#social/format/socialTexts.ts'
import { isWalletPersona } from '#social/personas/Persona.ts'
import { useSection } from '#social/screens/useSection.ts'

import { useComposeT } from './texts.ts'

export function TooPoor({ balance, cost }: { balance: bigint; cost: bigint }) {
  const t = useComposeT()
  const { writer, onOpenPersona } = useSection()
  const amounts = { balance: formatMon(balance), cost: formatMon(cost) }
  // A wallet persona gets the words alone, without the link to the persona.
  if (isWalletPersona(writer.persona)) return <Notice icon="info">{t('compose.shortWallet', amounts)}</Notice>
  return (
    <Notice icon="info">
      {t('compose.shortPersona', amounts)}{' '}
      <LinkButton onClick={onOpenPersona}>{t('compose.addMon')}</LinkButton>
    </Notice>
  )
}
