/*
 * Shows one of four things for an account: an upgrade that has to come first, the balance with its
 * actions, a notice for an imported account, or the set-up. `useShieldedWallet` holds the state
 * that decides it, and successful replies of the engine are told back to it, which moves the sheet
 * on. Setting up and upgrading share one path: ask for the phrase, call the engine, then show the
 * failure or let the wallet lead elsewhere. Sending has a screen of its own, which replaces this
 * one while it is open.
 */
import { useState } from 'react'

import { useBusyClose } from '#app/session/useBusyClose.ts'
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { AmountLead } from '#app/ui/AmountLead.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { Facts } from '#app/ui/Facts.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { useRun } from '#app/ui/useRun.ts'
import { ZcashIcon } from '#app/ui/ZcashIcon.tsx'
import { hdAccountNumber } from '#keyring/core/hdAccountNumber.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { formatAmount } from '#lib/format/amount.ts'

import { ShieldedSend } from './ShieldedSend.tsx'
import { useShieldedT } from './texts.ts'
import { usePhrase } from './usePhrase.tsx'
import { failureText, type ShieldedWallet, useShieldedWallet } from './useShieldedWallet.ts'
import { type NativeReply, zcashNative } from './zcashNative.ts'
import { zecText } from './zecText.ts'

/** Shielded Zcash in the Android app: the engine there holds the money, this is its only screen. */
export function ZcashShieldedSheet({ account, onClose }: { account: WalletAccount; onClose: () => void }) {
  const t = useShieldedT()
  // Undefined for an imported account, which can neither be set up nor send from here. Compared
  // with undefined below, as 0 is a number too.
  const hdIndex = hdAccountNumber(account.id)
  const wallet = useShieldedWallet(account)
  const phrase = usePhrase(account.walletId)
  const [error, setError] = useState<string>()
  const [isSending, setIsSending] = useState(false)
  const { busy, run } = useRun({ onStart: () => setError(undefined) })
  const close = useBusyClose(onClose, busy)

  /** One call that needs the phrase. `use` is done with it when it returns. */
  const withPhrase = (why: string, fallback: string, use: (words: string) => Promise<NativeReply>) =>
    void run(async () => {
      // Undefined means that the person backed out: the engine isn't called and no error is shown.
      const words = await phrase.ask(why, t('zs.confirmPassword'))
      if (words === undefined) return
      const reply = await use(words)
      // A refusal that is solved on another page needs no error here. For the rest, the fallback
      // stands in when the reply gives no text fit to show.
      if (!reply.ok && !wallet.leadsAway(reply)) setError(failureText(reply, fallback))
    })
  const setUp = (index: number) =>
    withPhrase(t('zs.setup.why'), t('zs.err.setup'), async (words) => {
      const reply = await zcashNative.addAccount(words, index)
      // Linked only once the engine has the account. The new `engineId` is what turns the set-up
      // into the balance.
      if (reply.ok) wallet.link(reply.account)
      return reply
    })
  const upgrade = () =>
    withPhrase(t('zs.upgrade.why'), t('zs.err.upgrade'), async (words) => {
      const reply = await zcashNative.upgrade(words)
      if (reply.ok) wallet.upgraded()
      return reply
    })

  const { engineId, needsUpgrade } = wallet
  // Sending needs all of this at once. If the engine id goes or an upgrade falls due meanwhile,
  // the sheet shows that in place of the form.
  if (isSending && engineId && hdIndex !== undefined && !needsUpgrade)
    return (
      <ShieldedSend
        account={account}
        engineId={engineId}
        hdIndex={hdIndex}
        wallet={wallet}
        onClose={() => setIsSending(false)}
      />
    )
  return (
    <Panel label={t('zs.title')} onClose={close}>
      <PanelBar
        mark={<ZcashIcon size={44} />}
        title={t('zs.title')}
        note={t('zs.sub')}
        onClose={close}
        closeDisabled={busy}
      />
      {error && <Notice tone="bad">{error}</Notice>}
      {needsUpgrade ? (
        <Step text={t('zs.upgrade.lead')} button={t('zs.upgrade.button')} busy={busy} onClick={upgrade} />
      ) : engineId ? (
        <Holding wallet={wallet} busy={busy} onSend={() => setIsSending(true)} />
      ) : hdIndex === undefined ? (
        <Notice icon="key">{t('zs.imported')}</Notice>
      ) : (
        <Step
          text={t('zs.setup.lead')}
          button={t('zs.setup.button')}
          busy={busy}
          onClick={() => setUp(hdIndex)}
        />
      )}
      {phrase.sheet}
    </Panel>
  )
}

function Step(props: { text: string; button: string; busy: boolean; onClick: () => void }) {
  return (
    <>
      <p className="z-text">{props.text}</p>
      <Footer>
        <BigButton busy={props.busy} onClick={props.onClick}>
          {props.button}
        </BigButton>
      </Footer>
    </>
  )
}

/**
 * The balance, the address and the way to sending. Sending waits for a ready summary and for a
 * scan that has ended without an error, so that it doesn't start from an old balance.
 */
function Holding({ wallet, busy, onSend }: { wallet: ShieldedWallet; busy: boolean; onSend: () => void }) {
  const t = useShieldedT()
  const { summary, isSyncing, syncError } = wallet
  // Until the summary is ready the amount is a dash, as a 0 would read as an empty wallet.
  // TypeScript carries this check over to `summary`, so it must stay a const.
  const isReady = summary?.ready === true
  const block = (height: number) => formatAmount(height, 0)
  // A running scan outranks the error of the last one. Any text here also shuts the send button.
  const waits = isSyncing ? t('zs.send.waiting') : syncError ? t('zs.send.resyncFirst') : undefined
  return (
    <>
      <Columns>
        <section className="z-group" aria-label={t('zs.bal.title')}>
          <AmountLead
            label={t('zs.bal.title')}
            mark={null}
            amount={isReady ? zecText(summary.ironwood) : '—'}
            symbol="ZEC"
          />
          <Facts
            pane
            facts={{
              [t('zs.bal.legacy')]: Boolean(summary?.legacy) && `${zecText(summary?.legacy ?? 0n)} ZEC`,
              [t('zs.bal.pending')]: Boolean(summary?.pending) && `${zecText(summary?.pending ?? 0n)} ZEC`,
              [t('zs.bal.scan')]: isSyncing
                ? t('zs.bal.syncing')
                : isReady &&
                  t('zs.bal.scanned', { scanned: block(summary.scanned), tip: block(summary.tip) }),
            }}
          />
          {syncError && <Notice tone="wait">{syncError}</Notice>}
        </section>
        <AddressBlock
          label={t('zs.addr.label')}
          address={wallet.address}
          note={t('zs.addr.note')}
          oneOfMany
        />
      </Columns>
      <Footer stays note={waits ?? '\u00a0'}>
        <BigButton disabled={!isReady || busy || waits !== undefined} onClick={onSend}>
          {t('zs.send.title')}
        </BigButton>
        <BigButton variant="ghost" disabled={isSyncing || busy} onClick={() => void wallet.sync()}>
          {t('zs.resync')}
        </BigButton>
      </Footer>
    </>
  )
}
