import { BigButton } from '#app/ui/BigButton.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { namedChain } from '#core/chains/namedChain.ts'
import type { RequestPayload } from '#send/pay/core/payLink.ts'
import { requestSum } from '#send/pay/core/requestSum.ts'
import { LinkLead } from '#send/pay/links/LinkLead.tsx'

import { usePayPageT } from './texts.ts'

export function RequestPage({ payload, onOpen }: { payload: RequestPayload; onOpen: () => void }) {
  const t = usePayPageT()
  const { payee, amount, memo, to, asset = 'USDC' } = payload
  return (
    <>
      <LinkLead
        title={payee ? t('payPage.requests', { payee }) : t('payPage.request')}
        sum={requestSum(amount)}
        memo={memo}
      />
      <BigButton onClick={onOpen}>{t('payPage.payWith')}</BigButton>
      {Object.keys(to).length > 0 && <p className="z-text">{t('payPage.otherWallet', { asset })}</p>}
      <Rows>
        {Object.entries(to).map(([chain, address]) => {
          const { id, name = '' } = namedChain(chain) ?? {}
          // aUSD is asked for on Monad only.
          const label = asset === 'aUSD' && id !== 'monad' ? `${name} · USDC` : name
          return <CopyRow key={chain} label={label} value={address} code />
        })}
      </Rows>
    </>
  )
}
