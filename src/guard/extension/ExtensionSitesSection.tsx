import { useQuery } from '@tanstack/react-query'

import { useCommonT } from '#app/i18n/common.ts'
import { extensionRuntime } from '#app/session/platform/extensionRuntime.ts'
import { Button } from '#app/ui/Button.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { useDappT } from '#guard/screens/texts.ts'
import { shortAddress } from '#lib/format/address.ts'

import {
  type ConnectedSite,
  EXTENSION_SITES_KEY,
  listExtensionSites,
  revokeExtensionSite,
} from './extensionSites.ts'
import { useExtSitesT } from './texts.ts'

export function ExtensionSitesSection() {
  return extensionRuntime() ? <Sites /> : null
}

function Sites() {
  const t = useExtSitesT()
  const common = useCommonT()
  const dappT = useDappT()
  const { data: sites } = useQuery({
    queryKey: EXTENSION_SITES_KEY,
    queryFn: listExtensionSites,
    staleTime: 0,
    networkMode: 'always',
  })
  return (
    <Section title={t('shared.connectedSites')}>
      {sites?.length ? (
        <Rows label={t('shared.connectedSites')}>
          {sites.map((site) => (
            <div key={site.origin} className="z-row-and-key" role="group" aria-label={site.origin}>
              <Row
                icon="globe"
                bare
                name={<span className="z-site__origin">{site.origin.replace(/^https?:\/\//, '')}</span>}
                note={accountsOf(site) || t('extSites.noAccounts')}
                wholeNote
              />
              <Button intent="plain" onClick={() => void revokeExtensionSite(site.origin)}>
                {dappT('shared.revoke')}
              </Button>
            </div>
          ))}
        </Rows>
      ) : (
        <p className="z-note">{sites ? t('extSites.none') : common('common.loading')}</p>
      )}
    </Section>
  )
}

const accountsOf = ({ accounts, near, solana }: ConnectedSite) =>
  [
    ...accounts.map((address) => shortAddress(address)),
    near && `NEAR\u00a0${shortAddress(near)}`,
    solana && `Solana\u00a0${shortAddress(solana)}`,
  ]
    .filter(Boolean)
    .join(' · ')
