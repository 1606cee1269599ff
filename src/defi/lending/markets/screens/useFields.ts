/*
 * Supplies the translated texts and limits that the lending amount fields share. Callers spread
 * the partial props of `fromWallet` and `repay` into a field and add the rest, while the hint
 * functions choose a sentence by projected health. Raw balances are kept as bigints for limits and
 * rounded only for display.
 */
import type { LendAsset } from '#config/deployment/lending.ts'
import { ALL, fitsInto, repayMaxText } from '#defi/lending/markets/core/amounts.ts'
import { fmtApy } from '#defi/lending/markets/core/figures.ts'
import { fmtHealth, type HealthFactor, healthTone } from '#defi/lending/markets/core/health.ts'
import { amountText } from '#lib/amounts/baseUnits.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatFineAmount } from '#lib/format/amount.ts'

import { useLendT } from './texts.ts'

type Token = Pick<LendAsset, 'symbol' | 'decimals'>

/**
 * Keyed by the tone of health; no rating reads the same as a safe one.
 */
const BORROW_HINTS = {
  danger: 'lend.borrow.hfTiny',
  warn: 'lend.borrow.hfThin',
  safe: 'lend.borrow.hf',
  none: 'lend.borrow.hf',
} as const

export function useFields() {
  const t = useLendT()
  return {
    upTo: ({ symbol }: Token, amount: number, places?: number) =>
      t('lend.withdraw.phMax', { symbol, amount: formatFineAmount(amount, places) }),

    /** Pays from the wallet. "Max" is the raw balance, never a rounded number. */
    fromWallet: ({ symbol, decimals }: Token, walletRaw: bigint) => ({
      symbol,
      placeholder: t('lend.wallet', { amount: formatFineAmount(displayNumber(walletRaw, decimals)) }),
      max: amountText(walletRaw, decimals),
      // Compares against the raw balance, so the exact "Max" text isn't refused over a rounded
      // figure.
      fits: (text: string) => fitsInto(text, decimals, walletRaw),
    }),

    // The maximum depends on both debt and wallet, and may be `ALL` instead of a number; the hint
    // then changes its sentence.
    repay: ({ symbol, decimals }: Token, debtRaw: bigint, walletRaw: bigint) => ({
      verb: t('lend.act.repay'),
      symbol,
      max: repayMaxText(debtRaw, walletRaw, decimals),
      hint: (text: string) => t(text === ALL ? 'lend.repay.all' : 'lend.repay.hint'),
    }),

    borrowHint: (after: number, apy: number | null) =>
      t(BORROW_HINTS[healthTone(after)], { hf: fmtHealth(after), apy: fmtApy(apy) }),

    /** `refused` is the market's sentence for health below 1. */
    withdrawHint: (after: HealthFactor | undefined, refused: (values: { hf: string }) => string) => {
      // Undefined means no projection, null means no debt left to endanger. Both must be settled
      // before the comparisons, where null would count as 0 and look like failing health.
      if (after === undefined) return t('lend.withdraw.maxKeeps')
      if (after === null) return t('lend.withdraw.noDebt')
      const values = { hf: fmtHealth(after) }
      // For example, 0.98 gives the market's refusal, 1.05 the warning that it is close, and 1.1
      // already the plain sentence.
      return after < 1 ? refused(values) : t(after < 1.1 ? 'lend.hfAfter.close' : 'lend.hfAfter', values)
    },
  }
}
