import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'

const { t } = defineDictionary({
  en: {
    note: 'A swap is paid and hasn’t ended. Wait for it: if the service can’t finish it, only this device knows how to ask for the money.',
  },
  zh: {
    note: '有一笔兑换已付款，但还没有完成。先等它完成：如果服务方没能完成，只有本设备知道怎样要回这笔钱。',
  },
  ja: {
    note: '支払い済みのスワップがまだ終わっていません。終わるまで待ってください。サービス側で完了できなかったとき、返金を求めるための記録はこの端末にしかありません。',
  },
  ko: {
    note: '돈을 낸 스왑이 아직 끝나지 않았어요. 끝날 때까지 기다려 주세요. 서비스가 끝내지 못하면 돈을 돌려받을 기록은 이 기기에만 있어요.',
  },
})

/**
 * For a wallet that is about to go: whether a paid order in one of these lists isn't settled yet. `key` is
 * what the keys of all owners' lists begin with.
 */
export async function unsettledOrders<Order extends { readonly depositTx?: string | undefined }>(
  key: string,
  isFinal: (order: Order) => boolean,
): Promise<LeavingNote[]> {
  const orders = (await kvStore.all(key)).flat().filter(isRecord) as unknown as Order[]
  const isOpen = orders.some((order) => order.depositTx !== undefined && !isFinal(order))
  return isOpen ? [{ tone: 'bad', text: t('note') }] : []
}
