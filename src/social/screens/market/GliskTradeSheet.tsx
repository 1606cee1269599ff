/*
 * Buys or sells copies of one glisk at a price that is kept fresh. Side and count go to
 * useLiveQuote, and its quote drives the amounts, the warnings and whether the trade can be
 * confirmed. The quote on screen at that moment is passed on to the trade, and the words of the
 * later celebration are fixed before the action starts. A sale pays in MON or in $ZELVAR, and the
 * quote can force the second.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { joinSentences } from '#app/i18n/joinSentences.ts'
import { renderRichText } from '#app/i18n/renderRichText.tsx'
import { AmountLead } from '#app/ui/AmountLead.tsx'
import { Check } from '#app/ui/Check.tsx'
import { CountStepper } from '#app/ui/CountStepper.tsx'
import { useAction } from '#app/ui/flow/useAction.ts'
import { Notice } from '#app/ui/Notice.tsx'
import { market } from '#config/deployment/market.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { shortAddress } from '#lib/format/address.ts'
import { TokenMark } from '#portfolio/TokenMark.tsx'
import { showSocialFx } from '#social/celebrate/showSocialFx.ts'
import { formatMon } from '#social/format/socialTexts.ts'
import { formatGliskAmount } from '#social/market/gliskTexts.ts'
import { type Glisk, type GliskQuote, quoteGliskBuy, quoteGliskSell } from '#social/market/readGlisks.ts'
import {
  buyGlisk,
  carriedFor,
  leastFor,
  sellGlisk,
  sellGliskForZelvar,
  tooMuchAtOnce,
} from '#social/market/tradeGlisk.ts'
import { isWalletPersona } from '#social/personas/Persona.ts'
import { Points } from '#social/screens/sales/Points.tsx'
import { useSaleT } from '#social/screens/sales/texts.ts'
import { usePersonaBalance } from '#social/screens/sales/usePersonaBalance.ts'
import { WriteSheet } from '#social/screens/sales/WriteSheet.tsx'
import { useSection } from '#social/screens/useSection.ts'

import { useGliskT } from './texts.ts'

/**
 * Bounds a single purchase. With a cap of 1000 and a supply of 970 the stepper goes up to 30, and
 * with a supply of 100 it stops at 50. A sale is bounded by the holding alone.
 */
const MOST_AT_ONCE = 50
const QUOTE_EVERY_MS = 8000

