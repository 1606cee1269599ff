// Off-chain messages of all three families. Any of them can carry a NEAR Intents order.

import { clipText, inReadingOrder } from '#guard/core/clipText.ts'
import { isHexText, isSolanaTxShaped, personalMessageText, readableText } from '#guard/core/messageBytes.ts'
import { describeIntentsOrder } from '#guard/near/describeIntentsOrder.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { decodeBase64Loose } from '#lib/encoding/decodeBase64Loose.ts'

import type { Draft } from './Draft.ts'
import { checkSiwe, messageText, nep413RecipientCheck, signInOf } from './signInChecks.ts'
import type { SiteRequest } from './siteRequest.ts'
import { t } from './texts.ts'

const PREVIEW_CHARS = 300

const verifiedOrigin = ({ origin, originVerified }: SiteRequest) => (originVerified ? origin : undefined)

/** Says so when the person sees only the start of what is signed. */
const cut = (text: string, max: number) => inReadingOrder(text.length > max ? `${text.slice(0, max)}…` : text)

export function describePersonalMessage(draft: Draft, request: SiteRequest): void {
  const [message] = request.params
  if (typeof message !== 'string') {
    draft.line('message', t('v.message'))
    draft.danger(t('d.notText'))
    return
  }
  draft.line('message', messagePreview(message))
  const text = personalMessageText(message)
  checkForSignIn(draft, request)
  checkForOrder(draft, text)
}

function checkForSignIn(draft: Draft, request: SiteRequest): void {
  const signIn = signInOf(request)
  if (!signIn) return
  draft.human = t('human.signIn')
  draft.lines.unshift({ label: t('label.signInTo'), value: clipText(signIn.domain, PREVIEW_CHARS) })
  const { chain, account } = request
  draft.danger(...checkSiwe(signIn, { ...request, chainId: chain?.chainId, signer: account?.address }))
}

function messagePreview(message: string): string {
  if (!isHexText(message)) return cut(message, PREVIEW_CHARS)
  const pairs = message.slice(2, 2 + PREVIEW_CHARS * 8).match(/..?/g) ?? []
  const bytes = Uint8Array.from(pairs, (pair) => Number.parseInt(pair, 16))
  const text = new TextDecoder().decode(bytes)
  const isText = /[ -~]/.test(text) || readableText(bytes)
  return isText ? cut(text, PREVIEW_CHARS) : cut(message, 80)
}

export function describeSolanaMessage(draft: Draft, request: SiteRequest): void {
  const [message] = request.params
  if (typeof message !== 'string') return draft.line('message', t('v.offchainMessage'))
  const bytes = attempt(() => decodeBase64Loose(message))
  if (!bytes) return draft.line('message', cut(message, 200))
  const text = readableText(bytes)
  if (text === undefined) {
    draft.line('message', t('v.bytesNotText', { n: bytes.length }))
    draft.warnings.push(t(isSolanaTxShaped(bytes) ? 'w.solTxShaped' : 'w.binaryMessage'))
  } else draft.line('message', cut(text, PREVIEW_CHARS))
  // A control character makes neither of them unreadable.
  checkForSignIn(draft, request)
  checkForOrder(draft, messageText(request))
}

export function describeNearMessage(draft: Draft, request: SiteRequest): void {
  const { message, recipient } = asRecord(request.params[0])
  draft.line('message', cut(asText(message), 400))
  draft.line('for', clipText(recipient, PREVIEW_CHARS))
  draft.danger(...nep413RecipientCheck(recipient, verifiedOrigin(request)))
  if (!checkForOrder(draft, message, recipient)) draft.warnings.push(t('w.nep413'))
}

function checkForOrder(draft: Draft, text: unknown, recipient?: unknown): boolean {
  const order = describeIntentsOrder(text, recipient)
  if (!order) return false
  draft.human = t('human.intentsOrder')
  // Its JSON says the same once more.
  const folded = draft.lines.map((line) =>
    line.label === t('label.message') ? ({ ...line, part: 'words' } as const) : line,
  )
  draft.lines.splice(0, Infinity, ...order.lines, ...folded)
  draft.danger(...order.danger)
  return true
}
