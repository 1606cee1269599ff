import type { FactList } from '#app/ui/Facts.tsx'
import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { JobOutcome } from '#lib/runJob.ts'

import { type Exiter, instantRedeemShmon, requestRedeem, requestShmonUnstake } from './exitCalls.ts'
import { previewGmonRedeem, previewShmonUnstake, quoteShmonInstant } from './exitReads.ts'
import { monText } from './monText.ts'
import { exitT as t } from './texts.ts'

export type ExitPathId = 'instant' | 'shMON' | 'aprMON' | 'gMON'

interface ExitPath {
  /** `shownMon` is what the preview gave. */
  readonly send: (exiter: Exiter, shares: bigint, shownMon: bigint) => Promise<JobOutcome>
  readonly preview?: (
    chain: ChainDescriptor,
    shares: bigint,
  ) => Promise<{ facts: FactList; tooLarge?: boolean; netMon?: bigint }>
  readonly note: 'exit.feeFormula' | 'exit.shmonQueuedNote' | 'exit.aprNote' | 'exit.gmonNote'
}

/** shMON's pool, and each token's queue. */
export const EXIT_PATHS: Readonly<Record<ExitPathId, ExitPath>> = {
  instant: {
    send: instantRedeemShmon,
    note: 'exit.feeFormula',
    preview: async (chain, shares) => {
      const { grossMon, feeMon, netMon, feePct, withinPool } = await quoteShmonInstant(chain, shares)
      const facts = {
        [t('exit.gross')]: monText(grossMon),
        [t('exit.feePct', { pct: feePct.toFixed(3) })]: `−${monText(feeMon, 6)}`,
        [t('exit.receiveNow')]: monText(netMon),
      }
      return { facts, tooLarge: !withinPool, netMon }
    },
  },
  shMON: {
    send: requestShmonUnstake,
    note: 'exit.shmonQueuedNote',
    preview: async (chain, shares) => ({
      facts: { [t('exit.receiveLater')]: monText(await previewShmonUnstake(chain, shares)) },
    }),
  },
  aprMON: { send: (exiter, shares) => requestRedeem(exiter, 'aprMON', shares), note: 'exit.aprNote' },
  gMON: {
    send: (exiter, shares) => requestRedeem(exiter, 'gMON', shares),
    note: 'exit.gmonNote',
    preview: async (chain, shares) => {
      const { gross, fee, net, feePct } = await previewGmonRedeem(chain, shares)
      const facts = {
        [t('exit.gross')]: monText(gross),
        [t('exit.magmaFee', { pct: feePct })]: `−${monText(fee, 6)}`,
        [t('exit.receiveLater')]: monText(net),
      }
      return { facts }
    },
  },
}
