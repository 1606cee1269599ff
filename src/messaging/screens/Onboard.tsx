import { useCallback, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { Ghost } from '#app/ui/Ghost.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { useCommonT } from '#app/i18n/common.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { mailGasStatus } from '#messaging/identity/mailGas.ts'
import { publishMailKeys } from '#messaging/identity/mailIdentity.ts'
import { mailerOf } from '#messaging/mailerOf.ts'

import { HandleForm } from './HandleForm.tsx'
import { MailKeyTopUp } from './MailKeyTopUp.tsx'
import { useMailT } from './texts.ts'
import { TryAgain } from './TryAgain.tsx'
import { useMailAction } from './useMailAction.ts'
import { useMailRead } from './useMailRead.ts'

interface OnboardProps {
  account: WalletAccount
  /** After the last step, the handle. Keep the card until then, although the keys count as published before. */
  onDone: () => void
  title?: string
  /** Takes the place of the introduction and its points. */
  lead?: string
  cta?: string
  /** Under a heading of its host. */
  embedded?: boolean
}

/** From no messaging keys to published ones and a handle. */
export function Onboard({ account, onDone, title, lead, cta, embedded = false }: OnboardProps) {
  const t = useMailT()
  const mailer = mailerOf(account)
  const [step, setStep] = useState<'intro' | 'funding' | 'handle'>('intro')
  const { busy: isPublishing, run } = useMailAction()
  const publish = () => run(() => publishMailKeys(mailer).then(() => setStep('handle')))
  return (
    <Pane>
      <h3 className={embedded ? 'z-name' : 'z-title'}>{title ?? t('msg.onb.title')}</h3>
      {step === 'intro' && (
        <>
          <p className="z-text">{lead || t('msg.onb.lead')}</p>
          {!lead && (
            <>
              <Notice icon="lock">{t('msg.onb.li1')}</Notice>
              <Notice icon="key">{renderRichText(t('msg.onb.li2'), { b: (words) => <b>{words}</b> })}</Notice>
              <Notice icon="eye">{t('msg.onb.li3')}</Notice>
            </>
          )}
          <BigButton variant="ghost" onClick={() => setStep('funding')}>
            {cta ?? t('msg.onb.cta')}
          </BigButton>
        </>
      )}
      {step === 'funding' &&
        (isPublishing ? (
          <Notice tone="wait">{t('msg.onb.publishing')}</Notice>
        ) : (
          <Funding account={account} onPublish={publish} />
        ))}
      {step === 'handle' && <HandleForm mailer={mailer} onDone={onDone} />}
    </Pane>
  )
}

function Funding({ account, onPublish }: { account: WalletAccount; onPublish: () => void }) {
  const t = useMailT()
  const common = useCommonT()
  const mailer = mailerOf(account)
  const { value: gas, error, again } = useMailRead(useCallback(() => mailGasStatus(mailer), [mailer]))
  const unread = Boolean(error) && (
    <TryAgain text={humanizeError(error, t('msg.onb.gasUnread'))} onClick={again} />
  )
  if (!gas) return unread || <Ghost width={12} />
  const isFunded = gas.gasWei >= gas.publishWei
  return (
    <>
      <h4 className="z-sub">{t('msg.onb.fundTitle')}</h4>
      <p className="z-text">{t('msg.onb.notice')}</p>
      <CopyRow code label={t('msg.onb.address')} value={gas.mailAddress} />
      {unread || (
        <p role="status">
          {t('msg.onb.holds', {
            mon: amountText(gas.gasWei, 18, 6),
            count: gas.messagesLeft.toLocaleString(),
          })}{' '}
          <LinkButton onClick={again}>{common('act.refresh')}</LinkButton>
        </p>
      )}
      {!isFunded && (
        <p className="z-note">{t('msg.onb.publishCost', { mon: amountText(gas.publishWei, 18, 4) })}</p>
      )}
      <MailKeyTopUp account={account} onFunded={again} needWei={gas.publishWei - gas.gasWei} />
      <BigButton missing={isFunded ? null : t('msg.onb.fundFirst')} onClick={onPublish}>
        {t('msg.onb.publish')}
      </BigButton>
    </>
  )
}
