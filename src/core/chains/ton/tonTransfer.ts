import { base64ToBytes } from '#lib/encoding/base64.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { decodeBagOfCells } from './bagOfCells.ts'
import { type Cell, CellBuilder } from './cell.ts'
import type { TonAccount } from './tonAddress.ts'
import { SUBWALLET_ID } from './walletAccountId.ts'
import { WALLET_CODE } from './walletCode.ts'

/** One message from a v4r2 wallet to another account. */
export interface TonTransferFields {
  destination: TonAccount
  /** Nanotons. */
  amount: bigint
  /** Whether the money comes back when the other account can't take it. */
  bounce: boolean
  body: Cell
  /** The wallet's current number. */
  seqno: number
  validUntilSecs: number
  /** Pays the fees on top, and goes on when a message fails, unless told otherwise. */
  sendMode?: number
}

const PLAIN_SEND = 0

/** What the receiver's wallet shows beside the money. */
export function commentCell(comment?: string): Cell {
  const body = new CellBuilder()
  return comment ? body.uint(0, 32).bytes(utf8ToBytes(comment)).done() : body.done()
}

/** What the wallet's key signs: the hash of this cell. */
export function encodeTonPayload({
  seqno,
  validUntilSecs,
  sendMode = 3,
  ...message
}: TonTransferFields): Cell {
  return new CellBuilder()
    .uint(SUBWALLET_ID, 32)
    .uint(validUntilSecs, 32)
    .uint(seqno, 32)
    .uint(PLAIN_SEND, 8)
    .uint(sendMode, 8)
    .ref(internalMessage(message))
    .done()
}

type Message = Pick<TonTransferFields, 'destination' | 'amount' | 'bounce' | 'body'>

function internalMessage({ destination, amount, bounce, body }: Message): Cell {
  const message = new CellBuilder().bit(false).bit(true).bit(bounce).bit(false)
  // The network fills in who sent it.
  message.uint(0b00, 2)
  writeAccount(message, destination)
  return (
    message
      .coins(amount)
      // No other currencies; fees, times and a first state are not for the sender to say.
      .bit(false)
      .coins(0n)
      .coins(0n)
      .uint(0, 64)
      .uint(0, 32)
      .bit(false)
      .either(body)
      .done()
  )
}

/** The signed message to the wallet itself. The first one also carries the wallet's contract. */
export function encodeTonMessage(
  payload: Cell,
  signature: Uint8Array,
  wallet: { accountId: Uint8Array; publicKey: Uint8Array; isFirst: boolean },
): Cell {
  const message = new CellBuilder().uint(0b10, 2).uint(0b00, 2)
  writeAccount(message, { workchain: 0, accountId: wallet.accountId })
  message.coins(0n).bit(wallet.isFirst)
  if (wallet.isFirst) message.either(firstState(wallet.publicKey))
  return message.either(new CellBuilder().bytes(signature).inline(payload).done()).done()
}

function firstState(publicKey: Uint8Array): Cell {
  const data = new CellBuilder().uint(0, 32).uint(SUBWALLET_ID, 32).bytes(publicKey).bit(false).done()
  const code = decodeBagOfCells(base64ToBytes(WALLET_CODE))
  return new CellBuilder().uint(0b00110, 5).ref(code).ref(data).done()
}

function writeAccount(builder: CellBuilder, { workchain, accountId }: TonAccount): void {
  builder.uint(0b100, 3).int(workchain, 8).bytes(accountId)
}