export function GliskTradeSheet({
  side,
  glisk,
  held,
  onClose,
}: {
  side: 'buy' | 'sell'
  glisk: Glisk
  held: number
  onClose: () => void
}) {
  const t = useGliskT()
  const sale = useSaleT()
  const { account, writer } = useSection()
  const balance = usePersonaBalance()
  const [count, setCount] = useState(1)
  const [wantsZelvar, setWantsZelvar] = useState(false)
  // Filled when the trade starts and read in onDone, so the message tells the amount that was
  // confirmed, whatever the quote has become by then.
  const [told, setTold] = useState({ title: '', sub: '' })
  const action = useAction({
    onDone: () => {
      showSocialFx(told.title, told.sub)
      onClose()
    },
  })
  const { busy, blocked } = action
  const { id, cap, supply, author } = glisk
  const isBuy = side === 'buy'
  // `busy` stops the polling, which is why the action has to be set up above this call.
  const { quote, failed, refresh } = useLiveQuote(side, id, count, busy)

  // Picks only the sentence beside the $ZELVAR box and has no part in how the sale is paid.
  const links = isWalletPersona(writer.persona) ? 'gls.trade.exitOwn' : 'gls.trade.exitSkip'
  // Tests for exactly zero, so a quote that is still missing does not pass for a sale without MON.
  const isPoolDown = !isBuy && quote?.mon === 0n
  // The user's wish and the forced case are kept apart. If MON returns to the quote, the box falls
  // back to what the user had chosen.
  const takesZelvar = !isBuy && (wantsZelvar || isPoolDown)
  // Asks for 2 percent more than the quote: a price of 100 needs a balance of 102. An unknown
  // balance does not count as short. The value can also be undefined, hence the comparison with
  // true further down.
  const isShort = isBuy && quote && balance !== undefined && balance < quote.mon + quote.mon / 50n
  // Not a mere flag: what tooMuchAtOnce returns is rendered as the notice, and it also blocks the
  // confirmation. It takes precedence over the notice about a short balance.
  const tooMuch = isBuy && quote && tooMuchAtOnce(quote.mon)
  const mon = quote && formatGliskAmount(quote.mon)
  const zelvar = quote && formatGliskAmount(quote.zelvar)

  // Names the limit of the trade and not the quoted price: the most for a purchase, from
  // carriedFor, or the least for a sale, from leastFor. It is left out when the sale pays in
  // $ZELVAR.
  const bound = (shown: bigint) =>
    isBuy
      ? t('gls.trade.atMost', { amount: formatGliskAmount(carriedFor(shown)) })
      : t('gls.trade.atLeast', { amount: formatGliskAmount(leastFor(shown)) })

  // `shown` is the quote that was confirmed, and it travels with the count to the trade function.
  // The amounts in the message come from the same render, so both speak of one price.
  const trade = (shown: GliskQuote) => {
    const amounts = { mon: `${mon} MON`, zelvar: t('gls.soldZelvarSub', { amount: zelvar ?? '' }) }
    if (takesZelvar) setTold({ title: t('gls.soldZelvar'), sub: amounts.zelvar })
    else if (count === 1) setTold({ title: t(isBuy ? 'gls.bought.one' : 'gls.sold.one'), sub: amounts.mon })
    else
      setTold({
        title: t(isBuy ? 'gls.bought.other' : 'gls.sold.other', { n: count }),
        sub: amounts.mon,
      })
    action.run(async (onProgress) => {
      // sellGliskForZelvar is first called with the receiving address and returns a function that
      // takes the same arguments as sellGlisk. When buying, `takesZelvar` is false and `sell` goes
      // unused.
      const sell = takesZelvar ? sellGliskForZelvar(account.evmAddress as Hex) : sellGlisk
      const outcome = await (isBuy ? buyGlisk : sell)(writer, id, count, shown, { onProgress })
      // An outcome other than done asks for a new price at once instead of at the next poll, and
      // is still returned to the action.
      if (outcome.is !== 'done') refresh()
      return outcome
    })
  }

  const status = {
    supply: supply.toLocaleString('en-US'),
    cap: cap.toLocaleString('en-US'),
    author: shortAddress(author),
  }
  // The stepper's upper bound is held at 1 or more, so a full market or an empty holding still
  // gives it a valid range.
  return (
    <WriteSheet
      title={t(isBuy ? 'gls.trade.buyTitle' : 'gls.trade.sellTitle')}
      label={t(isBuy ? 'gls.trade.buyAria' : 'gls.trade.sellAria')}
      note={isBuy ? t('gls.trade.statusBuy', status) : t('gls.trade.statusSell', { ...status, held })}
      action={action}
      button={
        mon === undefined
          ? '…'
          : takesZelvar
            ? t('gls.trade.sellForZelvar')
            : t(isBuy ? 'gls.trade.buyFor' : 'gls.trade.sellFor', { amount: mon })
      }
      doing={t('gls.trade.sending')}
      about={[count, quote?.zelvar, quote?.mon, takesZelvar]}
      missing={!quote || isShort === true || !!tooMuch}
      onConfirm={() => quote && trade(quote)}
      onClose={onClose}
    >
      <CountStepper
        label={sale('common.copies')}
        fewer={sale('common.fewer')}
        more={sale('common.more')}
        value={count}
        most={isBuy ? Math.max(1, Math.min(cap - supply, MOST_AT_ONCE)) : Math.max(1, held)}
        disabled={blocked}
        onChange={setCount}
      />
      {takesZelvar ? (
        <AmountLead
          mark={<TokenMark chainId="monad" address={market.zelvarToken} symbol="ZELVAR" />}
          amount={zelvar ?? '…'}
          symbol="$ZELVAR"
          note={t('gls.trade.sentTo', { address: shortAddress(account.evmAddress) })}
        />
      ) : (
        <AmountLead
          mark={<TokenMark chainId="monad" address="native" symbol="MON" />}
          amount={mon ?? '…'}
          symbol="MON"
          note={
            zelvar === undefined
              ? t(failed ? 'gls.trade.noPrice' : 'gls.trade.pricing')
              : t(isBuy ? 'gls.trade.payNote' : 'gls.trade.receiveNote', { zelvar })
          }
        />
      )}
      {!isBuy && (
        <Check checked={takesZelvar} disabled={isPoolDown || blocked} onChange={setWantsZelvar}>
          <b>{t('gls.trade.takeZelvar')}</b>
          <br />
          {renderRichText(isPoolDown ? joinSentences(t('gls.trade.exitPoolDown'), t(links)) : t(links), {
            b: (words) => <b>{words}</b>,
          })}
        </Check>
      )}
      <Points
        points={[
          quote && !takesZelvar && bound(quote.mon),
          t('gls.trade.fee'),
          isBuy && t('gls.risk'),
          isBuy && t('gls.trade.public'),
        ]}
      />
      {tooMuch ? (
        <Notice tone="bad">{tooMuch}</Notice>
      ) : (
        isShort && (
          <Notice tone="bad">{sale('common.personaShort', { amount: formatMon(balance ?? 0n) })}</Notice>
        )
      )}
    </WriteSheet>
  )
}

/** Asked for each count, then every eight seconds. What comes while a trade is sent changes nothing that was agreed to. */
function useLiveQuote(side: 'buy' | 'sell', id: Hex, count: number, paused: boolean) {
  // Side and count are in the key, so a new count starts without a quote and the button shows an
  // ellipsis instead of the price of another count. With `gcTime` at zero an unused quote is
  // dropped, and going back to an earlier count asks again. There are no retries because the next
  // poll does that work.
  const { data, isError, refetch } = useQuery({
    queryKey: ['social-glisk-quote', side, id, count],
    queryFn: () => (side === 'buy' ? quoteGliskBuy : quoteGliskSell)(id, count),
    refetchInterval: paused ? false : QUOTE_EVERY_MS,
    retry: false,
    gcTime: 0,
  })
  // The query keeps its last data when a refetch fails. Hiding it here prevents a trade from being
  // confirmed on a stale price.
  return { quote: isError ? undefined : data, failed: isError, refresh: () => void refetch() }
}
