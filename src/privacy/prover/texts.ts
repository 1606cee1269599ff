import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: proverT } = defineDictionary({
  en: { proving: 'Proving on this device… (this one takes a few seconds)' },
  zh: { proving: '正在本机生成证明…（需要几秒钟）' },
  ja: { proving: 'この端末で証明を作成しています…（数秒かかります）' },
  ko: { proving: '이 기기에서 증명을 만드는 중… (몇 초 걸립니다)' },
})
