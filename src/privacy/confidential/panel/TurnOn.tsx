/*
 * Turns confidential balances on for an account. A registered address gets the form that unlocks
 * its offline key; otherwise the person confirms the wallet's own key or goes through the setup of
 * an offline one. Both ways to register end in turnOn, which sends the registration through the
 * shared action and then checks what was registered.
 */
import { useState } from 'react'

import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { forgetOfflineKeys, keepOfflineKey } from '#app/session/offlineKeys.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { ConfirmButton } from '#app/ui/ConfirmButton.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import type { ConfidentialKeys } from '#core/privacy/confidential/confidentialKeys.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { assertRegistered } from '#privacy/confidential/contracts/assertRegistered.ts'
import { registrationMatches } from '#privacy/confidential/contracts/registrations.ts'
import { confidentialV2Keys } from '#privacy/confidential/keys.ts'
import { QuillaneSetup } from '#privacy/offlineKeys/QuillaneSetup.tsx'
import { QuillaneUnlock } from '#privacy/offlineKeys/QuillaneUnlock.tsx'

import type { Overview } from './readOverview.ts'
import { useConfT } from './texts.ts'
import type { MonadAction } from './useMonadAction.ts'

/** Registers the account's key or an offline one, or asks for the offline key that is registered. */
export function TurnOn({
  owner,
  overview: { version, registered },
  action,
  onChanged,
}: {
  owner: ConfidentialOwner
  overview: Overview
  action: MonadAction
  onChanged: () => Promise<unknown>
}) {
  const t = useConfT()
  const address = owner.account.evmAddress
  const [settingUp, setSettingUp] = useState(false)
  // The action is shared and has a label only while busy, so this tells a running registration
  // from any other step. The button then shows its progress instead of being disabled.
  const isTurningOn = action.label === t('conf.on.cta')
  // Without an argument the wallet's own key is registered.
  const turnOn = (offlineKey?: ConfidentialKeys) =>
    action.send(
      { label: t('conf.on.cta'), call: () => version.registerCall(owner, offlineKey) },
      {
        doing: t('conf.busy.turningOn'),
        done: t(offlineKey ? 'conf.done.onQuillane' : 'conf.done.on'),
        // Runs after the registration has gone through; if it throws, the success message isn't
        // shown. Without an offline key it compares with the wallet's own keys.
        check: async () =>
          assertRegistered(version, address, offlineKey ?? (await confidentialV2Keys(owner))),
      },
    )
  if (registered) {
    const accept = async (keys: ConfidentialKeys) => {
      const registration = (await version.registration?.(address)) ?? null
      // A mismatch leaves before the key is kept, so the form can refuse it and nothing else
      // changes.
      if (!registrationMatches(registration, keys)) return false
      keepOfflineKey(address, keys)
      await onChanged()
      return true
    }
    return <QuillaneUnlock accept={accept} busy={action.busy} />
  }
  if (settingUp)
    return (
      <QuillaneSetup
        onReady={(keys) => {
          // Kept before the registration is sent, so that the key is at hand when the balances are
          // read again afterwards.
          keepOfflineKey(address, keys)
          setSettingUp(false)
          turnOn(keys)
        }}
        onCancel={() => {
          // Cancelling leaves no offline key behind for this address.
          forgetOfflineKeys(address)
          setSettingUp(false)
        }}
      />
    )
  return (
    <>
      <p className="z-text">{t(version.version > 1 ? 'conf.on.v2' : 'conf.on.v1')}</p>
      <ConfirmButton
        about={[version]}
        busy={isTurningOn}
        disabled={action.blocked && !isTurningOn}
        onClick={() => {
          // A setup whose registration failed leaves its key kept. It is dropped here, because the
          // wallet's own key is the one about to be registered.
          forgetOfflineKeys(address)
          turnOn()
        }}
      >
        {(isTurningOn && action.status) || t('conf.on.cta')}
      </ConfirmButton>
      {version.version > 1 && (
        <Pane>
          <p className="z-text">
            {renderRichText(t(version.version === 3 ? 'conf.quillane.v3' : 'conf.quillane.v2'), {
              b: (words) => <b>{words}</b>,
            })}
          </p>
          <BigButton variant="ghost" disabled={action.blocked} onClick={() => setSettingUp(true)}>
            {t('conf.quillane.cta')}
          </BigButton>
        </Pane>
      )}
    </>
  )
}
