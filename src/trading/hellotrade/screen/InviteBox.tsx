import { useState } from 'react'

import { BigButton } from '#app/ui/BigButton.tsx'
import { BigLink } from '#app/ui/BigLink.tsx'
import { Section } from '#app/ui/Section.tsx'
import { TextField } from '#app/ui/TextField.tsx'
import { toast } from '#app/ui/toast.ts'
import { HELLOTRADE } from '#config/deployment/perps.ts'
import { UserError } from '#lib/UserError.ts'
import { applyHelloTradeReferral } from '#trading/hellotrade/client/rest.ts'
import { HELLOTRADE_INVITE_PATTERN } from '#trading/hellotrade/core/markets.ts'

import { useHelloT } from './texts.ts'
import type { HelloTrade } from './useHelloTrade.ts'

export function InviteBox({ hello: { trader, desk, admit } }: { hello: HelloTrade }) {
  const t = useHelloT()
  const [code, setCode] = useState('')
  const apply = () =>
    desk.run(t('hello.status.applying'), async () => {
      if (!HELLOTRADE_INVITE_PATTERN.test(code.trim())) throw new UserError(t('hello.err.codeFormat'))
      await applyHelloTradeReferral(trader, code)
      admit()
      toast(t('hello.toast.inviteOk'), 'positive', 5000)
    })
  return (
    <Section title={t('hello.invite.title')}>
      <div className="z-cols">
        <TextField
          code
          hideLabel
          label={t('hello.invite.placeholder')}
          placeholder={t('hello.invite.placeholder')}
          note={t('hello.invite.body')}
          maxLength={7}
          value={code}
          onChange={(typed) => setCode(typed.toUpperCase())}
          onEnter={code ? apply : undefined}
        />
        <div className="z-pair">
          <BigButton disabled={desk.action.busy || code === ''} onClick={apply}>
            {t('hello.invite.apply')}
          </BigButton>
          <BigLink variant="ghost" href={HELLOTRADE.app}>
            {t('hello.invite.get')}
          </BigLink>
        </div>
      </div>
    </Section>
  )
}
