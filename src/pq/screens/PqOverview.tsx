import { useCommonT } from '#app/i18n/common.ts'
import { usePanels } from '#app/navigation/usePanels.ts'
import { AddressBlock } from '#app/ui/AddressBlock.tsx'
import { AmountLead } from '#app/ui/AmountLead.tsx'
import { BigButton } from '#app/ui/BigButton.tsx'
import { Columns } from '#app/ui/Columns.tsx'
import { type FactList, Facts } from '#app/ui/Facts.tsx'
import { Footer } from '#app/ui/Footer.tsx'
import { Money } from '#app/ui/Money.tsx'
import { Notice } from '#app/ui/Notice.tsx'
import { Panel } from '#app/ui/Panel.tsx'
import { PanelBar } from '#app/ui/PanelBar.tsx'
import { Row, type RowProps } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { PQ_HOT_KEY_MAX_USES } from '#core/pq/pqNetworks.ts'
import { formatAmount } from '#lib/format/amount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { usePqT } from '#pq/texts.ts'

import { leadOf } from './leadOf.tsx'
import { PqNewness } from './PqNewness.tsx'
import type { PqHolder } from './PqTokenField.tsx'
import { coinSum, sumOf } from './sums.ts'

/** Something to do with the account beside paying from it. */
export interface PqWay<Task> extends Pick<RowProps, 'icon' | 'name' | 'note' | 'pinned'> {
  readonly task: Task
}

interface PqOverviewProps<Task> {
  view: PqHolder
  portfolio: Portfolio | undefined
  words: { title: string; address: string; addressNote: string; tokens: string; payerNote: string }
  holds: {
    address: string
    /** What is held of the network's own coin. */
    raw: bigint
    /** The same in the main account, which pays the fees. */
    payerRaw: bigint | undefined
    /** What that one must keep, or nobody could pay from this account. */
    payerNeed: bigint
    /** The everyday key, once there is one on the network. */
    hotKey: { hotIndex: number; hotUses: number } | undefined
  }
  facts?: FactList
  ways: readonly (PqWay<NoInfer<Task>> | false)[]
  canSwap?: boolean
  onTask: (task: Task | 'send' | 'swap') => void
  onClose: () => void
}

/** What an account with post-quantum keys holds, its address, and the ways on. */
export function PqOverview<Task extends string>({
  view: { chain, coin, tokens, isMissingTokens },
  portfolio,
  words,
  holds: { address, raw, payerRaw, payerNeed, hotKey },
  facts,
  ways,
  canSwap = true,
  onTask,
  onClose,
}: PqOverviewProps<Task>) {
  const t = usePqT()
  const common = useCommonT()
  const { has, open } = usePanels()
  const holding = portfolio?.rows.find((row) => row.chainId === chain.id && row.token.address === 'native')
  // Without this coin in the main account the send screen would offer any other, also of networks where nobody can open
  // the address.
  const fund = () =>
    holding && holding.ui > 0
      ? open('send', { initial: holding, initialTo: address, keepRaw: payerNeed })
      : open('receive', { initialChain: chain.id })
  const isEmpty = raw === 0n && tokens.length === 0 && !isMissingTokens && has('send')
  const canAdd = !isEmpty && has('send')
  const rows = ways.filter((way) => way !== false)
  return (
    <Panel label={words.title} onClose={onClose}>
      <PanelBar title={words.title} note={t('subtitle', { network: chain.name })} onClose={onClose} />
      <Columns>
        <div className="z-group">
          <AmountLead {...leadOf(raw, coin, portfolio)} />
          <AddressBlock label={words.address} address={address} note={words.addressNote} oneOfMany />
        </div>
        <div className="z-group">
          <PqNewness />
          {isMissingTokens && <Notice tone="bad">{t('tokensMissing')}</Notice>}
          {tokens.length > 0 && (
            <Section title={words.tokens}>
              <Rows>
                {tokens.map((token) => (
                  <Row
                    key={token.address}
                    mark={<TokenMark {...token} />}
                    name={token.symbol}
                    value={sumOf(token.raw, token)}
                  />
                ))}
              </Rows>
            </Section>
          )}
          {(canAdd || rows.length > 0) && (
            <Rows>
              {canAdd && <Row icon="plus" name={t('fund', coin)} go onClick={fund} />}
              {rows.map(({ task, ...row }) => (
                <Row key={task} {...row} go onClick={() => onTask(task)} />
              ))}
            </Rows>
          )}
          <Facts
            pane
            facts={{
              [t('main')]: (
                <>
                  <Money>{coinSum(payerRaw, chain)}</Money>
                  <small>{words.payerNote}</small>
                </>
              ),
              ...facts,
              [t('key')]: hotKey
                ? t('keyUses', {
                    index: hotKey.hotIndex + 1,
                    used: formatAmount(hotKey.hotUses),
                    max: formatAmount(PQ_HOT_KEY_MAX_USES),
                  })
                : t('keyNew'),
            }}
          />
        </div>
      </Columns>
      <Footer stays>
        {isEmpty ? (
          <BigButton onClick={fund}>{t('fund', coin)}</BigButton>
        ) : (
          <div className={canSwap ? 'z-pair' : undefined}>
            <BigButton onClick={() => onTask('send')}>{common('act.send')}</BigButton>
            {canSwap && (
              <BigButton variant="ghost" onClick={() => onTask('swap')}>
                {common('act.swap')}
              </BigButton>
            )}
          </div>
        )}
      </Footer>
    </Panel>
  )
}
