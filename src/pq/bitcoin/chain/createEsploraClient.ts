import { asNumber, asRecord, asText } from '#lib/asValue.ts'
import { groupBy } from '#lib/groupBy.ts'
import { type Fetch, serviceFetch, SilentServiceError } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { UserError } from '#lib/UserError.ts'

/** Amounts are satoshis. */
export interface BtcTx {
  txid: string
  confirmed: boolean
  height?: number
  /** Unix seconds. */
  time?: number
  fee?: number
  vin: { txid: string; vout: number; address?: string; value?: number }[]
  /** `script` as hex. */
  vout: { address?: string; script: string; value: number }[]
}

export interface BtcUtxo {
  txid: string
  vout: number
  value: number
  confirmed: boolean
}

export interface EsploraClient {
  /** Each transaction once, the unconfirmed ones first, then the newest. */
  addressTxs: (address: string) => Promise<BtcTx[]>
  /** Nothing when the service doesn't know it. */
  tx: (txid: string) => Promise<BtcTx | undefined>
  txHex: (txid: string) => Promise<string>
  utxos: (address: string) => Promise<BtcUtxo[]>
  /** In sat/vB, for a block soon. Rejects where none is known: a spend's fee can't be raised by signing it anew. */
  feeRate: () => Promise<number>
  /** Never repeated. Answers with the id. */
  broadcast: (hex: string) => Promise<string>
}

export interface EsploraOptions {
  /** Between two requests: public services count them. */
  spacingMs?: number
  retries?: number
}

const PAGE = 25
const MAX_PAGES = 40
const LONGEST_WAIT_SECONDS = 30
const TIMEOUT_MS = 15_000

/** One request at a time, in the order in which they were made. */
export function createEsploraClient(
  base: string,
  fetch: Fetch = serviceFetch.node,
  { spacingMs = 250, retries = 5 }: EsploraOptions = {},
): EsploraClient {
  let queue: Promise<unknown> = Promise.resolve()
  const inTurn = <Result>(work: () => Promise<Result>): Promise<Result> => {
    const mine = queue.then(work)
    queue = mine.catch(() => undefined).then(() => pause(spacingMs))
    return mine
  }

  async function ask(path: string, init: RequestInit, mayRepeat: boolean): Promise<Response> {
    for (let attempt = 0; ; attempt++) {
      const isLast = !mayRepeat || attempt >= retries
      const backoffMs = 1000 * 2 ** attempt
      try {
        const response = await fetch(base + path, { ...init, signal: AbortSignal.timeout(TIMEOUT_MS) })
        if (isLast || (response.status !== 429 && response.status < 500)) return response
        const wanted = Number(response.headers.get('retry-after'))
        await pause(wanted > 0 ? 1000 * Math.min(wanted, LONGEST_WAIT_SECONDS) : backoffMs)
      } catch (error) {
        if (isLast || error instanceof SilentServiceError) throw error
        await pause(backoffMs)
      }
    }
  }

  const get = (path: string): Promise<{ status: number; text: string }> =>
    inTurn(async () => {
      const response = await ask(path, { headers: { accept: 'application/json' } }, true)
      const { ok, status } = response
      if (status === 429)
        throw new UserError(
          'The Bitcoin data source is rate-limiting this device. Wait a minute and refresh.',
        )
      if (!ok && status !== 404)
        throw new UserError(
          `The Bitcoin data source answers with an error (HTTP ${status}). Try again later.`,
        )
      return { status, text: await response.text() }
    })
  const getJson = async (path: string): Promise<unknown> => JSON.parse((await get(path)).text)
  const getTxs = async (path: string): Promise<BtcTx[]> => listOf(await getJson(path)).map(readTx)

  return {
    async addressTxs(address) {
      const path = `/address/${encodeURIComponent(address)}/txs`
      let page = await getTxs(path)
      const all = [...page]
      for (let pages = 0; pages < MAX_PAGES; pages++) {
        const confirmed = page.filter((tx) => tx.confirmed)
        const last = confirmed.at(-1)
        if (!last || confirmed.length < PAGE) break
        page = await getTxs(`${path}/chain/${last.txid}`)
        all.push(...page)
      }
      return Array.from(groupBy(all, ({ txid }) => txid).values(), ([first]) => first)
    },
    async tx(txid) {
      const { status, text } = await get(`/tx/${checkedTxid(txid)}`)
      return status === 404 ? undefined : readTx(JSON.parse(text))
    },
    async txHex(txid) {
      const { status, text } = await get(`/tx/${checkedTxid(txid)}/hex`)
      if (status === 404) throw new UserError('Bitcoin data source: transaction not found')
      return text.trim()
    },
    async utxos(address) {
      const utxos = listOf(await getJson(`/address/${encodeURIComponent(address)}/utxo`))
      return utxos.map(asRecord).map(({ txid, vout, value, status }) => ({
        txid: checkedTxid(txid),
        vout: wholeNumber(vout),
        value: wholeNumber(value),
        confirmed: asRecord(status)['confirmed'] === true,
      }))
    },
    async feeRate() {
      const estimates = asRecord(await getJson('/fee-estimates'))
      const rates = ['2', '3', '6'].map((target) => asNumber(estimates[target]) ?? 0)
      const rate = rates.find((one) => one > 0)
      if (rate === undefined) throw new TypeError('The Bitcoin data source gave no fee rate.')
      return rate
    },
    broadcast: (hex) =>
      inTurn(async () => {
        const response = await ask('/tx', { method: 'POST', body: hex }, false)
        const text = (await response.text()).trim()
        if (response.ok) return text
        if (response.status !== 400) throw new Error(`Bitcoin broadcast failed: HTTP ${response.status}`)
        // The node's own words stand inside: sendrawtransaction RPC error: {"code":-26,"message":"dust"}
        const reason = /"message":"([^"]*)"/.exec(text)?.[1] ?? text
        throw new ServiceRefusal('Bitcoin', reason.slice(0, 200))
      }),
  }
}

