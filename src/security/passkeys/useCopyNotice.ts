import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import { useBiometricWords } from '#app/session/platform/biometricWords.ts'
import { passkeyBackups } from '#config/deployment/passkeyBackups.ts'

const { useT } = defineDictionary({
  en: {
    copy: 'A sealed copy of the wallet also goes to Monad, for good. It opens {withIt} on any device.',
  },
  zh: { copy: '钱包的加密副本也会存到 Monad 上，并永久保留。在任何设备上都能{withIt}打开它。' },
  ja: {
    copy: '暗号化したウォレットのコピーもMonadに保存され、ずっと残ります。どの端末でも{withIt}開けます。',
  },
  ko: { copy: '암호화한 지갑 사본도 Monad에 저장되어 계속 남아요. 어느 기기에서나 {withIt} 열 수 있어요.' },
})

/** Said before a passkey's first backup is written by itself. Nothing where there are no such backups. */
export function useCopyNotice(): string | undefined {
  const t = useT()
  const { withIt } = useBiometricWords()
  return passkeyBackups.contract ? t('copy', { withIt }) : undefined
}
