import { Icon } from '#app/ui/Icon.tsx'
import { shortAddress } from '#lib/format/address.ts'
import { isVerifiedToken } from '#portfolio/core/tokenTrust.ts'

import { usePickerT } from './texts.ts'

export function TrustBadge({
  chainId,
  address,
  className = '',
}: {
  chainId: string
  address: string
  className?: string
}) {
  const t = usePickerT()
  const verified = isVerifiedToken(chainId, address)
  return (
    <span className={`z-trust ${className}`} data-tone={verified ? 'good' : 'wait'}>
      <b>
        <Icon name={verified ? 'check' : 'warn'} />
        {t(verified ? 'trust.verified' : 'trust.unverified')}
      </b>
      <span>
        <i>{' · '}</i>
        {address === 'native' ? (
          t('trust.networkCoin')
        ) : (
          <span className="z-mono" title={address}>
            {shortAddress(address)}
          </span>
        )}
      </span>
    </span>
  )
}
