/*
 * Gives a receipt's action as one line by looking up its tool in a table of templates. Each
 * template asks for arguments through a reader that answers '' for what is missing, so templates
 * can use `||` and `&&` for fallbacks and optional parts.
 */
import type { ReceiptAction } from './receipt.ts'

type Line = (arg: (name: string) => string) => string

/**
 * Closes the gaps that empty arguments leave: without an amount, `Swap  USDC → MON` becomes `Swap
 * USDC → MON`.
 */
const tidy = (line: string) => line.replace(/\s+/g, ' ').trim()

const perps: Line = (arg) =>
  tidy(
    `${arg('side').toUpperCase()} ${arg('market')} ${arg('leverage') && `${arg('leverage')}x`} with ${arg('amount')}`,
  )

/**
 * In a `Map` a tool called `constructor` finds nothing; a plain object would answer with an
 * inherited member.
 */
const LINES = new Map<string, Line>(
  Object.entries({
    swap: (arg) => tidy(`Swap ${arg('amount')} ${arg('from')} → ${arg('to')}`),
    buy_by_address: (arg) => tidy(`Buy ${arg('token')} with ${arg('amount')} ${arg('pay')}`),
    sell: (arg) => `Sell ${arg('amount') || 'all'} ${arg('token')} to home base`,
    stake: (arg) => `Stake ${arg('amount')} ${arg('asset')}`.trim(),
    earn: (arg) => `Deposit ${arg('amount')} USDC into yield`,
    privacy_convert: (arg) => tidy(`Convert ${arg('amount')} ${arg('from')} → ${arg('to')} (private)`),
    send: (arg) => tidy(`Send ${arg('amount')} ${arg('token')} to ${arg('to')}`),
    hello_perps: perps,
    hl_perps: perps,
    perps,
    kuru_limit: (arg) =>
      tidy(`${arg('side').toUpperCase()} ${arg('size')} ${arg('market')} at ${arg('price')} on Kuru`),
    watch: (arg) => `Arm a ${arg('kind') || 'price'} watch on ${arg('token')}`.trim(),
    receive: (arg) => `Show receive address${arg('chain') && ` on ${arg('chain')}`}`,
  } satisfies Record<string, Line>),
)

/** One English line for a receipt's action; the tool's name where there is none. */
export function describeAction({ tool, args }: ReceiptAction): string {
  // `isReceipt` doesn't check the single arguments, so one from a link may be no string at all; it
  // then reads as ''.
  return LINES.get(tool)?.((name) => (typeof args[name] === 'string' ? args[name] : '')) ?? tool
}