function readTx(value: unknown): BtcTx {
  const { txid, status, fee, vin, vout } = asRecord(value)
  const { confirmed, block_height: height, block_time: time } = asRecord(status)
  return {
    txid: checkedTxid(txid),
    confirmed: confirmed === true,
    ...(typeof height === 'number' && { height }),
    ...(typeof time === 'number' && { time }),
    ...(typeof fee === 'number' && { fee }),
    vin: listOf(vin).map((input) => {
      const { txid: spent, vout: place, prevout } = asRecord(input)
      const { scriptpubkey_address: address, value: sats } = asRecord(prevout)
      return {
        txid: asText(spent),
        vout: Number(place),
        ...addressOf(address),
        ...(typeof sats === 'number' && { value: sats }),
      }
    }),
    vout: listOf(vout).map((output) => {
      const { scriptpubkey: script, scriptpubkey_address: address, value: sats } = asRecord(output)
      return { ...addressOf(address), script: asText(script), value: wholeNumber(sats) }
    }),
  }
}

const addressOf = (address: unknown) => (asText(address) ? { address: asText(address) } : {})

/** It goes into the paths of later requests. */
function checkedTxid(value: unknown): string {
  if (typeof value !== 'string' || !/^[0-9a-f]{64}$/.test(value))
    throw new TypeError('The Bitcoin data source gave something else than a transaction id.')
  return value
}

/** An answer that isn't a list is a fault, not an empty address. */
function listOf(value: unknown): readonly unknown[] {
  if (!Array.isArray(value)) throw new TypeError('The Bitcoin data source gave no list.')
  return value
}

function wholeNumber(value: unknown): number {
  if (!Number.isSafeInteger(value) || (value as number) < 0)
    throw new TypeError('The Bitcoin data source gave no amount.')
  return value as number
}
