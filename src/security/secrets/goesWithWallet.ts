import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

const { t } = defineDictionary({
  en: {
    phrases:
      'This device has {count} recovery phrases. Each brings back only its own accounts, so you need all of them.',
    imported: 'Accounts from a private key aren’t in the phrase. Only a backup file has them.',
  },
  zh: {
    phrases: '本设备上有 {count} 组助记词。每组只能找回自己的账户，所以每一组都需要。',
    imported: '用私钥导入的账户不在助记词里，只有备份文件能找回它们。',
  },
  ja: {
    phrases:
      'この端末には{count}個のリカバリーフレーズがあります。それぞれ自分のアカウントしか戻せないので、すべて必要です。',
    imported:
      '秘密鍵からインポートしたアカウントはフレーズに含まれません。戻せるのはバックアップファイルだけです。',
  },
  ko: {
    phrases: '이 기기에는 복구 문구가 {count}개 있어요. 각각 자기 계정만 되찾으므로 모두 필요해요.',
    imported: '개인 키로 가져온 계정은 복구 문구에 없어요. 백업 파일로만 되찾을 수 있어요.',
  },
})

export function goesWithWallet(accounts: readonly WalletAccount[]): LeavingNote[] {
  const count = new Set(accounts.flatMap(({ kind, walletId }) => (kind === 'hd' ? [walletId] : []))).size
  const texts = [
    ...(count > 1 ? [t('phrases', { count })] : []),
    ...(accounts.some(({ kind }) => kind !== 'hd') ? [t('imported')] : []),
  ]
  return texts.map((text) => ({ tone: 'bad', text }))
}
