import { tronAddressToHex } from '#core/chains/tron/tronAddress.ts'
import { TRON_TOKENS } from '#core/chains/tron/tronTokens.ts'
import { explorers } from '#config/deployment/explorers.ts'
import { explorerLink } from '#core/chains/explorerLink.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { directionOf, millisecondsOf, ROWS_A_CHAIN, wholeCoins, type ExplorerTx } from './explorerTx.ts'

/** Strangers' tokens and empty transfers among them are left out. */
const TRANSFERS = 50

export async function getTronActivity(
  address: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  const url = `${explorers.tron.api}/v1/accounts/${address}/transactions`
  const [own, received] = await Promise.all([
    fetchJson(`${url}?limit=${ROWS_A_CHAIN}`, { fetch }),
    fetchJson(`${url}/trc20?only_to=true&limit=${TRANSFERS}`, { fetch }),
  ])
  return [...ownTransactions(own, address), ...receivedTokens(received, address)]
}

/** A payment in tokens is a transaction between its sender and the token, so it isn't among those of whoever was paid. */
function receivedTokens(answer: unknown, address: string): ExplorerTx[] {
  return asList(asRecord(answer)['data'])
    .map(asRecord)
    .flatMap(({ transaction_id, block_timestamp, from, to, value, token_info }): ExplorerTx[] => {
      const token = TRON_TOKENS.find(({ contract }) => contract === asRecord(token_info)['address'])
      const amount = token && wholeCoins(value, token.decimals)
      const hash = asText(transaction_id)
      // Empty transfers are made up to get an address into somebody's history.
      if (!token || !amount || !hash || to !== address || from === address) return []
      return [
        {
          chainId: 'tron',
          chainName: 'Tron',
          hash,
          timestamp: millisecondsOf(block_timestamp, 1),
          explorer: explorerLink(explorers.tron.page, hash),
          direction: 'in',
          valueUi: amount,
          symbol: token.symbol,
          failed: false,
        },
      ]
    })
    .slice(0, ROWS_A_CHAIN)
}

function ownTransactions(answer: unknown, address: string): ExplorerTx[] {
  const { page } = explorers.tron
  const own = tronAddressToHex(address)
  return asList(asRecord(answer)['data'])
    .slice(0, ROWS_A_CHAIN)
    .map(asRecord)
    .filter((entry) => asText(entry['txID']) !== '')
    .map((entry) => {
      const hash = asText(entry['txID'])
      const contract = asRecord(asList(asRecord(entry['raw_data'])['contract'])[0])
      const { amount, owner_address, to_address } = asRecord(asRecord(contract['parameter'])['value'])
      const pays = contract['type'] === 'TransferContract' && amount !== undefined
      const outcome = asText(asRecord(asList(entry['ret'])[0])['contractRet'])
      return {
        chainId: 'tron',
        chainName: 'Tron',
        hash,
        timestamp: millisecondsOf(entry['block_timestamp'], 1),
        explorer: explorerLink(page, hash),
        direction: pays
          ? directionOf(asText(owner_address).toLowerCase(), asText(to_address).toLowerCase(), own)
          : 'tx',
        valueUi: pays ? wholeCoins(amount, 6) : null,
        symbol: 'TRX',
        // A plain payment has no outcome of a contract. Each kind of failure has its own word.
        failed: !['', 'DEFAULT', 'SUCCESS'].includes(outcome),
      }
    })
}
