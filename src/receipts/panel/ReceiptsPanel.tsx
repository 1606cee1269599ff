/*
 * Shows the stored agent receipts with their totals and what can be done with them: prove a range,
 * export, anchor, delete or clear. `useReceipts` supplies the list, which feeds the summary, the
 * paged rows and the proof section. The panel itself holds which row is unfolded and, through
 * `useAnchoring`, which receipt is being anchored, so that the other rows can block their buttons
 * meanwhile. Clearing asks for a confirmation in a sheet first.
 */
import { useMemo, useState } from 'react'

import { usePanelName } from '#app/guide/features/panelNames.ts'
import { useCommonT } from '#app/i18n/common.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import type { PanelProps } from '#app/navigation/PanelArgs.ts'
import { BigButton } from '#app/ui/BigButton.tsx'
import { BottomSheet } from '#app/ui/BottomSheet.tsx'
import { copyText } from '#app/ui/copyText.ts'
import { Empty } from '#app/ui/Empty.tsx'
import { troubleOf } from '#app/ui/flow/endingOf.ts'
import { statusT } from '#app/ui/flow/statusTexts.ts'
import { tellTrouble } from '#app/ui/flow/tellTrouble.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { PagedRows } from '#app/ui/PagedRows.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Title } from '#app/ui/Title.tsx'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'
import { WALLET_AGENT_ID } from '#config/deployment/agentIdentity.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { shortAddress } from '#lib/format/address.ts'
import { anchorReceipt } from '#receipts/anchor/anchorReceipt.ts'
import { silentPayerFor } from '#receipts/anchor/silentPayerFor.ts'
import { MANUAL_HASH } from '#receipts/core/manualHash.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { agentExplorerLink } from '#receipts/identity/agentLinks.ts'
import { clearReceipts } from '#receipts/receiptStore.ts'

import { ProofSection } from './ProofSection.tsx'
import { provableReceipts } from './provableRuns.ts'
import { ReceiptRow } from './ReceiptRow.tsx'
import { usePanelT } from './texts.ts'
import { useReceipts } from './useReceipts.ts'

export function ReceiptsPanel({ account, onClose }: PanelProps<'receipts'>) {
  const t = usePanelT()
  const title = usePanelName()('receipts')
  const receipts = useReceipts()
  // One id for the whole list, so unfolding a row folds the one that was open.
  const [openId, setOpenId] = useState<string>()
  const anchoring = useAnchoring(account)
  // The order of the tests matters: `undefined` means still loading and has no length, and
  // `'unreadable'` is a string whose length of 10 would pass for a filled list. While `r1` is
  // being anchored, its row gets the step text and the others get `true`. With nothing running,
  // the id is undefined and the rows get `false`.
  return (
    <Panel label={title} onClose={onClose}>
      <PanelBar title={title} onClose={onClose} />
      {account.evmAddress && (
        <p className="z-text">
          {renderRichText(t('receipts.intro', { address: unbroken(account.evmAddress) }), SPANS)}
        </p>
      )}
      {receipts === undefined ? (
        <GhostRows />
      ) : receipts === 'unreadable' ? (
        <Notice tone="bad">{t('receipts.unreadable')}</Notice>
      ) : receipts.length === 0 ? (
        <Empty title={t('receipts.empty')} text={t('receipts.emptyText')} />
      ) : (
        <>
          <Summary receipts={receipts} />
          <PagedRows items={receipts}>
            {(receipt) => (
              <ReceiptRow
                key={receipt.id}
                receipt={receipt}
                open={openId === receipt.id}
                onToggle={(open) => setOpenId(open ? receipt.id : undefined)}
                anchoring={anchoring.id === receipt.id ? anchoring.step : anchoring.id !== undefined}
                onAnchor={() => anchoring.start(receipt)}
              />
            )}
          </PagedRows>
          <ClearAll />
        </>
      )}
    </Panel>
  )
}

/** In a sentence, a line could end after the dots. */
const unbroken = (address: string | undefined) => `<nobr>${shortAddress(address)}</nobr>`
/**
 * Draws what `unbroken` wraps, so both have to use the same tag name.
 */
const SPANS = { nobr: (text: string) => <span className="z-money">{text}</span> }

