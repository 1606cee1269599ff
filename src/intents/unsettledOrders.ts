import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import type { TrackedOrders } from '#app/storage/trackedOrders.ts'
import { kvStore } from '#lib/kvStore.ts'

const { t } = defineDictionary({
  en: {
    open: 'A swap is paid and hasn’t ended. Wait for it: if the service can’t finish it, only this device knows how to ask for the money.',
    unknown:
      'A swap is paid and may have ended: the service doesn’t answer. If it can’t finish it, only this device knows how to ask for the money.',
  },
  zh: {
    open: '有一笔兑换已付款，但还没有完成。先等它完成：如果服务方没能完成，只有本设备知道怎样要回这笔钱。',
    unknown:
      '有一笔兑换已付款，可能已经完成，但服务方没有响应。如果服务方没能完成，只有本设备知道怎样要回这笔钱。',
  },
  ja: {
    open: '支払い済みのスワップがまだ終わっていません。終わるまで待ってください。サービス側で完了できなかったとき、返金を求めるための記録はこの端末にしかありません。',
    unknown:
      '支払い済みのスワップがあります。終わっているかもしれませんが、サービスから応答がありません。完了できなかったとき、返金を求めるための記録はこの端末にしかありません。',
  },
  ko: {
    open: '돈을 낸 스왑이 아직 끝나지 않았어요. 끝날 때까지 기다려 주세요. 서비스가 끝내지 못하면 돈을 돌려받을 기록은 이 기기에만 있어요.',
    unknown:
      '돈을 낸 스왑이 있어요. 끝났을 수도 있지만 서비스에서 응답이 없어요. 서비스가 끝내지 못하면 돈을 돌려받을 기록은 이 기기에만 있어요.',
  },
})

/** Somebody waits for the answer before they remove the wallet. */
const ANSWER_MS = 4000

/**
 * For a wallet that is about to go: whether a paid order of any owner isn't settled yet. Lists are only followed while a
 * screen shows them, so the service is asked first. `key` is what the keys of all owners' lists begin with.
 */
export async function unsettledOrders<Order extends { readonly depositTx?: string | undefined }>(
  key: string,
  ledgerOf: (owner: string) => TrackedOrders<Order>,
): Promise<LeavingNote[]> {
  const owners = (await kvStore.keys(key)).map((stored) => stored.slice(key.length))
  const lists = await Promise.all(owners.map((owner) => ledgerOf(owner).stillOpen(ANSWER_MS)))
  const paid = lists.flat().filter(({ order }) => order.depositTx !== undefined)
  if (paid.length === 0) return []
  return [{ tone: 'bad', text: t(paid.some(({ isAnswered }) => isAnswered) ? 'open' : 'unknown') }]
}
