/*
 * Shows what the market owes a persona and claims it to the account's wallet. For a persona that
 * isWalletPersona does not accept, the first press only opens a warning with the wallet's short
 * address, and a second press sends the claim. For the other kind the first press claims at once.
 * When the claim is done, the warning is put away and the sum is read again.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { Button } from '#app/ui/Button.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { toast } from '#app/ui/toast.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatGliskAmount } from '#social/market/gliskTexts.ts'
import { gliskOwed } from '#social/market/readGlisks.ts'
import { claimGlisk } from '#social/market/tradeGlisk.ts'
import { isWalletPersona } from '#social/personas/Persona.ts'
import type { PersonaCardProps } from '#social/screens/slots.ts'
import { useSection } from '#social/screens/useSection.ts'
import { untilAnswered } from '#social/screens/untilAnswered.ts'
import { useToldAction } from '#social/screens/useToldAction.ts'

import { useGliskT } from './texts.ts'

/** What the market owes the persona. It is paid to the wallet, which links the two, so that is said first. */
export function GliskEarningsCard({ address }: PersonaCardProps) {
  const t = useGliskT()
  const common = useCommonT()
  const { account, writer } = useSection()
  const wallet = account.evmAddress
  const [isWarned, setWarned] = useState(false)
  // The default of zero makes a sum that is not known yet look like nothing owed, so the card
  // appears only once there is something to claim.
  const { data: owed = 0n, refetch } = useQuery({
    queryKey: ['social-glisk-owed', address],
    queryFn: () => gliskOwed(address),
    refetchInterval: untilAnswered,
  })
  // The buttons heed `blocked` only while not `busy`, so that a claim under way shows as busy and
  // not as disabled.
  const { run, busy, blocked } = useToldAction({
    onDone: () => {
      toast(t('gls.earn.sent'), 'info', 4000)
      // The state outlives a render that returns null. Without this reset, a later sum would bring
      // the card back with the warning already open.
      setWarned(false)
      void refetch()
    },
  })
  // Stands below the hooks, because returning before them would change their order between
  // renders. Without a wallet there is nowhere to pay to, so the card is hidden even if something
  // is owed.
  if (owed === 0n || !wallet) return null
  // The return above has ruled out a missing wallet, and the cast relies on that.
  const claim = () => run((onProgress) => claimGlisk(writer, wallet as Hex, { onProgress }))
  const isWallet = isWalletPersona(writer.persona)
  return (
    <Pane>
      <div>
        <p className="z-note">{t('gls.earn.title')}</p>
        <p className="z-head z-money">{formatGliskAmount(owed)} $ZELVAR</p>
        <p className="z-note">{t('gls.earn.body')}</p>
      </div>
      {isWarned ? (
        <>
          <div>
            <p>
              <b>{t('gls.earn.warnTitle')}</b>
            </p>
            <p className="z-note">{t('gls.earn.warnBody', { address: shortAddress(wallet) })}</p>
          </div>
          <div className="z-pair">
            <Button intent="ghost" disabled={busy} onClick={() => setWarned(false)}>
              {common('act.cancel')}
            </Button>
            <ConfirmButton
              about={[]}
              className="z-btn--small"
              busy={busy}
              disabled={blocked && !busy}
              onClick={claim}
            >
              {t(busy ? 'gls.earn.busy' : 'gls.earn.go')}
            </ConfirmButton>
          </div>
        </>
      ) : (
        <div>
          <Button busy={busy} disabled={blocked && !busy} onClick={isWallet ? claim : () => setWarned(true)}>
            {t('gls.earn.claim')}
          </Button>
        </div>
      )}
    </Pane>
  )
}
