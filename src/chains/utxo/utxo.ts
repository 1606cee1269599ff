import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { coinSendT as t } from '#chains/sending/texts.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

export const UTXO_DECIMALS = 8

/** What has left is gone at once; what comes in counts from its first block. */
export const balanceOf = (confirmed: bigint, unconfirmed: bigint): bigint =>
  unconfirmed < 0n ? confirmed + unconfirmed : confirmed

export interface Utxo {
  readonly txid: string
  readonly vout: number
  readonly value: bigint
}

export interface ListedUtxo extends Utxo {
  /** Only then it can be spent. */
  readonly isConfirmed: boolean
}

type Listed = Record<keyof Utxo, unknown> & Pick<ListedUtxo, 'isConfirmed'>

export const confirmedOf = (listed: readonly ListedUtxo[]): ListedUtxo[] =>
  listed.filter(({ isConfirmed }) => isConfirmed)

/** The outputs of a source's list; `fieldsOf` says where that source keeps what. */
export function readUtxos(
  source: string,
  list: unknown,
  fieldsOf: (entry: Record<string, unknown>) => Listed,
): ListedUtxo[] {
  const unreadable = () => new UserError(t('unreadable', { name: source }))
  if (!Array.isArray(list)) throw unreadable()
  return list
    .map((entry) => fieldsOf(asRecord(entry)))
    .map(({ txid, vout, value, isConfirmed }) => {
      if (!/^[0-9a-f]{64}$/.test(asText(txid))) throw unreadable()
      return {
        txid: asText(txid),
        vout: Number(requiredUnits(vout, source)),
        value: requiredUnits(value, source),
        isConfirmed,
      }
    })
}

const ALREADY_THERE =
  /already (?:in (?:the )?(?:block ?chain|mempool|utxo set)|known|exists|queued)|txn?-already/i

/** Nodes refuse a transaction that they have. An "unknown error" is something else. */
export const saysAlreadyThere = (reason: string): boolean => ALREADY_THERE.test(reason)

/** For a broadcast that was not answered with an id: only "I have it already" passes, and only a reasoned 400 is a refusal. */
export function assertTaken(source: string, status: number, reason: string): void {
  if (saysAlreadyThere(reason)) return
  if (status === 400 && reason && !/time(?:d )?out/i.test(reason))
    throw new ServiceRefusal(source, reason.slice(0, 160))
  throw new Error(`${source} broadcast failed: HTTP ${status}`)
}
