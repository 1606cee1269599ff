import { confirmTransaction } from '#chains/sending/confirmTransaction.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { coinSendT as t } from '#chains/sending/texts.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { fetchReply, jsonBody } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

export interface TonWalletState {
  readonly seqno: number
  readonly deployed: boolean
  /** Nanotons. */
  readonly balance: bigint
}

/** Without a key the service answers one question in that time. */
export const SECOND = 1000
const API = `${explorers.ton.api}/api/v2`

export async function getTonWalletState(
  address: string,
  fetch: Fetch = serviceFetch.node,
): Promise<TonWalletState> {
  const reply = await fetchReply(`${API}/getWalletInformation?address=${encodeURIComponent(address)}`, {
    fetch,
  })
  const { ok, result } = asRecord(reply.json)
  const { seqno, account_state, balance } = asRecord(result)
  if (!reply.ok || ok !== true || !asText(account_state)) throw new UserError(t('ton.noState'))
  const deployed = account_state === 'active'
  return {
    seqno: deployed ? Number(requiredUnits(seqno, 'TON')) : 0,
    deployed,
    balance: requiredUnits(balance, 'TON'),
  }
}

/** The time of the newest block, in seconds. */
export async function getTonTime(fetch: Fetch = serviceFetch.node): Promise<number> {
  const ask = () => fetchJson(`${explorers.ton.api}/api/v3/masterchainInfo`, { fetch })
  const info = await ask().catch(() => pause(SECOND).then(ask))
  return Number(requiredUnits(asRecord(asRecord(info)['last'])['gen_utime'], 'TON'))
}

/** When the wallet ran its last messages, newest first: each took one seqno. In seconds. */
export async function getTonRunTimes(address: string, fetch: Fetch = serviceFetch.node): Promise<number[]> {
  const query = new URLSearchParams({ address, limit: '100', archival: 'true' })
  const { result } = asRecord(await fetchJson(`${API}/getTransactions?${query.toString()}`, { fetch }))
  if (!Array.isArray(result)) throw new TypeError('TON: no list of transactions')
  return result
    .map(asRecord)
    .filter(({ in_msg }) => asText(asRecord(in_msg)['source']) === '')
    .map(({ utime }) => Number(utime))
}

/** That the service took a message doesn't mean that the wallet will run it. */
export async function broadcastTonBoc(boc: string, fetch: Fetch = serviceFetch.node): Promise<void> {
  const { json } = await fetchReply(`${API}/sendBocReturnHash`, { fetch, post: jsonBody({ boc }) })
  const { ok, error } = asRecord(json)
  if (ok === true) return
  const reason = asText(error) || 'TON broadcast failed'
  // Timeouts come in the same form. Exit code 33 is a used seqno, which may be this very message's.
  const isRefused = /message was not accepted/i.test(reason) && !/exitcode=33\b/.test(reason)
  throw isRefused ? new ServiceRefusal('TON', reason) : new Error(reason)
}

/** Waits until the wallet has run the message that was signed with `signedSeqno`. */
export function confirmTonSeqno(
  address: string,
  signedSeqno: number,
  fetch?: Fetch,
  timeoutMs = 90_000,
): Promise<void> {
  const lookUp = async () => {
    const { seqno } = await getTonWalletState(address, fetch)
    return { is: seqno > signedSeqno ? 'done' : 'pending' } as const
  }
  return confirmTransaction(lookUp, { everyMs: 3000, timeoutMs })
}
