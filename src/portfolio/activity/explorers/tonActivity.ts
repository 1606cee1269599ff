import { explorers } from '#config/deployment/explorers.ts'
import { SWAP_OUTPUT_TOKENS, type SwapOutputToken } from '#core/chains/swapOutputTokens.ts'
import { decodeTonAddress } from '#core/chains/ton/tonAddress.ts'
import { explorerLink } from '#core/chains/explorerLink.ts'
import { attempt } from '#lib/attempt.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { pause } from '#lib/pause.ts'

import { millisecondsOf, ROWS_A_CHAIN, wholeCoins, type ExplorerTx } from './explorerTx.ts'

/** A wallet that is paid in tokens gets a note of it, with next to no coins. */
const NOTE_TON = 1e-9
/** Without a key the service answers one question in that time. */
const SECOND = 1000

const [USDT] = SWAP_OUTPUT_TOKENS.filter(({ chain }) => chain === 'ton') as [SwapOutputToken]

export async function getTonActivity(
  address: string,
  fetch: Fetch = serviceFetch.explorer,
): Promise<ExplorerTx[]> {
  const query = `address=${encodeURIComponent(address)}&limit=${ROWS_A_CHAIN}`
  const answer = await fetchJson(`${explorers.ton.api}/api/v2/getTransactions?${query}`, { fetch })
  await pause(SECOND)
  const received = await getReceived(address, fetch)
  const isNote = ({ direction, valueUi }: ExplorerTx) => direction === 'in' && valueUi === NOTE_TON
  return [...transactions(answer).filter((one) => !isNote(one)), ...received]
}

const accountOf = (address: unknown) => attempt(() => bytesToHex(decodeTonAddress(asText(address)).accountId))
const isUsdt = (jetton: unknown) => accountOf(jetton) === accountOf(USDT.identifier)

async function getReceived(address: string, fetch: Fetch): Promise<ExplorerTx[]> {
  const { api, page } = explorers.ton
  const { identifier, symbol, decimals } = USDT
  const query = new URLSearchParams({
    owner_address: address,
    jetton_master: identifier,
    direction: 'in',
    limit: String(ROWS_A_CHAIN),
  })
  const answer = await fetchJson(`${api}/api/v3/jetton/transfers?${query.toString()}`, { fetch })
  return asList(asRecord(answer)['jetton_transfers'])
    .map(asRecord)
    .flatMap(
      ({ jetton_master, transaction_aborted, transaction_hash, transaction_now, amount }): ExplorerTx[] => {
        const hash = bytesToHex(base64ToBytes(asText(transaction_hash)))
        const valueUi = wholeCoins(amount, decimals)
        // Anybody can make a jetton and pay with it, and empty transfers get an address into somebody's history.
        if (!isUsdt(jetton_master) || !valueUi || !hash || transaction_aborted === true) return []
        return [
          {
            chainId: 'ton',
            chainName: 'TON',
            hash,
            timestamp: millisecondsOf(transaction_now, 1000),
            explorer: explorerLink(page, hash),
            direction: 'in',
            valueUi,
            symbol,
            failed: false,
          },
        ]
      },
    )
}

function transactions(answer: unknown): ExplorerTx[] {
  const { page } = explorers.ton
  return asList(asRecord(answer)['result'])
    .slice(0, ROWS_A_CHAIN)
    .map(asRecord)
    .filter((entry) => asText(asRecord(entry['transaction_id'])['hash']) !== '')
    .map((entry) => {
      const hash = bytesToHex(base64ToBytes(asText(asRecord(entry['transaction_id'])['hash'])))
      const [sent] = asList(entry['out_msgs'])
      const got = asRecord(entry['in_msg'])
      return {
        chainId: 'ton',
        chainName: 'TON',
        hash,
        timestamp: millisecondsOf(entry['utime'], 1000),
        explorer: explorerLink(page, hash),
        direction: sent !== undefined ? 'out' : asText(got['source']) !== '' ? 'in' : 'tx',
        valueUi: wholeCoins(sent === undefined ? got['value'] : asRecord(sent)['value'], 9),
        symbol: 'TON',
        failed: false,
      }
    })
}
