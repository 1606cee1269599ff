/*
 * Shows what an opened Tavrisk holds and lets the person choose where the money goes. Unreadable
 * entries cut off what is queued behind them, so the claim covers only the part within reach until
 * the person agrees to skip them. The amount, the number of steps and the list of skips all follow
 * from that consent and go to `ClaimSheet` together. Once the sheet closes, the account is loaded
 * again.
 */
import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { AddressText } from '#app/ui/AddressText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Segments } from '#app/ui/Segments.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { Total } from '#app/ui/Total.tsx'
import { WarningBox } from '#app/ui/WarningBox.tsx'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { shortAddress } from '#lib/format/address.ts'
import { addressFault } from '#privacy/confidential/addressFault.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { reachWithoutSkip, tavriskSteps } from '#privacy/confidential/bearer/tavriskReads.ts'
import { formatHidden } from '#privacy/confidential/formatHidden.ts'

import { ClaimSheet } from './ClaimSheet.tsx'
import type { Opened } from './TavriskOpenTab.tsx'
import { useTavT } from './texts.ts'

export function OpenedTavrisk({
  owner,
  opened,
  onReload,
  onLeave,
}: {
  owner: ConfidentialOwner
  opened: Opened
  onReload: () => Promise<void>
  onLeave: () => void
}) {
  const t = useTavT()
  const { tavrisk, token, read, canHide } = opened
  const { symbol, hidden, decimals } = token
  // `canHide` only sets the first choice. A later change of `opened` doesn't move it while this
  // component stays mounted, though the hidden choice is disabled as soon as the flag is false.
  const [into, setInto] = useState<'hidden' | 'address'>(canHide ? 'hidden' : 'address')
  // Begins with the owner's own address, so an unwrap needs no typing.
  const [destination, setDestination] = useState(owner.account.evmAddress)
  const [skipping, setSkipping] = useState(false)
  const [claiming, setClaiming] = useState(false)

  const { withoutSkip, behind } = reachWithoutSkip(read)
  const unreadable = read.unconsumed.filter(({ kind }) => kind === 'skipped')
  // With 50n within reach out of a total of 80n, the claim takes 50n until the box is ticked and
  // 80n afterwards.
  const amount = skipping ? read.view.total : withoutSkip
  // Counted for the amount chosen above, so ticking the box can change it. It also becomes the
  // limit of the claim, not just a figure on the screen.
  const steps = tavriskSteps(read, amount)
  const asText = (sum: bigint) => formatHidden(sum, decimals)
  // The button depends on this check. `ClaimSheet` gets no destination for a malformed address and
  // would read that as the private balance, so such an address must never get past here. With the
  // hidden choice, whatever was typed is ignored.
  const misaddressed = into === 'address' ? addressFault(destination) : undefined

  // The empty notice needs a zero total and no unreadable entries; otherwise the warning would be
  // hidden. Consent to skip is offered only when `behind` isn't zero, since skipping would gain
  // nothing. Consent covers all unreadable entries at once: their indexes are passed together or
  // not at all.
  return (
    <>
      <div className="z-stack">
        <Total>{`${asText(read.view.total)} ${hidden}`}</Total>
        <p className="z-note">
          Tavrisk <AddressText address={tavrisk.account} />
        </p>
      </div>
      {read.view.total === 0n && unreadable.length === 0 ? (
        <Notice icon="info">{t('tav.open.empty')}</Notice>
      ) : (
        <>
          {unreadable.length > 0 && (
            <WarningBox
              tone="bad"
              title={
                unreadable.length === 1
                  ? t('tav.unread.title.one')
                  : t('tav.unread.title.other', { n: unreadable.length })
              }
              agree={
                behind === 0n
                  ? undefined
                  : {
                      text: t(unreadable.length === 1 ? 'tav.unread.skip.one' : 'tav.unread.skip.other', {
                        amount: asText(behind),
                        hidden,
                      }),
                      checked: skipping,
                      onChange: setSkipping,
                    }
              }
            >
              <p>
                {renderRichText(
                  t(
                    unreadable.some(({ unknownFormat }) => unknownFormat)
                      ? 'tav.unread.bodyUnknown'
                      : 'tav.unread.body',
                    { senders: sendersOf(unreadable, t('tav.unknownAddr')) },
                  ),
                  { b: (words) => <b>{words}</b> },
                )}
              </p>
              <p>
                {behind === 0n
                  ? t('tav.unread.nothingBehind')
                  : withoutSkip > 0n && t('tav.unread.reachable', { amount: asText(withoutSkip), hidden })}
              </p>
            </WarningBox>
          )}
          <Segments
            label={t('tav.open.where')}
            choices={[
              { id: 'hidden', text: t('tav.open.toHidden'), disabled: !canHide },
              { id: 'address', text: t('tav.open.toAddress') },
            ]}
            chosen={into}
            onChoose={setInto}
          />
          {into === 'address' && (
            <TextField
              label={t('tav.open.dest')}
              code
              value={destination}
              onChange={(typed) => setDestination(typed.trim())}
              error={misaddressed}
            />
          )}
          {steps > 1 && <p className="z-note">{t('tav.open.steps', { n: steps })}</p>}
          <BigButton disabled={amount === 0n || misaddressed !== undefined} onClick={() => setClaiming(true)}>
            {into === 'hidden'
              ? t('tav.open.claimHidden', { hidden })
              : t('tav.open.claimUnwrap', { symbol })}
          </BigButton>
          <p className="z-note">{t('tav.open.footer')}</p>
        </>
      )}
      <BigButton variant="plain" onClick={onLeave}>
        {t('tav.open.close')}
      </BigButton>
      {claiming && (
        <ClaimSheet
          owner={owner}
          opened={opened}
          amount={amount}
          steps={steps}
          skips={skipping ? unreadable.map(({ index }) => index) : []}
          destination={into === 'address' && isHexAddress(destination) ? destination : undefined}
          onClose={() => {
            setClaiming(false)
            // Consent was given for the queue as it was shown. After the reload it may hold other
            // entries, so the person is asked again.
            setSkipping(false)
            // The sheet is closed without waiting for this, and a failed reload must not end as an
            // unhandled rejection.
            void onReload().catch(() => undefined)
          }}
        />
      )}
    </>
  )
}

function sendersOf(entries: readonly { from?: string | undefined }[], unknown: string): string {
  // Duplicates are dropped after shortening, and entries without a sender share one label: two
  // from the same address and two from unknown ones give two names.
  return [...new Set(entries.map(({ from }) => (from ? shortAddress(from) : unknown)))].join(', ')
}
