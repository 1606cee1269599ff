import { randomBytes } from 'node:crypto'

import type { Chain } from '#world/chain.ts'
import type { Clock } from '#world/clock.ts'
import { bookChain, createBook, FAUCET, type Book, type Landed } from './book.ts'

/** An account has to keep this much, so the first payment to it needs it too. */
const RESERVE = 1_000_000n
const FEE = 10n
const EPOCH = 946_684_800
/** Where the world's own money comes from. */
const GENESIS = 'rHb9CJAWyB4rj91VRWn96DkukG4bwdtyTh'

interface PaymentFields {
  TransactionType?: string
  Account: string
  SigningPubKey: string
  Destination: string
  Amount: unknown
  Fee: string
  Sequence: number
  LastLedgerSequence?: number
  DestinationTag?: number
}

/** What a server says of a transaction that was handed in. */
const RESULTS = {
  tesSUCCESS: [0, 'The transaction was applied. Only final in a validated ledger.'],
  tefBAD_AUTH: [-196, "Transaction's public key is not authorized."],
  tefPAST_SEQ: [-190, 'This sequence number has already passed.'],
  terPRE_SEQ: [-92, 'Missing/inapplicable prior transaction.'],
  terNO_ACCOUNT: [-96, 'The source account does not exist.'],
  tefMAX_LEDGER: [-186, 'Ledger sequence too high.'],
  telINSUF_FEE_P: [-394, 'Fee insufficient.'],
  temREDUNDANT: [-275, 'The transaction is redundant.'],
  tecUNFUNDED_PAYMENT: [104, 'Insufficient XRP balance to send.'],
  tecNO_DST_INSUF_XRP: [125, 'Destination does not exist. Too little XRP sent to create it.'],
} as const
type Result = keyof typeof RESULTS

export function xrpChain(clock: Clock): Chain {
  const book = createBook(clock, 4_000, 98_400_000)
  const sequences = new Map<string, number>()
  const sequence = (account: string) => sequences.get(account) ?? 90_000_000
  const validated = () => ({ ledger_index: book.height(), validated: true, status: 'success' })

  const methods: Record<string, (params: Record<string, unknown>) => object | Promise<object | undefined>> = {
    ledger_current: () => ({ ledger_current_index: book.height() + 1, status: 'success' }),
    fee: () => ({
      drops: { base_fee: '10', median_fee: '5000', minimum_fee: '10', open_ledger_fee: '10' },
      ledger_current_index: book.height() + 1,
      status: 'success',
    }),
    account_info: ({ account }) => {
      const owner = String(account)
      if (!book.exists(owner)) return refused('actNotFound', 19, 'Account not found.')
      return {
        account_data: {
          Account: owner,
          Balance: book.balance(owner).toString(),
          Flags: 0,
          LedgerEntryType: 'AccountRoot',
          OwnerCount: 0,
          Sequence: sequence(owner),
        },
        ledger_current_index: book.height() + 1,
        ...validated(),
      }
    },
    account_tx: ({ account, limit = 200 }) => {
      const owner = String(account)
      if (!book.exists(owner)) return refused('actNotFound', 19, 'Account not found.')
      const transactions = book.of(owner).slice(0, Number(limit)).map(historyEntry)
      return { account: owner, transactions, ...validated() }
    },
    tx: ({ transaction, max_ledger }) => {
      const found = book.find(String(transaction))
      const searched = max_ledger === undefined ? {} : { searched_all: Number(max_ledger) <= book.height() }
      if (!found) return { ...refused('txnNotFound', 29, 'Transaction not found.'), ...searched }
      const { tx, meta } = historyEntry(found)
      return { ...tx, meta, ...validated() }
    },
    submit: async ({ tx_blob }) => {
      const { decode, deriveAddress, hashes, verifySignature } = await import('xrpl')
      const blob = String(tx_blob)
      let fields: PaymentFields
      try {
        fields = decode(blob) as unknown as PaymentFields
        if (!verifySignature(blob)) throw new Error('fails local checks: Invalid signature.')
      } catch (error) {
        return refused('invalidTransaction', 0, (error as Error).message)
      }
      // Only payments of XRP are kept here.
      if (fields.TransactionType !== 'Payment' || typeof fields.Amount !== 'string') return undefined
      const id = hashes.hashSignedTx(blob)
      const own = deriveAddress(fields.SigningPubKey) === fields.Account
      const result = own ? judge(book, fields, sequence(fields.Account)) : 'tefBAD_AUTH'
      if (result === 'tesSUCCESS' || result.startsWith('tec')) {
        sequences.set(fields.Account, fields.Sequence + 1)
        book.take(() => book.land(paymentOf(id, fields, result)))
      }
      const [engine_result_code, engine_result_message] = RESULTS[result]
      return {
        accepted: true,
        applied: result === 'tesSUCCESS',
        engine_result: result,
        engine_result_code,
        engine_result_message,
        tx_blob: blob,
        tx_json: { ...fields, hash: id },
        status: 'success',
      }
    },
  }

  return bookChain(book, {
    title: 'XRP Ledger',
    symbol: 'XRP',
    decimals: 6,
    newId: () => randomBytes(32).toString('hex').toUpperCase(),
    failure: 'tecUNFUNDED_PAYMENT',
    answer: async ({ method, body }) => {
      if (method !== 'POST') return undefined
      const call = JSON.parse(body) as { method: string; params?: [Record<string, unknown>] }
      const found = methods[call.method]
      const result = await found?.(call.params?.[0] ?? {})
      return result && Response.json({ result })
    },
  })
}

const refused = (error: string, error_code: number, error_message: string) => ({
  error,
  error_code,
  error_message,
  status: 'error',
})

function judge(book: Book, fields: PaymentFields, expected: number): Result {
  const { Account, Destination, Amount, Fee, Sequence, LastLedgerSequence = Infinity } = fields
  if (!book.exists(Account)) return 'terNO_ACCOUNT'
  if (Account === Destination) return 'temREDUNDANT'
  if (BigInt(Fee) < FEE) return 'telINSUF_FEE_P'
  if (Sequence < expected) return 'tefPAST_SEQ'
  if (Sequence > expected) return 'terPRE_SEQ'
  if (LastLedgerSequence <= book.height()) return 'tefMAX_LEDGER'
  const amount = BigInt(String(Amount))
  // The fee alone may come out of the reserve.
  if (amount + RESERVE > book.balance(Account)) return 'tecUNFUNDED_PAYMENT'
  return book.exists(Destination) || amount >= RESERVE ? 'tesSUCCESS' : 'tecNO_DST_INSUF_XRP'
}

function paymentOf(id: string, fields: PaymentFields, result: Result) {
  const { Account, Destination, Amount, Fee, DestinationTag } = fields
  return {
    id,
    from: Account,
    to: Destination,
    amount: BigInt(String(Amount)),
    fee: BigInt(Fee),
    ...(DestinationTag === undefined ? {} : { memo: String(DestinationTag) }),
    ...(result === 'tesSUCCESS' ? {} : { failed: result }),
  }
}

function historyEntry({ id, from, to, amount, fee = FEE, memo, failed, atMs }: Landed) {
  return {
    meta: { TransactionResult: failed ?? 'tesSUCCESS', delivered_amount: amount.toString() },
    tx: {
      TransactionType: 'Payment',
      Account: from === FAUCET ? GENESIS : from,
      Destination: to,
      Amount: amount.toString(),
      Fee: fee.toString(),
      ...(memo === undefined ? {} : { DestinationTag: Number(memo) }),
      date: Math.floor(atMs / 1_000) - EPOCH,
      hash: id,
    },
    validated: true,
  }
}
