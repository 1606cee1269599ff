import { useCallback, useEffect, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { useSettingsStore } from '#app/settings/settings.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { CopyRow } from '#app/ui/CopyRow.tsx'
import { type Action, useAction } from '#app/ui/flow/useAction.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { LinkButton } from '#app/ui/LinkButton.tsx'
import { More } from '#app/ui/More.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Steps } from '#app/ui/Steps.tsx'
import { STEALTH_SCHEME_HYBRID } from '#core/privacy/stealth/stealthSchemes.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { type MailIdentityStatus, mailIdentityStatus } from '#messaging/identity/mailIdentity.ts'
import type { Mailer } from '#messaging/Mailer.ts'
import { mailerOf } from '#messaging/mailerOf.ts'
import { MailKeyTopUp } from '#messaging/screens/MailKeyTopUp.tsx'
import { Onboard } from '#messaging/screens/Onboard.tsx'
import { TryAgain } from '#messaging/screens/TryAgain.tsx'
import { useMailRead } from '#messaging/screens/useMailRead.ts'
import type { FundingTarget } from '#privacy/stealth/funding/monFunding.ts'
import { listMeta, publishMeta } from '#privacy/stealth/publishMeta.ts'
import { type ReceivingStatus, receivingPublished } from '#privacy/stealth/receivingPublished.ts'

import { useStealthT } from './texts.ts'

const STEPS = 3

/** From nothing to a name that can be paid privately: the name, its private address, and what to share. */
export function ReceivingSetUp({
  account,
  onFund,
}: {
  account: WalletAccount
  onFund: (target: FundingTarget) => void
}) {
  const t = useStealthT()
  const mailer = mailerOf(account)
  const rotation = useSettingsStore(({ mail }) => mail.rotation)
  const read = useCallback(() => readStatus(mailer, rotation), [mailer, rotation])
  const { value, error, again } = useMailRead(read)
  // Once shown, it stays until it is done: its last step comes after the publication.
  const [card, setCard] = useState<'shown' | 'done'>()
  if (value && !value.receiving && !card) setCard('shown')
  if (card === 'shown')
    return (
      <>
        <Steps at={1} of={STEPS} />
        <Onboard
          embedded
          account={account}
          title={t('st.onboard.title')}
          lead={t('st.onboard.lead')}
          cta={t('st.onboard.cta')}
          onDone={() => {
            setCard('done')
            again()
          }}
        />
      </>
    )
  if (!value?.receiving)
    return error ? (
      <TryAgain text={humanizeError(error, t('st.unread'))} onClick={again} />
    ) : (
      <GhostRows count={1} />
    )
  const { identity, receiving } = value
  const key = { account, mailer, identity, onDone: again, onFund }
  return receiving.published ? (
    <>
      <NameToShare name={nameOf(identity)} scheme={receiving.scheme} />
      {!receiving.isListed && <ListInRegister {...key} />}
    </>
  ) : (
    <TurnOn {...key} />
  )
}

async function readStatus(
  mailer: Mailer,
  rotation: number,
): Promise<{ identity: MailIdentityStatus; receiving?: ReceivingStatus }> {
  const identity = await mailIdentityStatus(mailer)
  if (identity.publishedBlock === null || identity.rotation !== rotation) return { identity }
  return { identity, receiving: await receivingPublished(mailer) }
}

const nameOf = ({ handle, id }: MailIdentityStatus) => (handle ? `@${handle}` : id ? `#${id}` : undefined)

function NameToShare({ name, scheme }: { name: string | undefined; scheme: bigint }) {
  const t = useStealthT()
  return (
    <>
      {name ? (
        <Rows>
          <CopyRow label={t('st.onShare')} value={name} />
        </Rows>
      ) : (
        <Notice icon="info">{t('st.yourMailId')}</Notice>
      )}
      <p className="z-note">{t(scheme === STEALTH_SCHEME_HYBRID ? 'st.anyonePq' : 'st.anyoneStd')}</p>
    </>
  )
}

interface MailKeyProps {
  account: WalletAccount
  mailer: Mailer
  identity: MailIdentityStatus
  onDone: () => void
  onFund: (target: FundingTarget) => void
}

function TurnOn(props: MailKeyProps) {
  const t = useStealthT()
  const { mailer, identity, onDone } = props
  const action = useAction({ onDone })
  // The post alone is enough to be found. What is left is offered beside the name.
  const isFindable = action.ending?.is === 'partial'
  const reread = useLatestCallback(onDone)
  useEffect(() => {
    if (isFindable) reread()
  }, [isFindable, reread])
  const name = nameOf(identity) ?? t('st.yourName')
  return (
    <>
      <Steps at={2} of={STEPS} />
      <Pane>
        <p className="z-text">{renderRichText(t('st.oneTap', { name }), { b: (words) => <b>{words}</b> })}</p>
        <PaidByMailKey {...props} action={action} write={(onProgress) => publishMeta(mailer, onProgress)}>
          {t('st.turnOn')}
        </PaidByMailKey>
      </Pane>
    </>
  )
}

/** Only helps those who know the key's address and not the name, so it is folded. */
function ListInRegister(props: MailKeyProps) {
  const t = useStealthT()
  const action = useAction({ onDone: props.onDone })
  return (
    <More title={t('st.list')}>
      <div className="z-group">
        <p className="z-note">{t('st.listNote')}</p>
        <PaidByMailKey
          {...props}
          action={action}
          write={(onProgress) => listMeta(props.mailer, onProgress)}
          variant="ghost"
        >
          {t('st.listIt')}
        </PaidByMailKey>
      </div>
    </More>
  )
}

/** A button that writes with the mail key, and the ways to give that key MON for the fee. */
function PaidByMailKey({
  account,
  identity,
  onDone,
  onFund,
  action: { run, blocked, status, problem, ending, reset },
  write,
  variant = 'primary',
  children,
}: MailKeyProps & {
  action: Action<unknown>
  write: (onProgress: OnProgress) => ReturnType<typeof publishMeta>
  variant?: 'primary' | 'ghost'
  children: string
}) {
  const t = useStealthT()
  const fund = () => onFund({ address: identity.mailAddress, label: t('st.label.mailKey'), keepsMon: true })
  return (
    <>
      {problem && <Notice tone={ending?.is === 'unsure' ? 'wait' : 'bad'}>{problem}</Notice>}
      <BigButton
        variant={variant}
        busy={status !== undefined}
        disabled={blocked && !status}
        onClick={() => run(write)}
      >
        {status ?? children}
      </BigButton>
      <p className="z-note">
        {t('st.mailKeyFee', { balance: amountText(identity.gasWei, 18, 6) })}{' '}
        <LinkButton onClick={fund}>{t('st.addMon')}</LinkButton>
      </p>
      <More title={t('st.fromAccount')}>
        <p className="z-note">{t('st.fromAccountNote')}</p>
        <MailKeyTopUp
          account={account}
          onFunded={() => {
            reset()
            onDone()
          }}
        />
      </More>
    </>
  )
}
