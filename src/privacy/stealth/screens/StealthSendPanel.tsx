import { useCallback } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { Empty } from '#app/ui/Empty.tsx'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { shortAddress } from '#lib/format/address.ts'
import { TryAgain } from '#messaging/screens/TryAgain.tsx'
import { useMailRead } from '#messaging/screens/useMailRead.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { type StealthRecipient, resolveStealth } from '#privacy/stealth/resolveStealth.ts'

import { StealthSendForm } from './StealthSendForm.tsx'
import { useStealthT } from './texts.ts'

export type StealthSendProps = PanelProps<'stealthsend'> & { portfolio: Portfolio | undefined }

/** Pays somebody at an address that only they can open. A mere name is looked up first. */
export function StealthSendPanel({ recipient, ...props }: StealthSendProps) {
  return typeof recipient === 'string' ? (
    <NamedRecipient {...props} name={recipient} />
  ) : (
    <StealthSendForm {...props} recipient={recipient} />
  )
}

function NamedRecipient({ name: given, ...props }: Omit<StealthSendProps, 'recipient'> & { name: string }) {
  const t = useStealthT()
  const read = useCallback(async (): Promise<{ found: StealthRecipient | null }> => {
    return { found: await resolveStealth(given) }
  }, [given])
  const { value, error, again } = useMailRead(read)
  if (value?.found) return <StealthSendForm {...props} recipient={value.found} />
  const name = /^(0x|st:)/.test(given) ? shortAddress(given) : given
  const title = t('st.send.title', { name })
  return (
    <Panel label={title} onClose={props.onClose}>
      <PanelBar title={title} onClose={props.onClose} />
      {value ? (
        <Empty title={t('st.notSetUp', { name })} />
      ) : error ? (
        <TryAgain text={humanizeError(error, t('st.resolveFailed'))} onClick={again} />
      ) : (
        <>
          <p className="z-note" role="status">
            {t('st.lookingUp', { name })}
          </p>
          <GhostRows count={1} />
        </>
      )}
    </Panel>
  )
}
