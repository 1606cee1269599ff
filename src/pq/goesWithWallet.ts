import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { pqKeys } from '#config/storageKeys/pq.ts'
import { isDone } from '#intents/core/intentsOrder.ts'
import { unsettledOrders } from '#intents/unsettledOrders.ts'
import { asRecord } from '#lib/asValue.ts'
import { kvStore } from '#lib/kvStore.ts'

const { t } = defineDictionary({
  en: {
    spend:
      'A payment from your Bitcoin vault isn’t in a block yet. Wait for it: each key of the vault signs only once, and only this device knows what it signed.',
  },
  zh: {
    spend:
      'Bitcoin 金库有一笔转账还没有上链。先等它完成：金库的每把密钥只能签名一次，签过什么只有本设备知道。',
  },
  ja: {
    spend:
      'Bitcoinの金庫からの送金が、まだブロックに入っていません。終わるまで待ってください。金庫の鍵は一度しか署名できず、その記録はこの端末にしかありません。',
  },
  ko: {
    spend:
      'Bitcoin 금고에서 보낸 돈이 아직 블록에 없어요. 끝날 때까지 기다려 주세요. 금고의 키는 한 번만 서명할 수 있고, 그 기록은 이 기기에만 있어요.',
  },
})

export async function goesWithWallet(): Promise<LeavingNote[]> {
  const [signed, seen] = await Promise.all(
    ['pqbtc/use/', 'pqbtc/spent/'].map(async (key) =>
      (await kvStore.all(key)).map((record) => asRecord(record)['txid']),
    ),
  )
  const waits = signed?.some((txid) => !seen?.includes(txid))
  return [
    ...(waits ? [{ tone: 'bad', text: t('spend') } as const] : []),
    ...(await unsettledOrders(pqKeys.transfers, isDone)),
  ]
}
