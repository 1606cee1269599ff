import { useCallback, useEffect, useState } from 'react'

import { useCommonT } from '#app/i18n/common.ts'
import { humanizeError } from '#app/i18n/humanizeError.ts'
import { joinSentences } from '#app/i18n/joinSentences.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { Button } from '#app/ui/Button.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Ghost } from '#app/ui/Ghost.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Pane } from '#app/ui/Pane.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { Avatar } from '#app/ui/talk/Avatar.tsx'
import { ToggleRow } from '#app/ui/ToggleRow.tsx'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { formatMon, shortId } from '#social/format/socialTexts.ts'
import { isWalletPersona } from '#social/personas/Persona.ts'
import { personaBalance } from '#social/personas/personaAddress.ts'
import { IdentityStandingCards } from '#social/screens/identity/IdentityStandingCards.tsx'
import { PERSONA_CARDS } from '#social/screens/slots.ts'
import { useIsLive } from '#social/screens/useIsLive.ts'
import { useSection } from '#social/screens/useSection.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { FundSheet } from './FundSheet.tsx'
import { PersonaChoice } from './PersonaChoice.tsx'
import { usePersonaT } from './texts.ts'
import { WithdrawSheet } from './WithdrawSheet.tsx'

const FUNDING_AMOUNTS = ['1', '10']

export function PersonaScreen() {
  const t = usePersonaT()
  const common = useCommonT()
  const { writer } = useSection()
  const { address, persona } = writer
  const { balance, failure, readBalance } = useBalance(address)
  const isWallet = isWalletPersona(persona)
  const name = isWallet ? t('persona.kindWallet') : t('persona.n', { n: persona + 1 })
  const mon = balance !== undefined && formatMon(balance)
  return (
    <>
      <Rows>
        <Row
          mark={address && <Avatar address={address} size={48} />}
          name={name}
          note={address ? shortAddress(address) : '…'}
          {...(address && {
            go: common('act.copy'),
            onClick: () =>
              void copyText(address, t(isWallet ? 'persona.walletAddress' : 'persona.personaAddress')),
          })}
        />
      </Rows>
      <Pane>
        {failure ? (
          <Notice tone="bad" again={readBalance}>
            {failure}
          </Notice>
        ) : (
          <p className="z-head">
            {mon ? (
              t(isWallet ? 'persona.balanceWallet' : 'persona.balancePosting', { amount: mon })
            ) : (
              <Ghost width={8} />
            )}
          </p>
        )}
        {isWallet ? (
          <p className="z-note">
            {renderRichText(t('persona.walletNote'), { b: (words) => <b>{words}</b> })}
          </p>
        ) : (
          <>
            <p className="z-note">{t('persona.about')}</p>
            <p className="z-note">{t('persona.limit')}</p>
          </>
        )}
        {!isWallet && address && (
          <PersonaMoney address={address} name={name} balance={balance} onChanged={readBalance} />
        )}
      </Pane>
      {address && (
        <>
          <IdentityStandingCards key={address} address={address} />
          {PERSONA_CARDS.map((Card, at) => (
            <Card key={`${at} ${address}`} address={address} onChanged={readBalance} />
          ))}
        </>
      )}
      <PersonaChoice />
      <Pictures />
      <People />
    </>
  )
}

function useBalance(address: Hex | undefined) {
  const [read, setRead] = useState<{ of: Hex; balance?: bigint; failure?: string }>()
  const readBalance = useCallback(() => {
    if (!address) return
    personaBalance(address).then(
      (balance) => setRead({ of: address, balance }),
      (error: unknown) => setRead({ of: address, failure: humanizeError(error) }),
    )
  }, [address])
  useEffect(readBalance, [readBalance])
  const { balance, failure } = read?.of === address ? (read ?? {}) : {}
  return { balance, failure, readBalance }
}

function PersonaMoney({
  address,
  name,
  balance,
  onChanged,
}: {
  address: Hex
  name: string
  balance: bigint | undefined
  onChanged: () => void
}) {
  const t = usePersonaT()
  const { account } = useSection()
  const isLive = useIsLive()
  const [open, setOpen] = useState<string>()
  const close = () => {
    setOpen(undefined)
    onChanged()
  }
  return (
    <>
      <p className="z-note">{joinSentences(isLive && t('fund.note'), t('persona.onlyMon'))}</p>
      <div className="z-pair">
        {isLive &&
          account.evmAddress &&
          FUNDING_AMOUNTS.map((amount) => (
            <Button key={amount} intent="ghost" icon="plus" onClick={() => setOpen(amount)}>
              {t('fund.amount', { amount })}
            </Button>
          ))}
        <Button intent="ghost" disabled={!balance} onClick={() => setOpen('withdraw')}>
          {t('withdraw.title')}
        </Button>
      </div>
      {open === 'withdraw' && <WithdrawSheet address={address} onClose={close} />}
      {open && open !== 'withdraw' && (
        <FundSheet address={address} amount={open} name={name} onClose={close} />
      )}
    </>
  )
}

function Pictures() {
  const t = usePersonaT()
  const on = useSocialStore((store) => store.autoPictures)
  return (
    <Section title={t('pictures.title')}>
      <Rows>
        <ToggleRow
          on={on}
          onChange={useSocialStore.getState().setAutoPictures}
          label={t('pictures.toggle')}
          note={t('pictures.note')}
        />
      </Rows>
    </Section>
  )
}

/** Whom the person follows, and whom they don't want to see. */
function People() {
  const t = usePersonaT()
  const { following, blocked, unfollow, unblock } = useSocialStore()
  const lists = [
    {
      of: following,
      title: t('following.title', { n: following.length }),
      go: t('following.unfollow'),
      end: unfollow,
    },
    { of: blocked, title: t('blocked.title', { n: blocked.length }), go: t('blocked.unblock'), end: unblock },
  ]
  return lists.map(
    ({ of, title, go, end }) =>
      of.length > 0 && (
        <Section key={go} title={title}>
          <Rows>
            {of.map((address) => (
              <Row
                key={address}
                mark={<Avatar address={address} />}
                name={<span className="z-mono">{shortId(address)}</span>}
                go={go}
                onClick={() => end(address)}
              />
            ))}
          </Rows>
        </Section>
      ),
  )
}
