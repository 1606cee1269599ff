/*
 * Collects the warnings to show before a wallet leaves this device: vault payments not known to be
 * in a block, and transfer orders that are unsettled. For the vault it takes the transactions
 * signed here, drops those already recorded as spent, and asks the chain about the rest. An empty
 * list means that neither source has anything to say.
 */
import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { pqKeys } from '#config/storageKeys/pq.ts'
import { unsettledOrders } from '#intents/unsettledOrders.ts'
import { asRecord, asText } from '#lib/asValue.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { PQBTC_NETWORKS, pqbtcDataSource } from './bitcoin/chain/pqbtcNetworks.ts'
import { pqTransferLedger } from './transfer/pqTransferLedger.ts'

const { t } = defineDictionary({
  en: {
    waits:
      'A payment from your Bitcoin vault isn’t in a block yet. Wait for it: each key of the vault signs only once, and only this device knows what it signed.',
    unknown:
      'A payment from your Bitcoin vault may not be in a block yet: Bitcoin doesn’t answer. Each key of the vault signs only once, and only this device knows what it signed.',
  },
  zh: {
    waits:
      'Bitcoin 金库有一笔转账还没有上链。先等它完成：金库的每把密钥只能签名一次，签过什么只有本设备知道。',
    unknown:
      'Bitcoin 没有响应，金库可能还有一笔转账没有上链。金库的每把密钥只能签名一次，签过什么只有本设备知道。',
  },
  ja: {
    waits:
      'Bitcoinの金庫からの送金が、まだブロックに入っていません。終わるまで待ってください。金庫の鍵は一度しか署名できず、その記録はこの端末にしかありません。',
    unknown:
      'Bitcoinから応答がなく、金庫からの送金がまだブロックに入っていないかもしれません。金庫の鍵は一度しか署名できず、その記録はこの端末にしかありません。',
  },
  ko: {
    waits:
      'Bitcoin 금고에서 보낸 돈이 아직 블록에 없어요. 끝날 때까지 기다려 주세요. 금고의 키는 한 번만 서명할 수 있고, 그 기록은 이 기기에만 있어요.',
    unknown:
      'Bitcoin에서 응답이 없어요. 금고에서 보낸 돈이 아직 블록에 없을 수도 있어요. 금고의 키는 한 번만 서명할 수 있고, 그 기록은 이 기기에만 있어요.',
  },
})

/**
 * Applies to each lookup. They run side by side, so several payments don't add up their waits.
 */
const ANSWER_MS = 4000

export async function goesWithWallet(): Promise<LeavingNote[]> {
  const notes = await Promise.all([
    vaultSpends(),
    unsettledOrders(pqKeys.transfers, (id) => pqTransferLedger({ id, evmAddress: id })),
  ])
  return notes.flat()
}

/** The vault's own record learns of a block only while its screen is open. */
async function vaultSpends(): Promise<LeavingNote[]> {
  const [signed = [], seen = []] = await Promise.all(
    ['pqbtc/use/', 'pqbtc/spent/'].map(async (key) =>
      (await kvStore.all(key)).map((record) => asText(asRecord(record)['txid'])),
    ),
  )
  // What the vault has already seen spent needs no request.
  const left = signed.filter((txid) => !seen.includes(txid))
  const states = await Promise.all(left.map((txid) => withTimeout(isInBlock(txid), ANSWER_MS)))
  // Also true of an empty list, so a vault with nothing left to ask about gives no note.
  if (states.every((state) => state === true)) return []
  // One definite "no" outweighs missing answers: true, undefined and false together give "waits",
  // while true and undefined give "unknown".
  return [{ tone: 'bad', text: t(states.includes(false) ? 'waits' : 'unknown') }]
}

/** The record doesn't say on which of Bitcoin's networks it was. */
async function isInBlock(txid: string): Promise<boolean> {
  const networks = PQBTC_NETWORKS.filter(({ enabled }) => enabled)
  // A false takes an answer from each enabled network, since one rejected lookup rejects them all.
  const found = await Promise.all(networks.map(({ id }) => pqbtcDataSource(id).tx(txid)))
  return found.some((tx) => tx?.confirmed === true)
}
