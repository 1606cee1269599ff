import {
  assignGroupID,
  encodeUnsignedTransaction,
  makePaymentTxnWithSuggestedParamsFromObject,
} from 'algosdk'
import { expect, test } from 'vitest'

import { assignAlgorandGroup, decodeAlgorandTxn, encodeAlgorandTxn } from './algorandTransaction.ts'

const FRIEND = 'ZW3ISEHZUHPO7OZGMKLKIIMKVICOUDRCERI454I3DB2BH52HGLSO67W754'
const payments = [1, 2].map((amount) =>
  makePaymentTxnWithSuggestedParamsFromObject({
    sender: FRIEND,
    receiver: FRIEND,
    amount,
    suggestedParams: {
      fee: 1_000,
      flatFee: true,
      minFee: 1_000,
      firstValid: 1,
      lastValid: 9,
      genesisHash: new Uint8Array(32).fill(1),
    },
  }),
)

test("a group is bound as the chain's own library binds it, also when it was bound before", () => {
  const ours = payments.map((payment) => decodeAlgorandTxn(encodeUnsignedTransaction(payment)).txn)
  const once = assignAlgorandGroup(ours)
  expect(once.map(encodeAlgorandTxn)).toEqual(assignGroupID(payments).map(encodeUnsignedTransaction))
  expect(assignAlgorandGroup(once)).toEqual(once)
  expect(ours.some((transaction) => transaction.has('grp'))).toBe(false)
})
