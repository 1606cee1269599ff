import { routes } from '#config/deployment/routes.ts'
import { decodeCairoString } from '#core/chains/starknet/decodeCairoString.ts'
import {
  isValidStarknetAddress,
  looksLikeStarknetAddress,
  normalizeStarknetAddr,
} from '#core/chains/starknet/starknetAddressText.ts'
import { coreStarknetToken, type StarknetToken } from '#core/chains/starknet/starknetTokens.ts'
import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { cleanTokenText } from '#lib/format/cleanTokenText.ts'
import { fetchJson, HttpError } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { UserError } from '#lib/UserError.ts'

import { starknetCall } from './starknetReads.ts'
import { starknetT as t } from './texts.ts'

const TOKEN_LIST = `${routes.avnu.api}/v1/starknet/tokens`
const MOST_RESULTS = 25

/** The one token at a pasted address, or those that AVNU finds by name. */
export async function findStarknetTokens(text: string): Promise<StarknetToken[]> {
  return looksLikeStarknetAddress(text) ? [await getStarknetToken(text)] : searchStarknetTokens(text)
}

export async function searchStarknetTokens(
  query: string,
  fetch: Fetch = serviceFetch.market,
): Promise<StarknetToken[]> {
  const url = `${TOKEN_LIST}?search=${encodeURIComponent(query.trim())}&size=${MOST_RESULTS}`
  const answer = await fetchJson(url, { fetch }).catch((error: unknown) => {
    throw error instanceof HttpError
      ? new UserError(t('err.search', { status: error.status }), { cause: error })
      : error
  })
  return asList(asRecord(answer)['content'])
    .flatMap((row) => listedToken(row) ?? [])
    .slice(0, MOST_RESULTS)
}

/** From the built-in table, else from AVNU's list, else from the contract itself. */
export async function getStarknetToken(text: string, fetch?: Fetch): Promise<StarknetToken> {
  const address = normalizeStarknetAddr(text)
  const builtIn = coreStarknetToken(address)
  if (builtIn) return builtIn
  const listed = await fetchJson(`${TOKEN_LIST}/${address}`, { fetch: fetch ?? serviceFetch.market }).then(
    listedToken,
    () => undefined,
  )
  return listed?.address === address ? listed : readStarknetTokenOnChain(address, fetch)
}

export async function readStarknetTokenOnChain(
  address: string,
  fetch: Fetch | undefined,
): Promise<StarknetToken> {
  const read = (entrypoint: string) => starknetCall(address, entrypoint, [], fetch)
  const [symbol, name, [decimals = 0n]] = await Promise.all([
    read('symbol'),
    read('name').catch(() => []),
    read('decimals'),
  ])
  const token = tokenOf(address, decodeCairoString(symbol), decodeCairoString(name), Number(decimals))
  if (!token) throw new UserError(t('err.notAToken'))
  return token
}

function listedToken(row: unknown): StarknetToken | undefined {
  const { address, symbol, name, decimals, logoUri, tags, extensions, lastDailyVolumeUsd } = asRecord(row)
  const token = tokenOf(asText(address), symbol, name, decimals)
  const logo = asText(logoUri)
  const coingeckoId = asText(asRecord(extensions)['coingeckoId'])
  return (
    token && {
      ...token,
      tags: asList(tags).filter((tag) => typeof tag === 'string'),
      ...(logo.startsWith('https://') && { logo }),
      ...(coingeckoId && { coingeckoId }),
      ...(typeof lastDailyVolumeUsd === 'number' && { dailyVolumeUsd: lastDailyVolumeUsd }),
    }
  )
}

function tokenOf(
  address: string,
  rawSymbol: unknown,
  rawName: unknown,
  decimals: unknown,
): StarknetToken | undefined {
  const symbol = cleanTokenText(rawSymbol, 24)
  if (!symbol || !isDecimals(decimals) || !isValidStarknetAddress(address)) return undefined
  const name = cleanTokenText(rawName, 64) || symbol
  return { address: normalizeStarknetAddr(address), symbol, name, decimals, tags: [] }
}
