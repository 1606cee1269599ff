import { type ChainBalance, chainBalance } from '#chains/chainBalance.ts'
import { requiredUnits } from '#chains/sending/requiredUnits.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { reportedUnits } from '#lib/amounts/reportedUnits.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

export function getTonBalance(address: string, fetch: Fetch = serviceFetch.node): Promise<ChainBalance> {
  return chainBalance(9, async () => {
    const url = `${explorers.ton.api}/api/v2/getAddressBalance?address=${encodeURIComponent(address)}`
    const { ok, result = null } = asRecord(await fetchJson(url, { fetch }))
    if (ok !== true || result === null) throw new TypeError('TON: no balance')
    return reportedUnits(result)
  })
}

/** In base units; 0 for an owner without a wallet of this jetton. */
export async function getTonJettonBalance(
  owner: string,
  jetton: string,
  fetch: Fetch = serviceFetch.node,
): Promise<bigint> {
  const query = new URLSearchParams({ owner_address: owner, jetton_address: jetton, limit: '1' })
  const answer = await fetchJson(`${explorers.ton.api}/api/v3/jetton/wallets?${query.toString()}`, { fetch })
  const wallets = asRecord(answer)['jetton_wallets']
  if (!Array.isArray(wallets)) throw new TypeError('TON: no list of jetton wallets')
  return wallets.length === 0 ? 0n : requiredUnits(asRecord(wallets[0])['balance'], 'TON')
}
