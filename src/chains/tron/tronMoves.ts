import { tronAddress, tronAddressToHex } from '#core/chains/tron/tronAddress.ts'
import { asUnits } from '#lib/amounts/asUnits.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import type { Change } from '#lib/terms.ts'

/** `Transfer(address,address,uint256)` */
const TRANSFER = 'ddf252ad1be2c89b69c2b068fc378daa952ba7f163c4a11628f55a4df523b3ef'

/**
 * What a contract call moved for the one who made it, without its fee. Takes the node's answer to a trial run, or what it
 * tells of a transaction in a block.
 */
export function tronMoves(answer: unknown, holder: string, callValueSun: bigint): Change[] {
  const told = asRecord(answer)
  // Logs write an address without its first byte.
  const own = tronAddressToHex(holder).slice(2)
  const isOwn = (address: unknown) => asText(address).toLowerCase().endsWith(own)
  const move = (token: string, from: unknown, to: unknown, amount: bigint): Change[] => [
    ...(isOwn(from) ? [{ holder, token, by: -amount }] : []),
    ...(isOwn(to) ? [{ holder, token, by: amount }] : []),
  ]
  const tokens = asList(told['logs'] ?? told['log'])
    .map(asRecord)
    .flatMap(({ address, topics, data }) => {
      const [name, from, to] = asList(topics)
      if (name !== TRANSFER) return []
      return move(
        tronAddress(hexToBytes(asText(address).slice(-40))),
        from,
        to,
        BigInt(`0x${asText(data) || '0'}`),
      )
    })
  const coins = asList(told['internal_transactions'])
    .map(asRecord)
    .filter(({ rejected }) => rejected !== true)
    .flatMap(({ caller_address, transferTo_address, callValueInfo }) =>
      asList(callValueInfo)
        .map(asRecord)
        .filter(({ tokenId }) => !tokenId)
        .flatMap(({ callValue }) =>
          move('native', caller_address, transferTo_address, asUnits(callValue) ?? 0n),
        ),
    )
  return [{ holder, token: 'native', by: -callValueSun }, ...tokens, ...coins]
}