function Summary({ receipts }: { receipts: readonly AgentReceipt[] }) {
  const t = usePanelT()
  // Stays true when `provable` runs empty, so the section comes back with the next provable
  // receipt. Hiding it unmounts `ProofSection`, which aborts a proof in progress.
  const [isProving, setIsProving] = useState(false)
  // It hashes every receipt.
  const provable = useMemo(() => provableReceipts(receipts), [receipts])
  // The totals overlap: a receipt that is approved, signed and anchored counts in all three.
  const count = (fits: (receipt: AgentReceipt) => boolean) => receipts.filter(fits).length
  const copied = receipts.length === 1 ? 'receipts.copied.receipts.one' : 'receipts.copied.receipts.other'
  // The export takes the whole list, including receipts that can't be proven.
  return (
    <div className="z-stack">
      <p>
        {t('receipts.stats', {
          count: receipts.length,
          approved: count(({ decision }) => decision.status === 'approved'),
          signed: count(({ signer }) => signer !== undefined),
          anchored: count(({ anchor }) => anchor !== undefined),
        })}
      </p>
      <p className="z-note">
        {renderRichText(t('receipts.manualInForce', { hash: unbroken(MANUAL_HASH) }), SPANS)}{' '}
        {WALLET_AGENT_ID > 0n &&
          renderRichText(t('receipts.agentIs', { id: WALLET_AGENT_ID }), {
            // The new tab gets neither a handle on this window nor a referrer.
            a: (text) => (
              <a href={agentExplorerLink(WALLET_AGENT_ID)} target="_blank" rel="noopener noreferrer">
                {text}
              </a>
            ),
          })}
      </p>
      <div className="z-pair">
        {provable.length > 0 && (
          <BigButton variant="ghost" expanded={isProving} onClick={() => setIsProving(!isProving)}>
            {t(isProving ? 'receipts.hideProof' : 'receipts.proveRange')}
          </BigButton>
        )}
        <BigButton
          variant="ghost"
          icon="copy"
          onClick={() => void copyText(JSON.stringify(receipts, null, 2), t(copied, { n: receipts.length }))}
        >
          {t('receipts.exportAll')}
        </BigButton>
      </div>
      {isProving && provable.length > 0 && <ProofSection provable={provable} />}
    </div>
  )
}

function ClearAll() {
  const t = usePanelT()
  const common = useCommonT()
  const [asking, setAsking] = useState(false)
  const close = () => setAsking(false)
  return (
    <>
      <BigButton variant="plain" onClick={() => setAsking(true)}>
        {t('receipts.clearAll')}
      </BigButton>
      {asking && (
        <BottomSheet onClose={close}>
          <Title text={t('receipts.confirmClearText')}>{t('receipts.confirmClear')}</Title>
          <BigButton
            variant="bad"
            onClick={() => {
              // The sheet goes first. Clearing isn't awaited, so a slow store can't hold the sheet
              // open.
              close()
              void clearReceipts()
            }}
          >
            {t('receipts.clearAll')}
          </BigButton>
          <BigButton variant="plain" onClick={close}>
            {common('act.cancel')}
          </BigButton>
        </BottomSheet>
      )}
    </>
  )
}

/** One receipt at a time. It goes on when the panel is closed, and the toast still tells how it ended. */
function useAnchoring(account: PanelProps<'receipts'>['account']) {
  const t = usePanelT()
  // Without an `id` nothing is being anchored, which frees the buttons of the rows.
  const [now, setNow] = useState<{ id?: string; step: string }>({ step: '' })
  const { run } = useRun()
  const start = (receipt: AgentReceipt) => {
    // Id and step are set together, so the text lands on the row of the receipt it is about.
    const tell = (step: string) => setNow({ id: receipt.id, step })
    const anchor = async () => {
      // Told before the payer is looked up, so the button is busy during that wait too.
      tell(t('receipts.checking'))
      // Unlike the background pass, a press may set the account up for the sponsor.
      const payer = (await silentPayerFor(account.evmAddress)) ?? 'sponsored'
      const hash = await anchorReceipt(receipt, { account, keyring }, payer, {
        // A text in `doing` wins over the one made from `step`, as the default applies just when
        // `doing` is undefined. A report with neither leaves the last text in place.
        onProgress: ({ step, doing = step && statusT(step) }) => doing && tell(doing),
      })
      toast(t('receipts.anchoredToast', { hash: shortAddress(hash) }), 'positive')
    }
    // The catch turns a failure into a message, and the last step clears the id after either
    // ending; without it the anchor buttons would stay blocked. `tell` is first called inside
    // `run`, so a start that `run` doesn't carry out leaves the shown step alone.
    void run(() =>
      anchor()
        .catch((error: unknown) => tellTrouble(troubleOf(error, t('receipts.anchorFailed'))))
        .finally(() => setNow({ step: '' })),
    )
  }
  return { ...now, start }
}
