import { clipText } from '#guard/core/clipText.ts'
import { asRecord } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'

import { t } from './texts.ts'

/** One action of a NEAR Intents order. */
export interface IntentReading {
  readonly text: string
  /** A sentence for the dangers. */
  readonly severe?: string
}

type Intent = Record<string, unknown>

/** 0.01 NEAR: more than any honest token charges for an account's storage. */
const USUAL_STORAGE_YOCTO = 10n ** 22n

const amount = (value: unknown) => clipText(value, 40)
const long = (value: unknown) => clipText(value, 60)
const token = (value: unknown) =>
  clipText(typeof value === 'string' ? value.replace(/^nep141:/, '') : value, 64)
const receiver = (intent: Intent) => clipText(intent['receiver_id'])

export function describeIntent(value: unknown): IntentReading {
  if (Array.isArray(value)) {
    if (value[0] === 'add_public_key') return addsKey(value[1])
    const name = clipText(value[0])
    return { text: t('does.compact', { name }), severe: t('intent.compact', { name }) }
  }
  const intent = asRecord(value)
  const kind = intent['intent']
  if (typeof kind !== 'string') return { text: t('does.unreadable'), severe: t('intent.unreadable') }

  switch (kind) {
    case 'transfer': {
      const { tokens } = intent
      return {
        text: t('does.send', {
          what: isRecord(tokens) ? amounts(Object.entries(tokens)) : '?',
          receiver: receiver(intent),
        }),
      }
    }
    case 'ft_withdraw':
      return withdrawal(`${amount(intent['amount'])} ${token(intent['token'])}`, intent)
    case 'nft_withdraw':
      return withdrawal(t('v.nft', { id: long(intent['token_id']), token: token(intent['token']) }), intent)
    case 'mt_withdraw':
      return withdrawal(
        t('v.amountOf', {
          amount: long(intent['amounts']),
          token: `${long(intent['token_ids'])} (${token(intent['token'])})`,
        }),
        intent,
      )
    case 'native_withdraw':
      return {
        text: t('does.withdraw', {
          what: `${amount(intent['amount'])} yoctoNEAR`,
          receiver: receiver(intent),
        }),
      }
    case 'token_diff': {
      const diff = Object.entries(asRecord(intent['diff'])).map(
        ([id, change]) => [id, clipText(change)] as const,
      )
      const side = (isGiven: boolean) =>
        amounts(
          diff
            .filter(([, change]) => change.startsWith('-') === isGiven)
            .map(([id, change]) => [id, change.replace(/^[-+]/, '')]),
        )
      return { text: t('does.swap', { give: side(true), get: side(false) }) }
    }
    case 'add_public_key':
      return addsKey(intent['public_key'])
    case 'remove_public_key':
      return { text: t('does.removeKey', { key: long(intent['public_key']) }) }
    case 'set_auth_by_predecessor_id':
      return { text: t(intent['enabled'] === false ? 'does.directOff' : 'does.directOn') }
    case 'storage_deposit': {
      const account = clipText(intent['deposit_for_account_id'] ?? intent['account_id'])
      return {
        text: t('does.storage', {
          amount: amount(intent['amount']),
          contract: clipText(intent['contract_id']),
          account,
        }),
      }
    }
    case 'auth_call': {
      const contract = clipText(intent['contract_id'])
      return {
        text: t('does.call', { contract, amount: amount(intent['attached_deposit']) }),
        severe: t('intent.calls', { contract }),
      }
    }
    default:
      return {
        text: t('does.unknown', { name: clipText(kind) }),
        severe: t('intent.unknown', { name: clipText(kind) }),
      }
  }
}

function amounts(entries: readonly (readonly [id: string, value: unknown])[]): string {
  return entries.map(([id, value]) => `${amount(value)} ${token(id)}`).join(', ') || t('v.nothing')
}

function addsKey(publicKey: unknown): IntentReading {
  const key = long(publicKey)
  return { text: t('does.addKey', { key }), severe: t('intent.addsKey', { key }) }
}

/** A withdrawal can pay any amount of wNEAR to the token's contract as "storage": a way to drain it beside a small sum. */
function withdrawal(what: string, intent: Intent): IntentReading {
  const { storage_deposit: storage, msg } = intent
  const paid = storageAmount(storage ?? 0)
  const to = token(intent['token'])
  const text =
    t('does.withdraw', { what, receiver: receiver(intent) }) +
    (paid === 0n ? '' : ` + ${t('does.withStorage', { amount: amount(storage), token: to })}`) +
    (msg ? ` · ${t('does.withMessage', { message: long(msg) })}` : '')
  const isUsual = paid !== undefined && paid <= USUAL_STORAGE_YOCTO
  return isUsual ? { text } : { text, severe: t('intent.storage', { amount: amount(storage), token: to }) }
}

function storageAmount(value: unknown): bigint | undefined {
  if (typeof value === 'number') return Number.isSafeInteger(value) && value >= 0 ? BigInt(value) : undefined
  return typeof value === 'string' && /^\s*\d{1,40}\s*$/.test(value) ? BigInt(value) : undefined
}
