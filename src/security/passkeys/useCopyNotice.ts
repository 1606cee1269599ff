import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import { passkeyBackups } from '#config/deployment/passkeyBackups.ts'

const { useT } = defineDictionary({
  en: {
    copy: 'A sealed copy of the wallet also goes to Monad, for good. Your passkey opens it on any device.',
  },
  zh: { copy: '钱包的加密副本也会存到 Monad 上，并永久保留。你的通行密钥可以在任何设备上打开它。' },
  ja: {
    copy: '暗号化したウォレットのコピーもMonadに保存され、ずっと残ります。どの端末でもパスキーで開けます。',
  },
  ko: { copy: '암호화한 지갑 사본도 Monad에 저장되어 계속 남아요. 어느 기기에서나 패스키로 열 수 있어요.' },
})

/** Said before a passkey's first backup is written by itself. Nothing where there are no such backups. */
export function useCopyNotice(): string | undefined {
  const t = useT()
  return passkeyBackups.contract ? t('copy') : undefined
}
