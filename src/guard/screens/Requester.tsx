import { useAccountName } from '#app/session/useAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Tag } from '#app/ui/Tag.tsx'
import { clipText } from '#guard/core/clipText.ts'
import { accountOf, familiesOf } from '#guard/pipeline/runSiteRequest.ts'
import type { DappRequest } from '#guard/pipeline/useSiteQueue.ts'
import { FAMILIES } from '#guard/requests/siteRequest.ts'
import { shortAddress } from '#lib/format/address.ts'
import { isSilent } from '#lib/http/serviceFetch.ts'

import { SiteFacts } from './SiteFacts.tsx'
import { useDappT } from './texts.ts'

const BADGE_TONES = { verified: 'good', unverified: 'wait', mismatch: 'bad' } as const
/** Longer than any origin: its end says which site it is, and is never cut. */
const MAX_ORIGIN = 300

/** Who asks, and of which account. */
export function Requester({ entry }: { entry: DappRequest }) {
  const t = useDappT()
  const wallet = useWalletStore()
  const nameOf = useAccountName()
  const { origin, peer } = entry.call
  const account = accountOf(entry, wallet)
  const addresses = familiesOf(entry.call)
    .map((one) => shortAddress(account?.[FAMILIES[one].address], 8, 6))
    .filter(Boolean)
  return (
    <Pane>
      <div>
        {peer?.icon?.startsWith('https://') && !isSilent('image') && (
          <img className="z-site__icon" src={peer.icon} alt="" referrerPolicy="no-referrer" />
        )}
        <p className="z-sub">{t('dappApproval.requestedBy')}</p>
        <p className="z-name z-site__origin">
          {origin ? clipText(origin, MAX_ORIGIN) : t('dappApproval.unknownSite')}{' '}
          {peer && <Tag tone={BADGE_TONES[peer.badge]}>{t(`connect.${peer.badge}`)}</Tag>}
        </p>
        {peer && !origin?.endsWith(peer.name) && (
          <p className="z-note z-site__origin">{clipText(peer.name, 60)}</p>
        )}
      </div>
      {account && (
        <SiteFacts
          facts={[
            {
              label: t('dappApproval.account'),
              value: [nameOf(account), ...addresses].join(addresses.length > 1 ? '\n' : ' · '),
            },
          ]}
        />
      )}
      {account && account.id !== wallet.account?.id && (
        <Notice icon="info">{t('dappApproval.otherAccount')}</Notice>
      )}
    </Pane>
  )
}
