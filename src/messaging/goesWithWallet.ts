import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { kvStore } from '#lib/kvStore.ts'
import { readLocalList } from '#lib/localList.ts'

const { t } = defineDictionary({
  en: { records: 'Contacts and messages are only on this device, and in no backup. They go for good.' },
  zh: { records: '联系人和消息只在本设备上，备份里没有，移除后就找不回来了。' },
  ja: {
    records: '連絡先とメッセージはこの端末にしかなく、バックアップにも入りません。削除すると戻りません。',
  },
  ko: { records: '연락처와 메시지는 이 기기에만 있고 백업에는 없어요. 삭제하면 되찾을 수 없어요.' },
})

export async function goesWithWallet(): Promise<LeavingNote[]> {
  const kept = await kvStore.keys(appKeys.accountStore)
  // The other records there are only notes of the wallet's own.
  const has =
    readLocalList(appKeys.addressBook).length > 0 || kept.some((key) => /:(?:contacts|threads)$/.test(key))
  return has ? [{ tone: 'wait', text: t('records') }] : []
}
