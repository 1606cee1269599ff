import type { Hex } from '#lib/encoding/hex.ts'

import { MAIL_HANDLE } from './mailTarget.ts'

/** What a person shows so that another can write to them. It pins their keys by hash and block. */
export interface MailCard {
  readonly mailAddress: Hex
  readonly bundleHash: Hex
  readonly bundleBlock: bigint
  readonly handle?: string | undefined
  readonly walletAddress?: Hex | undefined
  /** The generation-2 bundle and its notice. */
  readonly upgrade?: { readonly bundleHash: Hex; readonly block: bigint } | undefined
}

const PREFIX = 'zelvar:mail/1?'
const ADDRESS = /^0x[0-9a-fA-F]{40}$/
const HASH = /^0x[0-9a-fA-F]{64}$/
const DIGITS = /^\d+$/

export function buildMailUri(card: MailCard): string {
  const query = new URLSearchParams({
    a: card.mailAddress,
    h: card.bundleHash,
    b: String(card.bundleBlock),
    ...(card.handle && { n: card.handle }),
    ...(card.walletAddress && { w: card.walletAddress }),
    ...(card.upgrade && { u: card.upgrade.bundleHash, ub: String(card.upgrade.block) }),
  })
  return PREFIX + query.toString()
}

/** An optional value that is unfit is dropped; without a required one the text is no card. */
export function parseMailUri(text: string): MailCard | null {
  if (!text.startsWith(PREFIX)) return null
  const query = new URLSearchParams(text.slice(PREFIX.length))
  const field = (key: string, form: RegExp) => form.exec(query.get(key) ?? '')?.[0]
  const hex = (key: string, form: RegExp) => field(key, form) as Hex | undefined
  const [mailAddress, bundleHash, block] = [hex('a', ADDRESS), hex('h', HASH), field('b', DIGITS)]
  if (!mailAddress || !bundleHash || !block) return null
  const [upgradeHash, upgradeBlock] = [hex('u', HASH), field('ub', DIGITS)]
  return {
    mailAddress,
    bundleHash,
    bundleBlock: BigInt(block),
    handle: field('n', MAIL_HANDLE),
    walletAddress: hex('w', ADDRESS),
    upgrade:
      upgradeHash && upgradeBlock ? { bundleHash: upgradeHash, block: BigInt(upgradeBlock) } : undefined,
  }
}
