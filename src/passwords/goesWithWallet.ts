import { defineDictionary } from '#app/i18n/defineDictionary.ts'
import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { hasKovraProfile } from '#app/session/platform/hasKovraProfile.ts'
import { kvStore } from '#lib/kvStore.ts'

const { t } = defineDictionary({
  en: {
    kovra:
      'Your Kovra passwords leave this device too. To get them back you need your Recovery Kit and the phrase you paired with it.',
  },
  zh: { kovra: 'Kovra 里的密码也会从本设备移除。找回它们需要恢复套件和与之配对的助记词。' },
  ja: {
    kovra:
      'Kovraのパスワードもこの端末から消えます。戻すには、リカバリーキットと、組にしたフレーズが必要です。',
  },
  ko: {
    kovra: 'Kovra의 비밀번호도 이 기기에서 사라져요. 되찾으려면 복구 키트와 짝이 되는 복구 문구가 필요해요.',
  },
})

export const goesWithWallet = async (): Promise<LeavingNote[]> =>
  (await hasKovraProfile(kvStore)) ? [{ tone: 'wait', text: t('kovra') }] : []
