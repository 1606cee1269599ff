import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useFullAccountName } from '#app/session/useFullAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Pane } from '#app/ui/Pane.tsx'
import { keyring } from '#keyring/client/keyring.ts'
import type { AccountKeyTexts } from '#keyring/protocol/reveal.ts'

import { KeysReveal } from './KeysReveal.tsx'
import { SecretRow } from './SecretRow.tsx'
import { useRevealT } from './texts.ts'

const bold = { acct: (name: string) => <b>{name}</b> }

export function AccountKeysReveal() {
  const t = useRevealT()
  const nameOf = useFullAccountName()
  const account = useWalletStore((wallet) => wallet.account)
  if (!account) return null
  const { id } = account
  return (
    <Pane>
      <p className="z-text">{renderRichText(t('keys.intro', { account: nameOf(account) }), bold)}</p>
      <KeysReveal
        // Keys of another account are never left in sight.
        key={id}
        words={{ open: t('keys.reveal'), show: t('keys.show') }}
        ask={(password) => keyring.revealAccountKeys(password, id)}
        closes
      >
        {(keys) => <AccountKeys keys={keys} />}
      </KeysReveal>
    </Pane>
  )
}

function AccountKeys({ keys }: { keys: AccountKeyTexts }) {
  const t = useRevealT()
  const row = (name: Exclude<keyof AccountKeyTexts, 'algorandClassicAddress'>) => {
    const value = keys[name]
    return value !== undefined && <SecretRow label={t(`keys.${name}`)} value={value} />
  }
  return (
    <>
      {row('evm')}
      {row('solana')}
      {row('near')}
      {row('nearQuantum')}
      {row('nearQuantumExpanded')}
      {keys.nearQuantum !== undefined && <p className="z-note">{t('keys.nearQuantumNote')}</p>}
      {keys.algorandClassic !== undefined && (
        <>
          {keys.algorandClassicAddress !== undefined && (
            <p className="z-note">
              {t('keys.algorandClassicAddress')} <span className="z-mono">{keys.algorandClassicAddress}</span>
            </p>
          )}
          {row('algorandClassic')}
          <p className="z-note">{t('keys.algorandPeraNote')}</p>
        </>
      )}
    </>
  )
}
