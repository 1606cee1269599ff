import { agreedDecimals } from '#chains/agreedDecimals.ts'
import { coinSendT as t } from '#chains/sending/texts.ts'
import { chainNodes } from '#config/deployment/chainNodes.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { parseExactJson } from '#lib/encoding/exactJson.ts'
import { fetchReply } from '#lib/http/fetchReply.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import { algodFind, toBigInt } from './algodGet.ts'

export const ALGORAND_USDC_ID = 31_566_704n

export const ALGORAND_KNOWN_ASSETS: ReadonlyMap<
  bigint,
  { name: string; unitName: string; decimals: number }
> = new Map([
  [ALGORAND_USDC_ID, { name: 'USDC', unitName: 'USDC', decimals: 6 }],
  [312_769n, { name: 'Tether USDt', unitName: 'USDt', decimals: 6 }],
])

const { pera: PERA } = chainNodes.algorand
const ZERO_ADDRESS = 'AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAY5HFKQ'
/** The best first. */
const TIERS = ['verified', 'trusted', 'unverified', 'suspicious'] as const
export type Verification = (typeof TIERS)[number]

export interface AlgorandAssetRow {
  readonly id: bigint
  readonly name: string
  readonly unitName: string
  readonly decimals: number
  readonly verification: Verification
  readonly logo: string | null
  readonly usd: number | null
}

/** The addresses are "" where nobody has that role. */
export interface AlgorandAssetInfo extends AlgorandAssetRow {
  readonly creator: string
  readonly clawback: string
  readonly freeze: string
  readonly manager: string
  readonly defaultFrozen: boolean
  readonly url: string
}

export interface AssetRisk {
  readonly level: 'ok' | 'warn' | 'danger'
  readonly reasons: readonly ('suspicious' | 'clawback' | 'freeze' | 'defaultFrozen')[]
}

const reads = new Map<bigint, Promise<AlgorandAssetInfo>>()

/** Read once for the life of the page; a failed read is tried again. */
export function getAlgorandAsset(id: bigint, fetch?: Fetch): Promise<AlgorandAssetInfo> {
  const known = reads.get(id)
  if (known) return known
  const read = readAsset(id, fetch)
  reads.set(id, read)
  read.catch(() => reads.delete(id))
  return read
}

async function readAsset(id: bigint, fetch: Fetch | undefined): Promise<AlgorandAssetInfo> {
  const { nodes } = chainNodes.algorand
  const asksPera = askPera(`/assets/${id}/`, fetch)
  const [params, decimals, pera] = await Promise.all([
    readParams(nodes, id, fetch),
    ALGORAND_KNOWN_ASSETS.get(id)?.decimals ??
      // With Pera's word, one of the two nodes may be down.
      agreedDecimals({ rpcs: [...nodes, PERA] }, `ASA ${id}`, async ({ rpcs }) =>
        rpcs[0] === PERA
          ? (asNumber((await asksPera)['fraction_decimals']) ?? NaN)
          : (await readParams(rpcs, id, fetch)).decimals,
      ),
    asksPera.catch(() => ({})),
  ])
  const listed = peraRow(id, pera)
  const role = (name: string) => (params[name] === ZERO_ADDRESS ? '' : asText(params[name]))
  return {
    ...listed,
    name: asText(params['name']) || listed.name,
    unitName: asText(params['unit-name']) || listed.unitName,
    decimals,
    creator: asText(params['creator']),
    clawback: role('clawback'),
    freeze: role('freeze'),
    manager: role('manager'),
    defaultFrozen: params['default-frozen'] === true,
    url: asText(params['url']),
  }
}

async function readParams(
  nodes: readonly string[],
  id: bigint,
  fetch: Fetch | undefined,
): Promise<Record<string, unknown> & { readonly decimals: number }> {
  const asset = await algodFind(nodes, `/v2/assets/${id}`, fetch)
  if (!asset) throw new UserError(t('algorand.noAsset', { id: String(id) }))
  const params = asRecord(asset['params'])
  const { decimals } = params
  if (!isDecimals(decimals)) throw new UserError(t('unreadable', { name: 'Algorand' }))
  return { ...params, decimals }
}

export function algorandAssetRisk(info: AlgorandAssetInfo): AssetRisk {
  const reasons = (['clawback', 'freeze', 'defaultFrozen'] as const).filter((power) => info[power])
  if (info.verification === 'suspicious') return { level: 'danger', reasons: ['suspicious', ...reasons] }
  if (info.verification !== 'unverified' || reasons.length === 0) return { level: 'ok', reasons: [] }
  return { level: info.defaultFrozen ? 'danger' : 'warn', reasons }
}

export async function searchAlgorandAssets(query: string, fetch?: Fetch): Promise<AlgorandAssetRow[]> {
  const wanted = query.trim()
  if (!wanted) return []
  if (/^\d{1,20}$/.test(wanted))
    return getAlgorandAsset(BigInt(wanted), fetch).then(
      (asset) => [asset],
      () => [],
    )
  const { results } = await askPera(`/assets/?q=${encodeURIComponent(wanted)}`, fetch)
  return asList(results)
    .map(asRecord)
    .filter((one) => !one['is_deleted'] && !one['is_collectible'])
    .map((one) => peraRow(toBigInt(one['asset_id']), one))
    .toSorted((a, b) => TIERS.indexOf(a.verification) - TIERS.indexOf(b.verification))
}

/** In dollars, and not from the exchange that trades it. Never rejects. */
export async function getAlgorandPrice(id: bigint, fetch?: Fetch): Promise<number | null> {
  return peraRow(id, await askPera(`/assets/${id}/`, fetch).catch(() => ({}))).usd
}

/** An error status is an empty answer. */
async function askPera(path: string, fetch: Fetch = serviceFetch.market): Promise<Record<string, unknown>> {
  const { ok, text } = await fetchReply(PERA + path, { fetch, timeoutMs: 5000 })
  return ok ? asRecord(parseExactJson(text)) : {}
}

function peraRow(id: bigint, listed: Record<string, unknown>): AlgorandAssetRow {
  const { name, unit_name, fraction_decimals, verification_tier, logo, usd_value } = listed
  const tier = TIERS.find((one) => one === verification_tier) ?? 'unverified'
  return {
    id,
    name: asText(name) || `ASA ${id}`,
    unitName: asText(unit_name),
    decimals: isDecimals(fraction_decimals) ? fraction_decimals : 0,
    verification: ALGORAND_KNOWN_ASSETS.has(id) ? 'verified' : tier,
    logo: asText(logo) || null,
    usd: asNumber(usd_value),
  }
}
