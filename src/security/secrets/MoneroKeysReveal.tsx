import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { keyring } from '#keyring/client/keyring.ts'

import { KeysReveal } from './KeysReveal.tsx'
import { SecretRow } from './SecretRow.tsx'
import { useRevealT } from './texts.ts'

export function MoneroKeysReveal() {
  const t = useRevealT()
  const id = useWalletStore((wallet) => wallet.account?.id)
  if (id === undefined) return null
  return (
    <>
      <div>
        <h3 className="z-name">{t('monero.keysLabel')}</h3>
        <p className="z-note">{t('monero.keysNote')}</p>
      </div>
      <KeysReveal
        key={id}
        words={{ open: t('monero.reveal'), show: t('monero.show') }}
        ask={(password) => keyring.revealMoneroKeys(password, id)}
        closes={false}
      >
        {(keys) => (
          <>
            <SecretRow label={t('monero.address')} value={keys.address} />
            <SecretRow label={t('monero.spendKey')} value={keys.privateSpendKey} />
            <SecretRow label={t('monero.viewKey')} value={keys.privateViewKey} />
            <Notice tone="wait" icon="warn">
              {t('monero.keysWarn')}
            </Notice>
          </>
        )}
      </KeysReveal>
    </>
  )
}
